// The scripts that the app has Windows PowerShell run, in a real one: as it is on most PCs, and as it is where Windows
// runs trusted programs only.
import { existsSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { MAX_KEY_LENGTH } from '../uploader/keys/token-cipher';
import { dpapiCipher } from '../uploader/keys/windows-cipher';
import {
  elevationCommand,
  NOT_STARTED,
  ownerCommand,
  runProgram,
  UAC_DECLINED,
} from './custom-maps/permission/permission-commands';
import { signatureProblem } from './updates/signature';

const restriction = vi.hoisted(() => ({ script: '' }));
vi.mock('../game/system-exe', async importOriginal => {
  const original = await importOriginal<typeof import('../game/system-exe')>();
  return {
    ...original,
    get POWERSHELL_START() {
      return original.POWERSHELL_START + restriction.script;
    },
  };
});

const POWERSHELL = 'C:\\Windows\\System32\\WindowsPowerShell\\v1.0';
const MICROSOFT = {
  dn: 'CN=Microsoft Windows, O=Microsoft Corporation, L=Redmond, S=Washington, C=US',
  eku: '1.3.6.1.5.5.7.3.3',
};

test.runIf(existsSync(`${POWERSHELL}\\Modules`)).each([
  ['everything', '', NOT_STARTED],
  ['few types', "$ExecutionContext.SessionState.LanguageMode = 'ConstrainedLanguage'; ", UAC_DECLINED],
])('the scripts work where PowerShell allows %s', async (_, script, notFound) => {
  restriction.script = script;
  const cipher = dpapiCipher();
  const key = 'k'.repeat(MAX_KEY_LENGTH);
  expect(await cipher.unprotect(await cipher.protect(key))).toBe(key);

  // Windows' installer owns that folder.
  expect((await runProgram(ownerCommand('C:\\Windows'))).out).toMatch(/^O:S-1-5-80-/);
  // Windows asks nobody about a program that isn't there.
  const missing = elevationCommand('C:\\Windows\\missing.exe', ['--custom-map-helper']);
  expect((await runProgram(missing)).code).toBe(notFound);

  const expected = { signers: [MICROSOFT], productName: 'Veldane', version: '1.2.3' };
  const problem = await signatureProblem(`${POWERSHELL}\\powershell.exe`, expected);
  expect(problem).toBe('the installer is for another product');
});
