// The tools above the plan, and their keys.
import { GRIDS, type MapDesign } from '../../creator/design';
import type { EditHistory } from '../../creator/edit-history';
import { byId, setEnabled } from '../dom';
import { currentTab } from '../shell/navigation';
import type { CreatorState } from './design-desk';
import type { PieceTools } from './piece-tools';
import type { PlanHost } from './plan-host';

const TURN = 15;
/** Without a plan, the field lies with x to the right and the orange goal away. */
const AXES = { right: { x: 1, y: 0 }, away: { x: 0, y: 1 } };
const ARROWS: Record<string, [towards: 'right' | 'away', way: 1 | -1]> = {
  ArrowLeft: ['right', -1],
  ArrowRight: ['right', 1],
  ArrowUp: ['away', 1],
  ArrowDown: ['away', -1],
};

export function planTools(
  state: CreatorState,
  tools: PieceTools,
  plan: PlanHost,
): (history: EditHistory) => void {
  const snap = byId<HTMLSelectElement>('creator-snap');
  snap.append(...GRIDS.map(step => new Option(`${step} uu`, String(step))));
  snap.addEventListener('change', () => {
    tools.apply({ type: 'grid', grid: Number(snap.value) as MapDesign['grid'] });
  });
  const press = (id: string, action: () => void) => {
    const control = byId<HTMLButtonElement>(id);
    control.addEventListener('click', action);
    return control;
  };
  press('creator-view-plan', () => plan.planner?.view('plan'));
  press('creator-view-eye', () => plan.planner?.view('eye'));
  const undo = press('creator-undo', tools.undo);
  const redo = press('creator-redo', tools.redo);
  const forSelection = [
    press('creator-mirror-x', () => tools.mirror('x')),
    press('creator-mirror-y', () => tools.mirror('y')),
    press('creator-turn-left', () => tools.turn(-TURN)),
    press('creator-turn-right', () => tools.turn(TURN)),
    press('creator-sel-duplicate', tools.duplicate),
    press('creator-sel-delete', tools.remove),
  ];
  document.addEventListener('keydown', event => {
    if (currentTab() !== 'create-map' || !state.history || !isForPage(event)) return;
    const action = keyAction(event, state.selection.length > 0, tools, plan);
    if (!action) return;
    event.preventDefault();
    action();
  });

  return ({ canRedo, canUndo, design }) => {
    snap.value = String(design.grid);
    setEnabled(undo, canUndo);
    setEnabled(redo, canRedo);
    for (const control of forSelection) setEnabled(control, state.selection.length > 0);
  };
}

/** A field or a question over the page has its own use for keys. */
function isForPage({ defaultPrevented, target }: KeyboardEvent): boolean {
  return !defaultPrevented && !(target as Element).closest('input, select, textarea, dialog');
}

function keyAction(
  { ctrlKey, key, metaKey }: KeyboardEvent,
  hasSelection: boolean,
  tools: PieceTools,
  plan: PlanHost,
): (() => void) | undefined {
  const letter = key.toLowerCase();
  const isCommand = ctrlKey || metaKey;
  if (isCommand && letter === 'z') return tools.undo;
  if (isCommand && letter === 'y') return tools.redo;
  if (!hasSelection) return undefined;
  if (key in ARROWS) {
    const [towards, way] = ARROWS[key];
    const { x, y } = plan.planner?.floorStep(towards) ?? AXES[towards];
    return () => tools.nudge({ x: way * x, y: way * y });
  }
  if (key === 'Delete') return tools.remove;
  if (letter === 'd' && isCommand) return tools.duplicate;
  return letter === 'm' && !isCommand ? () => tools.mirror('x') : undefined;
}
