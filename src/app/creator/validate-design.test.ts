import { describe, expect, test } from 'vitest';
import { boundsProblem } from './arena-bounds';
import type { DesignPiece, MapDesign } from './design';
import { madeDesign, madePiece } from './made-design';
import { snap } from './piece-geometry';
import { TEMPLATE_IDS } from './templates';
import { validateDesign } from './validate-design';

const cube = (side: number) => ({ size: { x: side, y: side, z: side } });
const wall = (length: number) => ({ size: { length, height: 100, thickness: 64 } });
const lying = (x: number, rotation: object) => madePiece('hoop', [x, 0, 1000], { rotation });

describe('a piece in the arena', () => {
  test.each<[string, DesignPiece, ReturnType<typeof boundsProblem>]>([
    ['a car half a unit in the floor', madePiece('carSpawn', [0, 0, 16.5]), undefined],
    ['a car deeper in the floor', madePiece('carSpawn', [0, 0, 16.4]), 'below-floor'],
    ['a hoop on the floor', madePiece('hoop', [0, 0, 820]), undefined],
    ['a hoop in the floor', madePiece('hoop', [0, 0, 800]), 'below-floor'],
    ['a ring at the ceiling', madePiece('ring', [0, 0, 1628]), undefined],
    ['a ring in the ceiling', madePiece('ring', [0, 0, 1629]), 'outside-arena'],
    ['a cube in the goal mouth', madePiece('block', [0, 5200, 128]), undefined],
    ['a cube at the crossbar', madePiece('block', [0, 5200, 600]), 'outside-arena'],
    ['a cube at the back of the goal', madePiece('block', [0, -5950, 100], cube(100)), undefined],
    ['a cube behind the goal', madePiece('block', [0, -5960, 100], cube(100)), 'outside-arena'],
    ['a wall across the goal line', madePiece('wall', [0, 5120, 100], wall(1700)), undefined],
    ['a wall wider than the mouth', madePiece('wall', [0, 5120, 100], wall(2000)), 'outside-arena'],
    ['the same before the goal', madePiece('wall', [0, 5080, 100], wall(2000)), undefined],
    ['a cube in a cut corner', madePiece('block', [3600, 4500, 100], cube(16)), 'outside-arena'],
    ['a hoop on its back, its pole to a wall', lying(3300, { pitch: 90 }), 'outside-arena'],
    ['the same with its pole to the field', lying(-3300, { pitch: 90 }), undefined],
    ['a hoop on its side, its pole to a wall', lying(3300, { yaw: 90, roll: 90 }), 'outside-arena'],
    ['the same with its pole to the field', lying(-3300, { yaw: 90, roll: 90 }), undefined],
  ])('%s', (_, piece, problem) => {
    expect(boundsProblem(piece)).toBe(problem);
  });
});

test.each(TEMPLATE_IDS)('the template "%s" is valid, and a clean copy of itself', template => {
  const design = madeDesign(template);
  expect(validateDesign(design)).toEqual({ ok: true, design });
});

const astral = (length: number) => '🏎'.repeat(length);

/** The dribble lane: p1 car, p2 ball, p3 and p4 walls, p5 and p6 blocks, p7 and p8 checkpoints. */
const lane = (change: (design: MapDesign) => object) => {
  const design = madeDesign('dribble');
  return { ...design, ...change(design) };
};
const withPiece = (change: object) =>
  lane(({ pieces }) => ({ pieces: [...pieces, { ...madePiece('block', [0, 0, 128]), ...change }] }));

test.each<[string, unknown, string[]]>([
  ['no object', [], ['not-an-object at ']],
  [
    'a foreign head',
    lane(() => ({ extra: 1, schema: 2, format: '', id: '.x', arena: '', grid: 16, veldaneVersion: ' ' })),
    [
      ...['unknown-field at extra', 'bad-schema at schema', 'bad-format at format', 'bad-id at id'],
      ...['bad-arena at arena', 'bad-grid at grid', 'bad-version at veldaneVersion'],
    ],
  ],
  ['a name of 60 characters that take two units each', lane(() => ({ name: astral(60) })), []],
  ['a longer name', lane(() => ({ name: astral(61) })), ['name-too-long at name']],
  ['a blank name', lane(() => ({ name: '  ' })), ['bad-name at name']],
  ['notes with tabs and lines', lane(() => ({ notes: '\ta\n' })), []],
  ['notes with a carriage return', lane(() => ({ notes: 'a\r\n' })), ['bad-notes at notes']],
  ['a short time', lane(() => ({ created: '2026-01-01T00:00:00Z' })), []],
  [
    'impossible times',
    lane(() => ({ created: '2026-13-01T00:00:00Z', modified: '2026-01-01T00:00:00.0000Z' })),
    ['bad-date at created', 'bad-date at modified'],
  ],
  [
    'a piece with a foreign field, outside the arena',
    withPiece({ colour: 'red', position: { x: 9000, y: 0, z: 200 } }),
    ['unknown-field at pieces[8].colour', 'outside-arena at pieces[8].position'],
  ],
  [
    'a piece of a kind that there is not',
    withPiece({ kind: 'toString', size: 1 }),
    ['unknown-kind at pieces[8].kind'],
  ],
  [
    'a piece that is wrong all over',
    withPiece({
      id: 'p1',
      position: { x: 0, y: 0 },
      rotation: { yaw: 361, pitch: 0, roll: 0 },
      size: { x: 8, y: 256, z: 4000 },
      label: 'a\tb',
    }),
    [
      ...['bad-position at pieces[8].position', 'bad-rotation at pieces[8].rotation'],
      ...['size-out-of-range at pieces[8].size.x', 'size-out-of-range at pieces[8].size.z'],
      ...['bad-label at pieces[8].label', 'duplicate-id at pieces[8].id'],
    ],
  ],
  [
    'a checkpoint order with everything wrong',
    lane(() => ({ checkpoints: ['p7', 'p7', 'p3', 'zz', 'zz'] })),
    [
      ...['listed-twice at checkpoints[1]', 'wrong-kind at checkpoints[2]', 'dangling-id at checkpoints[3]'],
      ...['listed-twice at checkpoints[4]', 'dangling-id at checkpoints[4]', 'not-listed at pieces[7]'],
    ],
  ],
  [
    'car spawns that are no ids',
    lane(() => ({ carSpawns: [1] })),
    ['bad-list at carSpawns', 'too-few-car-spawns at carSpawns', 'not-listed at pieces[0]'],
  ],
  [
    'car spawns that are no list, and no ball spawn',
    lane(() => ({ carSpawns: 'p1', ballSpawn: undefined })),
    [
      ...['bad-list at carSpawns', 'bad-list at ballSpawn'],
      ...['not-listed at pieces[0]', 'not-listed at pieces[1]'],
    ],
  ],
  [
    'more pieces than a design holds: the rest is only known by name',
    lane(({ pieces }) => ({
      pieces: [
        ...pieces,
        ...Array.from({ length: 393 }, (_, i) => madePiece('block', [0, 0, 128], { id: `b${i}` })),
      ],
      checkpoints: ['p7', 'p8', 'b392'],
    })),
    ['too-many-pieces at pieces'],
  ],
])('%s', (_, value, expected) => {
  const result = validateDesign(value);
  expect(result.ok ? [] : result.problems.map(({ code, path }) => `${code} at ${path}`)).toEqual(expected);
});

test('the rings stand along an S', () => {
  const rings = madeDesign('rings').pieces.filter(({ kind }) => kind === 'ring');
  expect(rings.map(({ position: { x, y, z }, rotation: { yaw } }) => [x, y, z, yaw])).toEqual([
    [0, -3600, 600, 28],
    [1189, -2945, 741, 32],
    [2001, -2291, 870, 51],
    [2178, -1636, 978, 105],
    [1663, -982, 1055, 142],
    [620, -327, 1095, 152],
    [-620, 327, 1095, 152],
    [-1663, 982, 1055, 142],
    [-2178, 1636, 978, 105],
    [-2001, 2291, 870, 51],
    [-1189, 2945, 741, 32],
    [0, 3600, 600, 28],
  ]);
});

test.each([
  [96, 128],
  [-96, -64],
  [-31, 0],
  [1000, 1024],
])('%d snaps to %d', (value, snapped) => {
  expect(snap(value, 64)).toBe(snapped);
});
