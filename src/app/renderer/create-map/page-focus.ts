// Where the keyboard goes on the Create a map page when the control that had it is gone.
import { type FocusDoc, keyedControls } from '../shell/keep-focus';

/** Controls of which one takes the other's place, or is off when the other has done its work. */
const PARTNERS: Record<string, string> = {
  'design-del': 'design-no',
  'design-no': 'design-del',
  'cp-up': 'cp-down',
  'cp-down': 'cp-up',
};

export function pageFocus(region: HTMLElement): FocusDoc {
  const controls = keyedControls(region);
  const section = document.activeElement?.closest('section');
  const partner = (key: string) => key.replace(/^[a-z]+-[a-z]+(?=-)/, kind => PARTNERS[kind] ?? kind);
  return {
    ...controls,
    find: key =>
      [key, partner(key)].map(controls.find).find(control => control && !control.matches(':disabled')),
    fallback: () => section?.querySelector<HTMLElement>('[tabindex="-1"]') ?? undefined,
  };
}
