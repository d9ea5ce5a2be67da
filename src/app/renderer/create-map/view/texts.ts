// What the Create a map page says of designs and their pieces, as it stands at the moment.
import type { PieceKind } from '../../../creator/design';

export const CREATOR_TEXT = {
  noDesigns: 'No designs yet. Start one from a template.',
  deleted: 'Design deleted.',
  openFailed: "That design couldn't be opened. Its file is missing or not a Veldane design.",
  sampleComing: 'Veldane sample: the Rings course until the sample map is ready (sample map coming).',
  noSelection: 'Select a piece to set its position, turn and size.',
  useAsCheckpoint: 'Use as a checkpoint',
  removeFromOrder: 'Remove from the checkpoint order',
  makePrimary: 'Start here',
  primarySpawn: 'The car starts and resets here.',
  noCheckpoints: 'No checkpoints. Place a checkpoint, or use a ring, hoop or target as one.',
  timerNote: 'The timer runs from the first checkpoint to the last.',
  saved: 'Saved.',
  unsaved: 'Not saved yet.',
  saveFailed: "Couldn't save the design.",
  exportFailed: "Couldn't export the map.",
  copyEmpty: 'This design has no Kismet to copy: it has no checkpoints or reset zones.',
  copyFailed: "Couldn't copy. Save the design and try again.",
  noSample: 'The sample map is not in this version of Veldane yet.',
} as const;

export const PIECE_TEXT: Record<PieceKind, { name: string; hint: string }> = {
  ring: { name: 'Ring', hint: 'A ring to fly or drive through.' },
  hoop: { name: 'Hoop', hint: 'A ring on a pole.' },
  block: { name: 'Block', hint: 'A solid box.' },
  ramp: { name: 'Ramp', hint: 'A slope that rises along its length.' },
  wall: { name: 'Wall', hint: 'A thin wall.' },
  target: { name: 'Target', hint: 'A flat disc to hit.' },
  ballSpawn: { name: 'Ball spawn', hint: 'Where the ball starts. One per design.' },
  carSpawn: { name: 'Car spawn', hint: 'Where the car starts. Up to eight.' },
  checkpoint: { name: 'Checkpoint', hint: 'A box the car passes through, in order.' },
  resetZone: { name: 'Reset zone', hint: 'Touching it sends the car back to the start.' },
};
