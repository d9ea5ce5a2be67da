// The open design and the way back: each change is made whole or refused whole, and can be undone.
import type { DesignProblem, MapDesign, ProblemCode } from './design';
import { type DesignEdit, editedDesign } from './design-edit';
import { validateDesign } from './validate-design';

export interface EditResult {
  /** The very design that was given, unless it changed. */
  design: MapDesign;
  changed: boolean;
  /** Why the change was refused. */
  problems: DesignProblem[];
  /** The ids of new pieces. */
  created: string[];
}

export function applyEdit(design: MapDesign, edit: DesignEdit): EditResult {
  const unchanged = (problems: DesignProblem[]) => ({ design, changed: false, problems, created: [] });
  const refusal = refusalOf(design, edit);
  if (refusal) return unchanged([{ code: refusal, path: '' }]);
  const checked = validateDesign(editedDesign(design, edit));
  if (!checked.ok) return unchanged(checked.problems);
  if (JSON.stringify(checked.design) === JSON.stringify(design)) return unchanged([]);
  const before = new Set(design.pieces.map(({ id }) => id));
  const created = checked.design.pieces.map(({ id }) => id).filter(id => !before.has(id));
  return { design: checked.design, changed: true, problems: [], created };
}

/** What is wrong with the change itself. */
function refusalOf(design: MapDesign, edit: DesignEdit): ProblemCode | undefined {
  const find = (id: string) => design.pieces.find(piece => piece.id === id);
  switch (edit.type) {
    case 'move':
    case 'lift':
    case 'rotate':
    case 'duplicate':
    case 'mirror':
    case 'delete': {
      if (edit.ids.length === 0) return 'nothing-selected';
      if (!edit.ids.every(find)) return 'no-such-piece';
      const copies = edit.type === 'duplicate' || (edit.type === 'mirror' && edit.copy);
      return copies && edit.ids.some(id => id === design.ballSpawn) ? 'one-ball-spawn' : undefined;
    }
    case 'place':
      return edit.kind === 'ballSpawn' && design.ballSpawn !== null ? 'one-ball-spawn' : undefined;
    case 'set':
    case 'resize':
      return find(edit.id) ? undefined : 'no-such-piece';
    case 'toggle-checkpoint': {
      const kind = find(edit.id)?.kind;
      if (!kind) return 'no-such-piece';
      return kind === 'ring' || kind === 'hoop' || kind === 'target' ? undefined : 'not-a-checkpoint-kind';
    }
    case 'move-checkpoint':
      return design.checkpoints.includes(edit.id) ? undefined : 'no-such-piece';
    case 'primary-car-spawn':
      return design.carSpawns.includes(edit.id) ? undefined : 'no-such-piece';
  }
}

const MOST_STEPS_BACK = 200;

export class EditHistory {
  private past: MapDesign[] = [];
  private future: MapDesign[] = [];

  constructor(
    private current: MapDesign,
    private readonly limit = MOST_STEPS_BACK,
  ) {}

  get design(): MapDesign {
    return this.current;
  }

  get canUndo(): boolean {
    return this.past.length > 0;
  }

  get canRedo(): boolean {
    return this.future.length > 0;
  }

  apply(edit: DesignEdit): EditResult {
    const result = applyEdit(this.current, edit);
    if (!result.changed) return result;
    this.past.push(this.current);
    if (this.past.length > this.limit) this.past.shift();
    this.future = [];
    this.current = result.design;
    return result;
  }

  undo(): boolean {
    return this.step(this.past, this.future);
  }

  redo(): boolean {
    return this.step(this.future, this.past);
  }

  /** Starts anew from a design that has been saved. */
  reset(design: MapDesign): void {
    this.current = design;
    this.past = [];
    this.future = [];
  }

  /** Takes over when the design was saved, and keeps every step: it may have changed since, or be left open. */
  stamp(modified: string): void {
    this.current = { ...this.current, modified };
  }

  private step(from: MapDesign[], to: MapDesign[]): boolean {
    const design = from.pop();
    if (!design) return false;
    to.push(this.current);
    this.current = design;
    return true;
  }
}
