// The buttons that lead back from Matches, and how a page is put back as it was.
import { byId } from '../dom';
import { focusPlace } from '../focus-place';
import { currentStatPage, currentTab, onTabChange, showStatPage, showTab } from './navigation';
import { AREA_NAMES } from './page-list';
import { REPLAY_PAGE, ReturnNav, type ReturnPoint } from './return-trip';

export const returnNav = new ReturnNav({
  here: () => {
    const tab = currentTab();
    const scrollTop = byId('content').scrollTop;
    return { tab, scrollTop, ...(tab === 'stats' && { statPage: currentStatPage() }) };
  },
  show: ({ tab, statPage }) => (statPage === undefined ? showTab(tab) : showStatPage(statPage)),
  settle: point => restorePlace(point),
  changed: drawWayBack,
});

/** Must listen before any page refreshes itself. */
export function initReturnUi(): void {
  onTabChange(tab => {
    returnNav.shown(tab);
    drawWayBack();
  });
  byId('return-back').addEventListener('click', () => returnNav.back());
}

/** Such as "← Back to Mechanics"; undefined without a trip. */
function wayBackLabel(): string | undefined {
  const point = returnNav.pending;
  return point && `← Back to ${AREA_NAMES[point.tab]}`;
}

function drawWayBack(): void {
  const label = wayBackLabel();
  const pill = byId('return-back');
  pill.hidden = label === undefined || currentTab() !== REPLAY_PAGE;
  pill.textContent = label ?? '';
  const matchBack = document.getElementById('match-back');
  if (matchBack) matchBack.textContent = label ?? '← All matches';
}

/** Scrolls the page back, brings the item into view and gives the keyboard to the control that was pressed. */
export function restorePlace(
  point: ReturnPoint,
  anchor?: HTMLElement | null,
  control?: HTMLElement | null,
): void {
  const content = byId('content');
  content.scrollTop = point.scrollTop;
  if (anchor && !overlaps(anchor, content)) anchor.scrollIntoView({ block: 'center' });
  const heading = byId(`view-${point.tab}`).querySelector<HTMLElement>('h1');
  const candidates = [point.control && control, point.anchor && anchor, heading];
  const target = candidates.find(element => element instanceof HTMLElement && element.offsetParent !== null);
  focusPlace(target instanceof HTMLElement ? target : content);
}

function overlaps(element: HTMLElement, box: HTMLElement): boolean {
  const [inner, outer] = [element.getBoundingClientRect(), box.getBoundingClientRect()];
  return inner.bottom > outer.top && inner.top < outer.bottom;
}
