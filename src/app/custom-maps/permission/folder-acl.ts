// Reads the permissions of a folder as icacls.exe saves them: a text with an entry for each account, such as
// "(A;OICI;0x1301bf;;;S-1-5-21-1-2-3-1001)".
import { mkdir, readFile, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { icaclsSave, isUserSid, type RunProgram } from './permission-commands';

/** The files that a folder's permissions are saved in. */
export interface AclFiles {
  /** Answers what it has saved, or nothing when Windows didn't. */
  save(folder: string, file: string): Promise<string | undefined>;
  read(file: string): Promise<string | undefined>;
  remove(file: string): Promise<void>;
}

export function aclFiles(run: RunProgram): AclFiles {
  const read = (file: string) => readFile(file).then(decodeAclFile, () => undefined);
  return {
    read,
    remove: file => rm(file, { force: true }).catch(() => {}),
    async save(folder, file) {
      try {
        await mkdir(dirname(file), { recursive: true });
        await rm(file, { force: true });
        const { code } = await run(icaclsSave(folder, file));
        return code === 0 ? await read(file) : undefined;
      } catch {
        return undefined;
      }
    },
  };
}

/** Everything but taking the folder over. */
const MODIFY_RIGHTS = /^(?:0x1301bf|SDGRGWGX)$/i;
const ENTRY = /\(([AD]);([A-Z]*);([^()]*)\)/g;

interface AclEntry {
  text: string;
  allows: boolean;
  /** Two letters each. "ID" marks what comes from the folder above. */
  flags: string[];
  rights: string;
  sid: string;
}

export function decodeAclFile(bytes: Buffer): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return bytes.toString('utf16le', 2);
  const isWide = bytes.length >= 4 && bytes[1] === 0 && bytes[3] === 0;
  return bytes.toString(isWide ? 'utf16le' : 'utf8');
}

/** The entries that the folder has of its own. */
function ownEntries(acl: string): AclEntry[] {
  return [...acl.matchAll(ENTRY)]
    .map(([text, type, letters, rest]) => {
      const flags: string[] = letters.match(/../g) ?? [];
      const [rights, , , sid = ''] = rest.split(';');
      return { text, allows: type === 'A', flags, rights, sid };
    })
    .filter(({ flags }) => !flags.includes('ID'));
}

export function mentionsSid(acl: string, sid: string): boolean {
  return ownEntries(acl).some(entry => entry.sid === sid);
}

export function sameEntries(a: string, b: string): boolean {
  const texts = (acl: string) =>
    ownEntries(acl)
      .map(({ text }) => text)
      .sort()
      .join();
  return texts(a) === texts(b);
}

/** The account may change the folder and everything that will ever be in it. */
export function hasModifyGrant(acl: string, sid: string): boolean {
  const covers = ({ allows, flags, rights }: AclEntry) =>
    allows && flags.includes('OI') && flags.includes('CI') && MODIFY_RIGHTS.test(rights);
  return isUserSid(sid) && ownEntries(acl).some(entry => entry.sid === sid && covers(entry));
}
