// The words of the Create a map page. The page composes no sentence of its own.
import type { PieceKind } from '../../creator/design';

export const CREATOR_TEXT = {
  // Head.
  sub: 'Plan a training course on the standard arena, export it for UDK, then test it in game.',
  intro:
    'Veldane plans the map and writes the text you paste into UDK 2015. You build the map in UDK yourself; Veldane then installs the result through Custom maps.',
  // List of designs.
  designsHeading: 'Your designs',
  noDesigns: 'No designs yet. Start one from a template.',
  duplicate: 'Duplicate',
  delete: 'Delete',
  cancel: 'Cancel',
  deleteConfirm: 'Delete this design? Its file is removed from this PC.',
  deleted: 'Design deleted.',
  openFailed: "That design couldn't be opened. Its file is missing or not a Veldane design.",
  newHeading: 'Start a design',
  templateLabel: 'Template',
  nameLabel: 'Name',
  newButton: 'New design',
  sampleComing: 'Veldane sample: the Rings course until the sample map is ready (sample map coming).',
  // Plan.
  viewPlan: 'Top down',
  viewEye: "Player's eye",
  snapLabel: 'Snap',
  undo: 'Undo',
  redo: 'Redo',
  mirrorX: 'Mirror left and right',
  mirrorY: 'Mirror blue and orange',
  turnLeft: 'Turn -15°',
  turnRight: 'Turn +15°',
  noGpu: "The 3D plan can't start on this PC. Your designs are still here, and Export still works.",
  keys: 'Drag moves on the floor and Alt+drag lifts. Arrows nudge by the snap step, Delete removes, Ctrl+Z and Ctrl+Y undo and redo, Ctrl+D duplicates, M mirrors.',
  planLabel:
    '3D plan of the arena. Select pieces with the mouse here, or with the keyboard in Pieces in this design.',
  // Pieces and checkpoints.
  libraryHeading: 'Pieces',
  libraryHint: 'Click a piece to drop it where the camera looks, then drag it on the floor.',
  piecesHeading: 'Pieces in this design',
  piecesHint:
    'Each button adds its piece to the selection or takes it out. Then use the arrow keys, Delete, Ctrl+D or M.',
  selectionHeading: 'Selected piece',
  noSelection: 'Select a piece to set its position, turn and size.',
  positionHeading: 'Position (uu)',
  rotationHeading: 'Turn (degrees)',
  sizeHeading: 'Size (uu)',
  labelField: 'Label',
  useAsCheckpoint: 'Use as a checkpoint',
  removeFromOrder: 'Remove from the checkpoint order',
  makePrimary: 'Start here',
  primarySpawn: 'The car starts and resets here.',
  checkpointsHeading: 'Checkpoint order',
  noCheckpoints: 'No checkpoints. Place a checkpoint, or use a ring, hoop or target as one.',
  timerNote: 'The timer runs from the first checkpoint to the last.',
  moveUp: 'Move up',
  moveDown: 'Move down',
  orderStart: 'Order by clicking',
  orderDone: 'Use this order',
  // Saving, exporting and building.
  save: 'Save',
  saved: 'Saved.',
  unsaved: 'Not saved yet.',
  saveFailed: "Couldn't save the design.",
  export: 'Export',
  exportHint: 'Export writes design.json, actors.t3d, kismet.t3d and BUILD.txt into a folder you pick.',
  exportFailed: "Couldn't export the map.",
  buildSummary: 'Build it in UDK',
  buildIntro:
    "You build the map in UDK 2015 yourself; Veldane doesn't install, download or run UDK. BUILD.txt in the export folder lists every step.",
  unverified:
    "Unverified names: the team hasn't pasted the export into UDK yet, so a Rocket League class name may need changing. BUILD.txt lists them.",
  linkGuide: 'Rocket League Mapmaking guide',
  linkSetup: 'Community setup tool for UDK and the dummy classes',
  copyActors: 'Copy actors',
  copyKismet: 'Copy Kismet',
  openFolder: 'Open export folder',
  copyEmpty: 'This design has no Kismet to copy: it has no checkpoints or reset zones.',
  copyFailed: "Couldn't copy. Save the design and try again.",
  linkFailed: "Couldn't open the link.",
  folderFailed: "Veldane can't find the export folder. Export again.",
  // Testing in the game.
  testHeading: 'Test in game',
  testIntro:
    'Save your map in UDK as a .udk, then install it from here. Veldane hands it to Custom maps, which puts it in the map slot.',
  trySample: 'Try the sample map',
  sampleHint:
    "Installs Veldane's sample map through Custom maps, so you can see the loop work before you build anything.",
  sampleDamaged:
    "The sample map in this copy of Veldane doesn't match its check, so Veldane didn't install it. Download Veldane again.",
  noSample: 'The sample map is not in this version of Veldane yet.',
  testRun: 'Test in game',
  testPick: 'Pick another .udk',
  whenClosed: 'Install when it closes',
  watchLabel: 'Reinstall on save',
  watchHint:
    'Veldane watches your one .udk and reinstalls it each time you save it in UDK. Restart the level in game to see the change.',
  watchStops: 'Watching stops when you leave this page, close the design, or after 24 hours.',
  whileOpenLabel: 'Reinstall while Rocket League is open',
  whileOpenExplain:
    'Veldane then reinstalls into a Rocket Labs map while you are in the menus or Free Play, never during a match. If the game has the map open, the previous map stays in place.',
  whileOpenUnavailable:
    'While the game is open, Veldane waits: close Free Play, save in UDK, then open the map again.',
  openCustomMaps: 'Open Custom maps',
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
