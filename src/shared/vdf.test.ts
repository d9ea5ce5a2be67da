import path from 'node:path';
import { describe, expect, it } from 'vitest';
import { parseAcf, parseVdf, vdfLibraryPaths } from './vdf';

const nested = (levels: number) => '"a" {'.repeat(levels) + '}'.repeat(levels);

describe('parseVdf', () => {
  it('reads nested pairs in order, with escapes, comments and a byte-order mark', () => {
    const text =
      '\uFEFF// made by hand\r\n"Root" { "path" "D:\\\\My \\"Games\\"" "path"\t"x\\ny\\tz" "{" { } } // end';
    expect(parseVdf(text)).toEqual([
      [
        'Root',
        [
          ['path', 'D:\\My "Games"'],
          ['path', 'x\ny\tz'],
          ['{', []],
        ],
      ],
    ]);
  });

  it.each([
    ['an unquoted word', '"a" b'],
    ['a single slash', '"a" / "b"'],
    ['an unterminated string', '"a" "b'],
    ['a string whose last quote is escaped', '"a" "b\\"'],
    ['a closing brace at the top', '"a" "b" }'],
    ['an unclosed object', '"a" { "b" "c"'],
    ['a key without a value', '"a" { "b" }'],
    ['an object without a key', '{ "a" "b" }'],
    ['nine levels of braces', nested(9)],
  ])('refuses %s', (_, text) => expect(parseVdf(text)).toBeUndefined());

  it('reads eight levels of braces', () => expect(parseVdf(nested(8))).toBeDefined());
});

describe('vdfLibraryPaths', () => {
  const text = `"LibraryFolders" {
    "TimeNextStatsReport" "/not/a/library"
    "0" "/old/form"
    "1" { "label" "" "Path" "/new/form" "apps" { "252950" "1" } }
    "2" { "path" "relative" }
    "3" "/third"
  }`;

  it('takes absolute paths of both forms, up to the limit', () => {
    expect(vdfLibraryPaths(text, path.posix.isAbsolute, 16)).toEqual(['/old/form', '/new/form', '/third']);
    expect(vdfLibraryPaths(text, path.posix.isAbsolute, 2)).toEqual(['/old/form', '/new/form']);
  });

  it('gives nothing for another root or a cut file', () => {
    expect(vdfLibraryPaths('"other" { "0" "/a" }', path.posix.isAbsolute, 16)).toEqual([]);
    expect(vdfLibraryPaths(text.slice(0, -1), path.posix.isAbsolute, 16)).toEqual([]);
  });
});

describe('parseAcf', () => {
  it('keeps the fields that the manifest holds as text', () => {
    const text = '"appstate" { "appid" "252950" "InstallDir" "rocketleague" "buildid" { } }';
    expect(parseAcf(text)).toEqual({ appid: '252950', installdir: 'rocketleague' });
  });

  it('refuses a text with two roots', () => {
    expect(parseAcf('"AppState" { "appid" "1" } "Other" { }')).toBeUndefined();
  });
});
