import { expect, test } from 'vitest';
import { resolveKnownDocuments } from './known-documents';
import { makeRegQuery } from './windows-registry';

const env = { UserProfile: 'C:\\Users\\Ann' };

/** A registry with the "Personal" values of the two keys that name the Documents folder. */
function registry(userShellFolders: string, shellFolders = '') {
  return makeRegQuery(async ([, key]) => {
    const data = key.endsWith('User Shell Folders') ? userShellFolders : shellFolders;
    if (!data) throw new Error('The system was unable to find the specified registry key or value.');
    return `\r\n${key}\r\n    Personal    REG_EXPAND_SZ    ${data}\r\n\r\n`;
  });
}

test.each([
  [
    'the folder that the user moved to',
    registry('D:\\My Documents'),
    'D:\\My Documents',
    'User Shell Folders',
  ],
  [
    'with its variables filled in',
    registry('%USERPROFILE%\\Docs'),
    'C:\\Users\\Ann\\Docs',
    'User Shell Folders',
  ],
  ['not with a variable left', registry('%HOME%\\Docs', 'E:\\Docs'), 'E:\\Docs', 'Shell Folders'],
  [
    'not garbled by the console',
    registry('D:\\Dokumente f\xfcr Ann', 'E:\\Docs'),
    'E:\\Docs',
    'Shell Folders',
  ],
])('%s', async (_, query, dir, from) => {
  expect(await resolveKnownDocuments(env, query, 'win32')).toEqual({ dir, from });
});

test('without a registry value it lies in the profile', async () => {
  const profile = { USERPROFILE: 'C:\\Users\\Ann' };
  expect(await resolveKnownDocuments(profile, registry(''), 'win32')).toEqual({
    dir: 'C:\\Users\\Ann\\Documents',
    from: 'USERPROFILE',
  });
  expect(await resolveKnownDocuments({}, registry(''), 'win32')).toBeNull();
});

test('a registry tool that never answers is not waited for', async () => {
  const query = makeRegQuery(() => new Promise(() => {}), 1);
  expect(await query('HKCU\\Software', 'Personal')).toBeUndefined();
});
