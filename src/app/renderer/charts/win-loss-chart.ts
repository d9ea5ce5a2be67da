// Won and lost games side by side, by hour or weekday, with the share of wins as a line.
import type { WinLossBar } from '../../answers/trends';
import { svg } from '../dom';
import { chart, dot, line, type Plot, path, round, text, titled } from './axes';

const PLOT: Plot = { left: 40, right: 956, top: 12, bottom: 212 };
const HEIGHT = PLOT.bottom - PLOT.top;
/** With fewer games a share of wins says nothing. */
const MIN_GAMES_FOR_WIN_RATE = 5;

export function winLossChart(
  bars: readonly WinLossBar[],
  { label, hourLabels = false }: { label: string; hourLabels?: boolean },
): SVGSVGElement {
  const box = chart(1000, 240, label);
  const top = countEnd(Math.max(1, ...bars.flatMap(({ wins, losses }) => [wins, losses])));
  const slot = (PLOT.right - PLOT.left) / bars.length;
  const centre = (index: number) => PLOT.left + (index + 0.5) * slot;

  for (let step = 0; step <= 4; step++) {
    const y = PLOT.bottom - (HEIGHT * step) / 4;
    box.append(
      line('c-grid', PLOT.left, y, PLOT.right, y),
      text(34, y + 4, String((top * step) / 4), { 'text-anchor': 'end' }),
      text(962, y + 4, `${25 * step}%`, { class: 'g' }),
    );
  }
  const width = Math.max(2, 0.36 * slot);
  const column = (name: string, x: number, count: number, title: string) => {
    const height = (HEIGHT * count) / top;
    const shape = { class: name, x: round(x), y: round(PLOT.bottom - height), width: round(width), rx: 2 };
    return titled(svg('rect', { ...shape, height: round(height) }), title);
  };
  for (const [index, { label: name, losses, wins }] of bars.entries()) {
    const middle = centre(index);
    if (wins > 0) box.append(column('c-win', middle - 1 - width, wins, `${name}: ${wins} won`));
    if (losses > 0) box.append(column('c-loss', middle + 1, losses, `${name}: ${losses} lost`));
    const under = hourLabels ? hourLabel(index) : name;
    box.append(text(middle, 232, under, { 'text-anchor': 'middle' }));
  }
  box.append(...winRates(bars, centre));
  return box;
}

function winRates(bars: readonly WinLossBar[], centre: (index: number) => number): SVGElement[] {
  const runs: [x: number, y: number][][] = [[]];
  const dots: SVGElement[] = [];
  for (const [index, { label, losses, winRate, wins }] of bars.entries()) {
    const games = wins + losses;
    if (winRate === null || games < MIN_GAMES_FOR_WIN_RATE) {
      runs.push([]);
      continue;
    }
    const at: [number, number] = [centre(index), PLOT.bottom - winRate * HEIGHT];
    runs[runs.length - 1].push(at);
    const title = `${label}: ${Math.round(winRate * 100)}% won (${games} games)`;
    dots.push(titled(dot('c-rate-dot', ...at, 3.5), title));
  }
  return [...runs.filter(run => run.length > 1).map(run => path('c-rate', run)), ...dots];
}

/** The end of an axis whose four steps are round numbers of games. */
export function countEnd(most: number): number {
  for (let power = 1; ; power *= 10) {
    const steps = [1, 1.5, 2, 2.5, 3, 4, 5].map(digit => digit * power);
    const step = steps.find(step => Number.isInteger(step) && 4 * step >= most);
    if (step !== undefined) return 4 * step;
  }
}

/** Such as "3p" for 15. */
function hourLabel(hour: number): string {
  return `${hour % 12 || 12}${hour < 12 ? 'a' : 'p'}`;
}
