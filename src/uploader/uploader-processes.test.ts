// Real processes on one store: killed at any moment, and side by side.
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'esbuild';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { MadeService } from '../ballchasing/made-service';
import { madeFolder } from '../shared/made-folder';
import { Ledger } from './ledger';

const KEY = 'made-key-0123456789';

/** An app for which time passes a hundred times as fast. It says how the connection stands whenever that changes. */
const APP = `
import { writeSync } from 'node:fs';
import { UploaderService } from './uploader-service';

const [storeDir, replays, site, since] = process.argv.slice(2);
const service = new UploaderService({
  storeDir,
  env: {
    RL_REPLAY_DIR: replays,
    UPLOADER_LEDGER_PATH: storeDir + '/upload-ledger.json',
    UPLOADER_RESCAN_INTERVAL_MS: '1000',
  },
  cipher: {
    protect: async key => Buffer.from(key).toString('hex'),
    unprotect: async blob => Buffer.from(blob, 'hex').toString(),
  },
  search: { userProfile: storeDir },
  site,
  now: () => Number(since) + (Date.now() - since) * 100,
  sleep: ms => new Promise(resolve => setTimeout(resolve, ms / 100)),
  waits: { retryMs: 50 },
});
let said;
service.onState(({ connection }) => {
  if (connection !== said) writeSync(1, connection + '\\n');
  said = connection;
});
service.start();
setInterval(() => {}, 1000);
`;

const since = Date.now();
let code: string;
let script: string;
let service: MadeService;
let store: string;
let replays: string;
let apps: ChildProcess[];

beforeAll(async () => {
  const { outputFiles } = await build({
    stdin: { contents: APP, resolveDir: import.meta.dirname, loader: 'ts' },
    bundle: true,
    platform: 'node',
    format: 'cjs',
    write: false,
  });
  code = outputFiles[0].text;
});
beforeEach(async () => {
  service = await new MadeService().listen();
  store = madeFolder();
  replays = madeFolder();
  script = join(madeFolder(), 'app.cjs');
  writeFileSync(script, code);
  apps = [];
  // Older versions left the key like this.
  writeFileSync(join(store, '.env'), `BALLCHASING_TOKEN=${KEY}\n`);
  // All replays are new ones.
  Ledger.load(ledgerFile(), write => write(), new Date(0));
});
afterEach(async () => {
  for (const app of apps) await kill(app);
  await service.close();
});

const ledgerFile = () => join(store, 'upload-ledger.json');
const recorded = () => Ledger.view(ledgerFile())!.entries();
const taken = () => recorded().filter(({ status }) => status === 'uploaded' || status === 'duplicate');

function saveReplays(count: number) {
  for (let i = 0; i < count; i++) writeFileSync(join(replays, `${i}.replay`), `replay ${i}`);
}

function startApp() {
  const app = spawn(process.execPath, [script, store, replays, service.site, `${since}`], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  apps.push(app);
  let output = '';
  app.stdout.on('data', text => {
    output += text;
  });
  return { app, said: () => output.trim().split('\n') };
}

async function kill(app: ChildProcess) {
  if (app.exitCode !== null || app.signalCode !== null) return;
  app.kill('SIGKILL');
  await once(app, 'close');
}

test('an app killed at any moment loses no entry, and every replay is uploaded once', async () => {
  const count = 15;
  saveReplays(count);
  service.nextUploads.push('cut');
  const seen = new Set<string>();
  let kills = 0;
  while (taken().length < count) {
    const { app } = startApp();
    const before = service.uploads.length;
    await expect.poll(() => service.uploads.length, { interval: 5 }).toBeGreaterThan(before);
    await new Promise(resolve => setTimeout(resolve, Math.random() * 200));
    await kill(app);
    kills++;
    const hashes = new Set(recorded().map(({ hash }) => hash));
    expect([...seen].filter(hash => !hashes.has(hash))).toEqual([]);
    for (const hash of hashes) seen.add(hash);
  }
  expect(kills).toBeGreaterThan(1);
  expect(service.replays.size).toBe(count);
  const created = service.uploads.filter(({ status }) => status === 201 || status === 'cut');
  expect(new Set(created.map(({ hash }) => hash)).size).toBe(created.length);

  expect(readFileSync(join(store, '.env'), 'utf8')).toMatch(/^BALLCHASING_TOKEN_(SAFE|DPAPI)=/);
  for (const name of readdirSync(store)) {
    expect(readFileSync(join(store, name), 'utf8').includes(KEY), name).toBe(false);
  }
});

test('of two apps one uploads, and the other takes over when it ends', async () => {
  const first = startApp();
  await expect.poll(first.said).toContain('connected');
  const second = startApp();
  await expect.poll(second.said).toContain('other_app');

  saveReplays(1);
  await expect.poll(() => taken().length).toBe(1);
  expect(second.said().at(-1)).toBe('other_app');
  await kill(first.app);
  await expect.poll(second.said).toContain('connected');
  saveReplays(2);
  await expect.poll(() => taken().length).toBe(2);
  expect(service.uploads.map(({ status }) => status)).toEqual([201, 201]);
});
