// What the statistics pages show besides tables: maps, the timeline of a match, and the check of the settings.
import type { SettingsCheckView } from '../../answers/settings-check';
import type { StatTabView } from '../../answers/stat-tab';
import { heatmapChart, padMapChart } from '../charts/field-charts';
import { timelineChart } from '../charts/timeline-chart';
import { h } from '../dom';
import { headRow, namedRow, scrollingTable } from '../table-rows';

export function timelineCard(timeline: NonNullable<StatTabView['timeline']>): HTMLElement {
  const card = h('section', 'card');
  const frame = h('div', 'scroll');
  frame.append(timelineChart(timeline));
  card.append(h('h2', undefined, 'Game timeline'), frame);
  return card;
}

export function mapsCard({ heatmaps = [], padMaps = [], tab }: StatTabView): HTMLElement {
  const card = h('section', 'card map-card');
  const maps = h('div', 'maps');
  maps.append(
    ...[...heatmaps, ...padMaps].map(map => {
      const figure = h('figure', 'map');
      const chart = 'cells' in map ? heatmapChart(map) : padMapChart(map);
      figure.append(chart, h('figcaption', `edge t${map.team}`, map.label));
      return figure;
    }),
  );
  card.append(h('h2', undefined, mapsTitle(tab)), maps);
  return card;
}

function mapsTitle(tab: StatTabView['tab']): string {
  if (tab === 'boost-pickup-maps') return 'Boost pickup maps';
  return tab === 'ball' ? 'Where the ball was' : 'Position heatmaps';
}

const CHECK_LABEL = { in: '✓ In range', out: '✗ Outside', unknown: 'Unknown' };
const CHECK_TAG = { in: 'tag good', out: 'tag warn', unknown: 'tag' };

export function settingsCheckCard({ basis, items, summary }: SettingsCheckView): HTMLElement {
  const card = h('section', 'card');
  const head = h('div', 'section flat');
  head.append(h('h2', undefined, 'Settings check'), h('span', 'small soft', basis));
  const rows = items.map(({ label, range, status, value }) => {
    const row = namedRow([label], [value, range, h('span', CHECK_TAG[status], CHECK_LABEL[status])]);
    row.cells[3].className = 'text';
    return row;
  });
  const table = scrollingTable('tight', headRow(['Setting', 'Yours', 'Suggested range', '']), rows);
  const advice = 'Change one setting at a time and give it about 50 games.';
  card.append(head, table, h('p', undefined, summary), h('p', 'small soft', advice));
  return card;
}
