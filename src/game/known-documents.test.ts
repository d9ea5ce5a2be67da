import { expect, test } from 'vitest';
import { resolveKnownDocuments } from './known-documents';

const env = { UserProfile: 'C:\\Users\\Ann' };

/** A registry with the "Personal" values of the two keys that name the Documents folder. */
const registry = (userShellFolders?: string, shellFolders?: string) => async (key: string) =>
  key.endsWith('User Shell Folders') ? userShellFolders : shellFolders;

test.each([
  ['the folder that the user moved to', registry('D:\\Документы'), 'D:\\Документы', 'User Shell Folders'],
  [
    'with its variables filled in',
    registry('%USERPROFILE%\\Docs'),
    'C:\\Users\\Ann\\Docs',
    'User Shell Folders',
  ],
  ['not with a variable left', registry('%HOME%\\Docs', 'E:\\Docs'), 'E:\\Docs', 'Shell Folders'],
])('%s', async (_, query, dir, from) => {
  expect(await resolveKnownDocuments(env, query, 'win32')).toEqual({ dir, from });
});

test('without a registry value it lies in the profile', async () => {
  const profile = { USERPROFILE: 'C:\\Users\\Ann' };
  expect(await resolveKnownDocuments(profile, registry(), 'win32')).toEqual({
    dir: 'C:\\Users\\Ann\\Documents',
    from: 'USERPROFILE',
  });
  expect(await resolveKnownDocuments({}, registry(), 'win32')).toBeNull();
});
