// The pieces of the open design as the page lists them, and the fields of the selected one.
import { type DesignPiece, type MapDesign, SIZE_RANGES } from '../../../creator/design';
import { CREATOR_TEXT, PIECE_TEXT } from './texts';

export interface NumberField {
  group: 'position' | 'rotation' | 'size';
  /** Such as "x" or "radius". */
  key: string;
  label: string;
  value: number;
}

export type NumericPanelView =
  | { kind: 'none' | 'many'; text: string }
  | {
      kind: 'one';
      id: string;
      title: string;
      label: string;
      fields: NumberField[];
      /** Takes a ring, hoop or target into the checkpoint order, or out of it. */
      checkpoint?: { action: string };
      /** Whether the car starts here, or can. */
      spawn?: { line: string } | { action: string };
    };

export interface PieceListView {
  rows: { id: string; text: string; label: string; pressed: boolean; aria: string }[];
}

const FIELD_TEXT: Record<string, string> = {
  x: 'Across (x)',
  y: 'Along (y)',
  z: 'Height (z)',
  yaw: 'Turn',
  pitch: 'Tilt',
  roll: 'Roll',
};

const SIZE_TEXT: Record<string, string> = {
  x: 'Width (x)',
  y: 'Depth (y)',
  z: 'Height (z)',
  radius: 'Radius',
  tube: 'Thickness',
  pole: 'Pole height',
  length: 'Length',
  height: 'Height',
  thickness: 'Thickness',
};

/** Such as "Hoop, checkpoint 3". */
function pieceTitle({ id, kind }: DesignPiece, { checkpoints }: MapDesign): string {
  const place = checkpoints.indexOf(id) + 1;
  return place > 0 ? `${PIECE_TEXT[kind].name}, checkpoint ${place}` : PIECE_TEXT[kind].name;
}

export function numericPanelView(design: MapDesign, selection: readonly string[]): NumericPanelView {
  const selected = selection.flatMap(id => design.pieces.find(piece => piece.id === id) ?? []);
  const [piece] = selected;
  if (!piece) return { kind: 'none', text: CREATOR_TEXT.noSelection };
  if (selected.length > 1) {
    const text = `${selected.length} pieces selected. Drag, turn, duplicate, mirror or delete them together.`;
    return { kind: 'many', text };
  }
  const { id, kind, label = '', position } = piece;
  const sizes = piece.size as Record<string, number>;
  return {
    kind: 'one',
    id,
    title: pieceTitle(piece, design),
    label,
    fields: [
      ...(['x', 'y', 'z'] as const).map(key => field('position', key, position[key])),
      ...turnKeys(piece).map(key => field('rotation', key, piece.rotation[key])),
      ...Object.keys(SIZE_RANGES[kind]).map(key => field('size', key, sizes[key])),
    ],
    ...roleOf(piece, design),
  };
}

function field(group: NumberField['group'], key: string, value: number): NumberField {
  return { group, key, label: (group === 'size' ? SIZE_TEXT : FIELD_TEXT)[key], value };
}

function turnKeys({ kind }: DesignPiece): ('yaw' | 'pitch' | 'roll')[] {
  if (kind === 'ballSpawn') return [];
  return kind === 'carSpawn' ? ['yaw'] : ['yaw', 'pitch', 'roll'];
}

function roleOf({ id, kind }: DesignPiece, { carSpawns, checkpoints }: MapDesign) {
  switch (kind) {
    case 'ring':
    case 'hoop':
    case 'target': {
      const { removeFromOrder, useAsCheckpoint } = CREATOR_TEXT;
      return { checkpoint: { action: checkpoints.includes(id) ? removeFromOrder : useAsCheckpoint } };
    }
    case 'carSpawn': {
      const { makePrimary, primarySpawn } = CREATOR_TEXT;
      return { spawn: carSpawns[0] === id ? { line: primarySpawn } : { action: makePrimary } };
    }
  }
}

export function pieceListView(design: MapDesign, selection: readonly string[]): PieceListView {
  return {
    rows: design.pieces.map(piece => {
      const { id, label = '' } = piece;
      const text = pieceTitle(piece, design);
      return { id, text, label, pressed: selection.includes(id), aria: label ? `${text}: ${label}` : text };
    }),
  };
}

const NUMBER = /^[+-]?\d+(?:\.\d+)?$/;
const WITH_THOUSANDS = /^[+-]?[1-9]\d{0,2}(?:,\d{3})+$/;

/** The number in a field, such as -12.5 for " -12,5 " and 1024 for "1,024". */
export function parseField(text: string): number | undefined {
  const trimmed = text.trim();
  const typed = WITH_THOUSANDS.test(trimmed) ? trimmed.replaceAll(',', '') : trimmed.replace(',', '.');
  const value = Number(typed);
  return NUMBER.test(typed) && Number.isFinite(value) ? value : undefined;
}
