// Custom training maps for the player's weakest mechanics.
import type { MapView, TrainMapsView } from '../../answers/drills';
import { button, h } from '../dom';
import { actionButton, statusLine } from './actions';
import { OPEN_FAILED } from './drill';
import type { TrainDesk } from './train-desk';

const INTRO =
  'Custom training maps that train your weakest mechanics. Get one from its page, then Load in Veldane puts it in a Rocket Labs arena for Free Play.';

export function mapsSection(desk: TrainDesk, { empty, groups }: TrainMapsView): HTMLElement {
  const box = h('section', 'stack');
  const heading = h('h2', undefined, 'Maps');
  heading.id = 'train-maps-head';
  box.setAttribute('aria-labelledby', heading.id);
  box.append(heading, h('p', 'small soft', empty ?? INTRO));
  const columns = h('div', 'map-groups');
  for (const { maps, name } of groups) {
    const group = h('div');
    const list = h('ul', 'lines');
    list.append(...maps.map(map => mapItem(desk, map)));
    group.append(h('h3', undefined, name), list);
    columns.append(group);
  }
  if (groups.length > 0) box.append(columns);
  return box;
}

function mapItem({ bridge, loadMap }: TrainDesk, map: MapView): HTMLElement {
  const { about, credit, epicNote, handoff, id, openLabel, pageLabel, tags, title } = map;
  const item = h('li', 'map-item');
  item.dataset.map = id;
  const status = statusLine();
  const head = h('p');
  head.append(h('b', undefined, title), ' ', h('span', 'small soft', credit));
  const open = (target: 'workshop' | 'page', label?: string) =>
    label
      ? [
          actionButton({
            className: 'link',
            label,
            name: `${label}: ${title}`,
            status,
            failed: OPEN_FAILED,
            act: async () => ((await bridge.trainOpenMap({ drillId: id, target })) ? '' : OPEN_FAILED),
          }),
        ]
      : [];
  const row = h('div', 'row small');
  const load = button('link', 'Load in Veldane', () => loadMap(handoff));
  load.ariaLabel = `Load in Veldane: ${title}`;
  row.append(...open('workshop', openLabel), ...open('page', pageLabel), load);
  item.append(head, ...(about ? [h('p', 'small', about)] : []), h('p', 'small faint', tags), row);
  if (epicNote) item.append(h('p', 'small faint', epicNote));
  item.append(status);
  return item;
}
