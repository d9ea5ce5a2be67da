// Why a change of a design was refused, in the player's words.
import { DESIGN_LIMITS, type DesignProblem, type ProblemCode } from '../../../creator/design';

const { carSpawnsMax, checkpoints, designs, label, name, notes, pieces } = DESIGN_LIMITS;

export const PROBLEM_TEXT: Partial<Record<ProblemCode | 'too-many-designs' | 'unknown-id', string>> = {
  'too-many-designs': `Veldane keeps up to ${designs} designs. Delete one to start another.`,
  'unknown-id': "That design isn't saved on this PC any more. Start a new one, or open another.",
  'outside-arena': 'That would put the piece outside the arena.',
  'below-floor': 'That would put the piece below the floor.',
  'size-out-of-range': 'That size is outside what this piece allows.',
  'too-many-pieces': `A design holds at most ${pieces} pieces.`,
  'too-many-checkpoints': `A design holds at most ${checkpoints} checkpoints.`,
  'too-few-car-spawns': 'A design needs at least one car spawn.',
  'too-many-car-spawns': `A design holds at most ${carSpawnsMax} car spawns.`,
  'one-ball-spawn': 'A design has one ball spawn.',
  'bad-name': "A design's name can't be empty or hold line breaks.",
  'name-too-long': `A design's name is at most ${name} characters.`,
  'bad-label': "A label can't hold line breaks or tabs.",
  'label-too-long': `A label is at most ${label} characters.`,
  'notes-too-long': `Notes are at most ${notes} characters.`,
  'not-a-checkpoint-kind': 'Only a ring, hoop or target can join the checkpoint order.',
  'bad-position': 'Type a number.',
  'bad-rotation': 'Type an angle between -360 and 360.',
};

const FALLBACK = "That change can't be made.";

/** Undefined when nothing was refused. */
export function problemLine(problems: readonly DesignProblem[]): string | undefined {
  if (problems.length === 0) return undefined;
  return problems.map(({ code }) => PROBLEM_TEXT[code]).find(text => text !== undefined) ?? FALLBACK;
}

/** Whether the selected pieces would have left the arena. */
export function isArenaWarning(problems: readonly DesignProblem[]): boolean {
  return problems.some(({ code }) => code === 'outside-arena' || code === 'below-floor');
}
