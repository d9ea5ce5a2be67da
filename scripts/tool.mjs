// Runs a developer's tool written in TypeScript: node scripts/tool.mjs scripts/analyse.ts FILE ...
// What the set-up and the build say goes to the error output, so that the tool's own output stays clean.
import { spawnSync } from 'node:child_process';
import path from 'node:path';
import { ensurePackages, ROOT } from './setup.mjs';

console.log = console.error;
await ensurePackages();
const { buildParser } = await import('./build.mjs');
const esbuild = await import('esbuild');
buildParser();
const [entry, ...args] = process.argv.slice(2);
const tool = path.basename(entry, '.ts');
const outdir = path.join(ROOT, 'dist');
await esbuild.build({
  entryPoints: {
    [tool]: path.join(ROOT, entry),
    'analysis-worker': path.join(ROOT, 'src/analysis/library/scan/analysis-worker.ts'),
  },
  outdir,
  outExtension: { '.js': '.cjs' },
  bundle: true,
  platform: 'node',
  format: 'cjs',
  target: 'node18',
  logLevel: 'warning',
});
const answer = spawnSync(process.execPath, ['--expose-gc', path.join(outdir, `${tool}.cjs`), ...args], {
  stdio: 'inherit',
});
process.exit(answer.status ?? 1);
