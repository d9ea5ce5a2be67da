import { expect, test } from 'vitest';
import { rng } from '../../analysis/coaching/statistics/seeded-random';
import { type MapDesign, PIECE_KINDS } from './design';
import type { DesignEdit } from './design-edit';
import { applyEdit, EditHistory } from './edit-history';
import { madeDesign, madePiece } from './made-design';

/** p1 car, p2 ball, p3 ring, p10 block, "gate" a checkpoint, p11 target; the order is gate, p3. */
const course = madeDesign('empty', {
  pieces: [
    ...madeDesign('empty').pieces,
    madePiece('ring', [1000, 500, 600], { id: 'p3', rotation: { yaw: 30, roll: 10 }, label: 'first' }),
    madePiece('block', [3000, 0, 128], { id: 'p10', rotation: { yaw: 135 } }),
    madePiece('checkpoint', [0, 0, 256], { id: 'gate' }),
    madePiece('target', [0, 0, 600], { id: 'p11' }),
  ],
  checkpoints: ['gate', 'p3'],
});
const piece = (design: MapDesign, id: string) => design.pieces.find(each => each.id === id);

test.each<[string, DesignEdit, (design: MapDesign) => unknown, unknown]>([
  [
    'a new car spawn',
    { type: 'place', kind: 'carSpawn', position: { x: 64, y: 0, z: 17 } },
    ({ carSpawns }) => carSpawns,
    ['p1', 'p12'],
  ],
  [
    'a new wall of another length',
    { type: 'place', kind: 'wall', position: { x: 0, y: 0, z: 128 }, size: { length: 640 } },
    design => piece(design, 'p12')?.size,
    { length: 640, height: 256, thickness: 64 },
  ],
  [
    'a turn past the half',
    { type: 'rotate', ids: ['p10'], yaw: 90, pitch: -180 },
    design => piece(design, 'p10')?.rotation,
    { yaw: -135, pitch: 180, roll: 0 },
  ],
  [
    'copies, in the order in which they were named',
    { type: 'duplicate', ids: ['gate', 'p3'], offset: { x: 64, y: 64, z: 0 } },
    design => [piece(design, 'p12')?.kind, piece(design, 'p13')?.label, design.checkpoints],
    ['checkpoint', 'first', ['gate', 'p3', 'p12']],
  ],
  [
    'left and right changed',
    { type: 'mirror', ids: ['p3'], axis: 'x' },
    design => [piece(design, 'p3')?.position.x, piece(design, 'p3')?.rotation],
    [-1000, { yaw: 150, pitch: 0, roll: -10 }],
  ],
  [
    'a copy on the other half',
    { type: 'mirror', ids: ['p3'], axis: 'y', copy: true },
    design => [piece(design, 'p3')?.position.y, piece(design, 'p12')?.rotation.yaw, design.checkpoints],
    [500, -30, ['gate', 'p3']],
  ],
  [
    'without the ball and a checkpoint',
    { type: 'delete', ids: ['p2', 'gate'] },
    ({ ballSpawn, checkpoints, pieces }) => [ballSpawn, checkpoints, pieces.length],
    [null, ['p3'], 4],
  ],
  [
    'a size set, and the label taken away',
    { type: 'set', id: 'p3', size: { radius: 450 }, label: '' },
    design => piece(design, 'p3'),
    (({ label: _, ...ring }) => ({ ...ring, size: { radius: 450, tube: 40 } }))(course.pieces[2]),
  ],
  [
    'a target in the order',
    { type: 'toggle-checkpoint', id: 'p11' },
    ({ checkpoints }) => checkpoints,
    ['gate', 'p3', 'p11'],
  ],
  ['a ring out of it', { type: 'toggle-checkpoint', id: 'p3' }, ({ checkpoints }) => checkpoints, ['gate']],
  [
    'a checkpoint moved past the last',
    { type: 'move-checkpoint', id: 'gate', to: 99 },
    ({ checkpoints }) => checkpoints,
    ['p3', 'gate'],
  ],
  [
    'a checkpoint moved before the first',
    { type: 'move-checkpoint', id: 'p3', to: -3 },
    ({ checkpoints }) => checkpoints,
    ['p3', 'gate'],
  ],
  ['notes', { type: 'notes', notes: 'Slow down' }, ({ notes }) => notes, 'Slow down'],
])('%s', (_, edit, look, expected) => {
  const before = structuredClone(course);
  const { changed, design, problems } = applyEdit(course, edit);
  expect(problems).toEqual([]);
  expect([changed, look(design)]).toEqual([true, expected]);
  expect(course).toEqual(before);
});

test.each<[string, DesignEdit, string]>([
  ['nothing selected', { type: 'move', ids: [], dx: 1, dy: 0 }, 'nothing-selected'],
  ['a piece that is gone', { type: 'delete', ids: ['p1', 'p9'] }, 'no-such-piece'],
  ['a second ball', { type: 'place', kind: 'ballSpawn', position: { x: 0, y: 0, z: 93 } }, 'one-ball-spawn'],
  ['a copy of the ball', { type: 'mirror', ids: ['p10', 'p2'], axis: 'x', copy: true }, 'one-ball-spawn'],
  ['a box out of the order', { type: 'toggle-checkpoint', id: 'gate' }, 'not-a-checkpoint-kind'],
  ['the last car spawn', { type: 'delete', ids: ['p1'] }, 'too-few-car-spawns'],
  ['one of several out of the arena', { type: 'move', ids: ['p3', 'p10'], dx: 1000, dy: 0 }, 'outside-arena'],
  ['a move of nothing', { type: 'move', ids: ['p3'], dx: 0, dy: 0 }, ''],
])('%s leaves the design as it was', (_, edit, code) => {
  const { created, design, problems } = applyEdit(course, edit);
  expect(design).toBe(course);
  expect([problems[0]?.code ?? '', created]).toEqual([code, []]);
});

test('a thousand changes of every kind are undone and done again one by one', () => {
  const roll = rng(20261122);
  const pick = <T>(list: readonly T[]): T => list[Math.floor(roll() * list.length)];
  const offset = () => Math.round((roll() - 0.5) * 20) * 64;
  const randomEdit = ({ carSpawns, checkpoints, pieces }: MapDesign): DesignEdit => {
    const ids = [pick(pieces).id, pick(pieces).id].slice(Math.round(roll()));
    return pick<() => DesignEdit>([
      () => ({
        type: 'place',
        kind: pick(PIECE_KINDS),
        position: { x: offset(), y: offset(), z: 320 + offset() },
      }),
      () => ({ type: 'move', ids, dx: offset(), dy: offset() }),
      () => ({ type: 'lift', ids, dz: offset() }),
      () => ({ type: 'rotate', ids, yaw: offset() / 8, roll: offset() / 64 }),
      () => ({ type: 'set', id: ids[0], label: pick(['', 'a "name"', 'b\\']) }),
      () => ({ type: 'duplicate', ids, offset: { x: offset(), y: offset(), z: 0 } }),
      () => ({ type: 'mirror', ids, axis: pick(['x', 'y']), copy: roll() < 0.5 }),
      () => ({ type: 'delete', ids }),
      () => ({ type: 'toggle-checkpoint', id: ids[0] }),
      () => ({ type: 'move-checkpoint', id: pick([...checkpoints, 'none']), to: offset() / 64 }),
      () => ({ type: 'order-checkpoints', ids: [...checkpoints].reverse() }),
      () => ({ type: 'primary-car-spawn', id: pick(carSpawns) }),
      () => ({ type: 'grid', grid: pick([32, 64, 128]) }),
      () => ({ type: 'notes', notes: pick(['', 'one', 'two']) }),
    ])();
  };

  const history = new EditHistory(madeDesign('rings'), 1000);
  const states = [history.design];
  while (states.length <= 1000) {
    if (history.apply(randomEdit(history.design)).changed) states.push(structuredClone(history.design));
  }
  for (const state of states.slice(0, -1).reverse()) {
    expect(history.undo()).toBe(true);
    expect(history.design).toEqual(state);
  }
  expect(history.canUndo).toBe(false);
  while (history.redo());
  expect(history.design).toEqual(states[1000]);
});

test('the oldest step is forgotten, a new one ends what could be done again, and a save starts anew', () => {
  const history = new EditHistory(course, 2);
  for (const notes of ['one', 'two', 'three']) history.apply({ type: 'notes', notes });
  expect([history.undo(), history.undo(), history.undo()]).toEqual([true, true, false]);
  expect(history.design.notes).toBe('one');
  history.apply({ type: 'notes', notes: 'one' });
  expect(history.canRedo).toBe(true);
  history.apply({ type: 'notes', notes: 'four' });
  expect(history.redo()).toBe(false);

  history.stamp('2026-11-23T10:00:00Z');
  expect([history.design.modified, history.undo()]).toEqual(['2026-11-23T10:00:00Z', true]);
  history.reset(course);
  expect([history.design, history.canUndo, history.canRedo]).toEqual([course, false, false]);
});
