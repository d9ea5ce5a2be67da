// For tests: designs from the templates, and pieces for them.
import { DEFAULT_SIZES, type DesignPiece, type MapDesign, type PieceKind } from './design';
import { type TemplateId, templateDesign } from './templates';

export function madeDesign(template: TemplateId, changes: Partial<MapDesign> = {}): MapDesign {
  const now = new Date('2026-11-22T10:00:00Z');
  return { ...templateDesign(template, { id: template, now, veldaneVersion: '1.2.0' }), ...changes };
}

/** A piece of the size of a new one. */
export function madePiece(
  kind: PieceKind,
  [x, y, z]: readonly [number, number, number],
  { rotation, size, ...changes }: { id?: string; label?: string; rotation?: object; size?: object } = {},
): DesignPiece {
  return {
    id: kind,
    kind,
    position: { x, y, z },
    rotation: { yaw: 0, pitch: 0, roll: 0, ...rotation },
    size: { ...DEFAULT_SIZES[kind], ...size },
    ...changes,
  } as DesignPiece;
}
