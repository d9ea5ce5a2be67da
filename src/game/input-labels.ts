// What players call the keys and buttons that the game knows by names of its own.

const DIGITS = ['Zero', 'One', 'Two', 'Three', 'Four', 'Five', 'Six', 'Seven', 'Eight', 'Nine'];

/** By the game's name of a key or mouse button. */
const KEYBOARD_LABELS: ReadonlyMap<string, string> = new Map([
  ...unchanged('Backspace Tab Enter'),
  ['Escape', 'Esc'],
  ...unchanged('F1 F2 F3 F4 F5 F6 F7 F8 F9 F10 F11 F12'),
  ...unchanged('A B C D E F G H I J K L M N O P Q R S T U V W X Y Z'),
  ...DIGITS.map((name, digit): [string, string] => [name, `${digit}`]),
  ['SpaceBar', 'Space'],
  ['LeftShift', 'Left Shift'],
  ['RightShift', 'Right Shift'],
  ['LeftControl', 'Left Ctrl'],
  ['RightControl', 'Right Ctrl'],
  ['LeftAlt', 'Left Alt'],
  ['RightAlt', 'Right Alt'],
  ['CapsLockKey', 'Caps Lock'],
  ...DIGITS.map((name, digit): [string, string] => [`NumPad${name}`, `Num ${digit}`]),
  ...unchanged('Up Down Left Right'),
  ['LeftMouseButton', 'Left mouse'],
  ['RightMouseButton', 'Right mouse'],
  ['MiddleMouseButton', 'Middle mouse'],
  ['ThumbMouseButton', 'Mouse 4'],
  ['ThumbMouseButton2', 'Mouse 5'],
]);

/** By the game's name of a controller's button. */
const CONTROLLER_LABELS: ReadonlyMap<string, string> = new Map([
  ['XboxTypeS_Back', 'View'],
  ['XboxTypeS_Start', 'Menu'],
  ['XboxTypeS_A', 'A'],
  ['XboxTypeS_B', 'B'],
  ['XboxTypeS_X', 'X'],
  ['XboxTypeS_Y', 'Y'],
  ['XboxTypeS_LeftShoulder', 'LB'],
  ['XboxTypeS_RightShoulder', 'RB'],
  ['XboxTypeS_LeftTrigger', 'LT'],
  ['XboxTypeS_RightTrigger', 'RT'],
  ['XboxTypeS_LeftThumbStick', 'LS'],
  ['XboxTypeS_RightThumbStick', 'RS'],
  ['XboxTypeS_DPad_Up', 'D-pad up'],
  ['XboxTypeS_DPad_Down', 'D-pad down'],
  ['XboxTypeS_DPad_Left', 'D-pad left'],
  ['XboxTypeS_DPad_Right', 'D-pad right'],
]);

/** Every label of a key or button. */
export const ALL_LABELS: ReadonlySet<unknown> = new Set([
  ...KEYBOARD_LABELS.values(),
  ...CONTROLLER_LABELS.values(),
]);

/** Names that say it already. */
function unchanged(names: string): [string, string][] {
  return names.split(' ').map(name => [name, name]);
}
