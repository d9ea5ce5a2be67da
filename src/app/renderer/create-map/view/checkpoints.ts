// The order in which the car takes the checkpoints, and setting it by clicking them in turn.
import { isOneOf } from '../../../../shared/checks';
import { CHECKPOINT_KINDS, type MapDesign } from '../../../creator/design';
import { CREATOR_TEXT, PIECE_TEXT } from './texts';

export interface CheckpointListView {
  rows: { id: string; order: number; text: string; label: string; canUp: boolean; canDown: boolean }[];
  /** Under the rows. */
  note?: string;
  /** In place of rows. */
  empty?: string;
}

export function checkpointListView({ checkpoints, pieces }: MapDesign): CheckpointListView {
  const rows = checkpoints.flatMap((id, index) => {
    const piece = pieces.find(each => each.id === id);
    if (!piece) return [];
    const order = index + 1;
    const text = `${order}. ${PIECE_TEXT[piece.kind].name}`;
    const { label = '' } = piece;
    return { id, order, text, label, canUp: index > 0, canDown: order < checkpoints.length };
  });
  return rows.length > 0
    ? { rows, note: CREATOR_TEXT.timerNote }
    : { rows, empty: CREATOR_TEXT.noCheckpoints };
}

/** The checkpoints among the clicked pieces, each once. */
export function chosenCheckpoints({ pieces }: MapDesign, clicked: readonly string[]): string[] {
  const kinds = new Map(pieces.map(({ id, kind }) => [id, kind]));
  return [...new Set(clicked)].filter(id => isOneOf(kinds.get(id), CHECKPOINT_KINDS));
}

/** Those that weren't clicked follow in their old order. */
export function orderFromClicks(design: MapDesign, clicked: readonly string[]): string[] {
  const chosen = chosenCheckpoints(design, clicked);
  return [...chosen, ...design.checkpoints.filter(id => !chosen.includes(id))];
}

export function orderingLine(chosen: number): string {
  const line = 'Click the checkpoints in the order the car takes them:';
  return `${line} ${chosen === 0 ? 'none chosen yet' : `${chosen} chosen`}.`;
}
