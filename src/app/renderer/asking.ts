// A control that asks the main process for something: it takes one press at a time, keeps the keyboard while the
// answer is on its way, and the player hears how it went.
//
//   asking(button, () => bridge.exportAll(), { status, told: exportMessage, failed: "Couldn't export your data." });
import { h } from './dom';

type Control = HTMLButtonElement | HTMLInputElement;
export type Said = string | readonly [text: string, sign: 'ok' | 'bad'];

export const LINK_FAILED = "Couldn't open the link.";

export interface Outcome<Answer> {
  /** The line that tells the outcome. Without one, a failure stands beside the control. */
  status?: HTMLElement;
  /** Said until the answer is there. */
  waiting?: string;
  /** Where the page doesn't show it by itself. */
  told?: (answer: Answer) => Said;
  failed: string | ((error: Error) => string);
}

/** Those that wait for their own answer, and those that something else holds. */
const waiting = new WeakSet<Control>();
const held = new WeakSet<Control>();

/** Never switched off outright, as that would take the keyboard from it. */
function mark(control: Control): void {
  control.ariaDisabled = waiting.has(control) || held.has(control) ? 'true' : null;
}

/** Takes no press while something goes on that it would begin, such as a scan that has begun by itself. */
export function hold(control: Control, isHeld: boolean): void {
  if (isHeld) held.add(control);
  else held.delete(control);
  mark(control);
}

/** A box whose change fails goes back to what it was. */
export function asking<Answer>(control: Control, ask: () => Promise<Answer>, outcome: Outcome<Answer>): void {
  const isBox = control.type === 'checkbox';
  control.addEventListener('click', event => {
    if (control.ariaDisabled === 'true') event.preventDefault();
    else if (!isBox) void run();
  });
  if (isBox) control.addEventListener('change', run);

  async function run(): Promise<void> {
    const { failed, told } = outcome;
    const say = (said: Said) => tell(control, outcome.status, said);
    waiting.add(control);
    mark(control);
    say(outcome.waiting ?? '');
    try {
      const answer = await ask();
      say(told?.(answer) ?? '');
    } catch (error) {
      if (isBox) (control as HTMLInputElement).checked = !(control as HTMLInputElement).checked;
      say([typeof failed === 'string' ? failed : failed(error as Error), 'bad']);
    }
    waiting.delete(control);
    mark(control);
  }
}

/** For a press whose outcome the page tells in its own way. Until then, another one waits for the same. */
export function onePressAtATime<Args extends unknown[], Answer>(
  act: (...args: Args) => Promise<Answer>,
): (...args: Args) => Promise<Answer> {
  let going: Promise<Answer> | undefined;
  return (...args) => {
    going ??= act(...args).finally(() => {
      going = undefined;
    });
    return going;
  };
}

function tell(control: HTMLElement, status: HTMLElement | undefined, said: Said): void {
  const [text, sign] = typeof said === 'string' ? [said] : said;
  const line = status ?? lineBeside(control, text !== '');
  if (!line) return;
  line.textContent = text;
  line.hidden = text === '';
  line.classList.toggle('status', sign !== undefined);
  line.classList.toggle('ok', sign === 'ok');
  line.classList.toggle('bad', sign === 'bad');
}

function lineBeside(control: HTMLElement, isNeeded: boolean): HTMLElement | undefined {
  // Within a label it would be a part of the control's name.
  const place = control.closest('label') ?? control;
  const last = place.nextElementSibling;
  if (last instanceof HTMLElement && last.matches('.asked')) return last;
  if (!isNeeded) return undefined;
  const line = h('p', 'small asked');
  line.role = 'status';
  place.after(line);
  return line;
}
