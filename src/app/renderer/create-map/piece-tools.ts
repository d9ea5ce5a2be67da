// What the player can do to the pieces of the open design.
import type { DesignProblem, MapDesign, PieceKind, Position } from '../../creator/design';
import type { DesignEdit, SelectionEdit } from '../../creator/design-edit';
import { applyEdit } from '../../creator/edit-history';
import { snap } from '../../creator/piece-geometry';
import type { CreatorState } from './design-desk';
import { orderFromClicks } from './view/checkpoints';
import { type NumberField, parseField } from './view/pieces';
import { isArenaWarning, problemLine } from './view/problems';

/** uu above the floor at which a new piece is placed. */
const PLACE_HEIGHTS: Record<PieceKind, number> = {
  ring: 600,
  // Its pole stands on the floor.
  hoop: 820,
  block: 128,
  ramp: 128,
  wall: 128,
  target: 600,
  ballSpawn: 93,
  carSpawn: 17,
  checkpoint: 256,
  resetZone: 32,
};
/** Where a copy goes, in steps of the grid; the next one when that would leave the arena. */
const COPY_OFFSETS = [
  [1, 1],
  [-1, -1],
  [-1, 1],
  [1, -1],
];

export type PieceTools = ReturnType<typeof pieceTools>;

export function pieceTools(state: CreatorState, draw: () => void) {
  const apply = (edit: DesignEdit) => {
    const { history } = state;
    if (!history) return;
    const { changed, created, problems } = history.apply(edit);
    state.refused = problems;
    if (changed) changedTo(history.design, created);
    draw();
  };
  const refuse = (problem: DesignProblem) => {
    state.refused = [problem];
    draw();
  };
  const changedTo = ({ pieces }: MapDesign, created: string[] = []) => {
    const ids = new Set(pieces.map(({ id }) => id));
    state.isDirty = true;
    state.note = undefined;
    state.selection = created.length > 0 ? created : state.selection.filter(id => ids.has(id));
  };
  const step = (way: 'undo' | 'redo') => {
    const { history } = state;
    if (!history?.[way]()) return;
    changedTo(history.design);
    state.refused = [];
    draw();
  };

  return {
    apply,
    undo: () => step('undo'),
    redo: () => step('redo'),

    /** `isAdding` adds a piece to the selection, or takes it out; without a piece nothing is selected any more. */
    pick(id: string | undefined, isAdding: boolean): void {
      const { clicked, selection } = state;
      if (clicked) {
        if (id !== undefined) state.clicked = [...clicked, id];
        draw();
        return;
      }
      const others = isAdding ? selection.filter(each => each !== id) : [];
      const isTakenOut = isAdding && others.length < selection.length;
      state.selection = id === undefined || isTakenOut ? others : [...others, id];
      state.refused = [];
      draw();
    },

    select(id: string): void {
      state.selection = [id];
      draw();
    },

    place(kind: PieceKind, { x, y }: { x: number; y: number }): void {
      const { grid } = state.history!.design;
      apply({
        type: 'place',
        kind,
        position: { x: snap(x, grid), y: snap(y, grid), z: PLACE_HEIGHTS[kind] },
      });
    },

    /** A step of the grid across the floor. */
    nudge({ x, y }: { x: number; y: number }): void {
      const { grid } = state.history!.design;
      apply({ type: 'move', ids: state.selection, dx: x * grid, dy: y * grid });
    },
    turn: (yaw: number) => apply({ type: 'rotate', ids: state.selection, yaw }),
    mirror: (axis: 'x' | 'y') => apply({ type: 'mirror', ids: state.selection, axis, copy: true }),
    remove: () => apply({ type: 'delete', ids: state.selection }),

    duplicate(): void {
      const { design } = state.history!;
      const copies = COPY_OFFSETS.map(([x, y]): SelectionEdit => {
        const offset = { x: x * design.grid, y: y * design.grid, z: 0 };
        return { type: 'duplicate', ids: state.selection, offset };
      });
      apply(copies.find(copy => !isArenaWarning(applyEdit(design, copy).problems)) ?? copies[0]);
    },

    /** What a drag comes to on the grid, and why it can't end there. */
    tryDrag(ids: readonly string[], way: Position): { offset: Position; warning?: string } {
      const { design } = state.history!;
      const offset = snapped(way, design);
      return { offset, warning: problemLine(applyEdit(design, dragEdit(ids, offset)).problems) };
    },
    drop(ids: readonly string[], way: Position): void {
      apply(dragEdit(ids, snapped(way, state.history!.design)));
    },

    /** Takes what was typed into a field of a piece. */
    setNumber(id: string, { group, key }: Pick<NumberField, 'group' | 'key'>, typed: string): void {
      const value = parseField(typed);
      if (value !== undefined) apply({ type: 'set', id, [group]: { [key]: value } });
      else refuse({ code: group === 'rotation' ? 'bad-rotation' : 'bad-position', path: key });
    },

    startOrdering(): void {
      state.clicked = [];
      draw();
    },
    endOrdering(isUsed: boolean): void {
      const { clicked = [], history } = state;
      state.clicked = undefined;
      if (isUsed) apply({ type: 'order-checkpoints', ids: orderFromClicks(history!.design, clicked) });
      draw();
    },
  };
}

function snapped({ x, y, z }: Position, { grid }: MapDesign): Position {
  return { x: snap(x, grid), y: snap(y, grid), z: snap(z, grid) };
}

function dragEdit(ids: readonly string[], { x, y, z }: Position): SelectionEdit {
  return z === 0 ? { type: 'move', ids, dx: x, dy: y } : { type: 'lift', ids, dz: z };
}
