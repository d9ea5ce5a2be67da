// The maps that the player can load, each in a row with what can be done with it.
import type { WorkshopCard } from '../../custom-maps/custom-maps-status';
import { h } from '../dom';
import { keyedButton, showOffer } from './controls';
import { type MapRow, workshopAbout } from './view/page-view';

export function mapRow(map: MapRow, isStaged: boolean): HTMLElement {
  const { about, isLoaded, isMadeHere, isRecommended, load, name, sha256 } = map;
  const row = describedMap(name, about, isRecommended);
  if (isMadeHere) row.querySelector('.row')!.append(h('span', 'tag', 'Made in Veldane'));
  row.classList.toggle('on', isLoaded);
  const label = isLoaded ? 'Loaded' : 'Load';
  const style = isLoaded ? 'quiet' : isStaged ? 'main' : 'key';
  const loadButton = keyedButton(`control ${style}`, label, `load:${sha256}`, `${label}: ${name}`);
  row.append(loadButton, keyedButton('control quiet', 'Forget', `forget:${sha256}`, `Forget: ${name}`));
  showOffer(loadButton, load);
  return row;
}

/** A map that Steam has downloaded. One that the Train page sent the player here for stands out. */
export function workshopRow(item: WorkshopCard, isWanted: boolean): HTMLElement {
  const { fileName, id, recommended } = item;
  const row = describedMap(fileName, workshopAbout(item), recommended === true);
  row.classList.toggle('on', isWanted);
  const style = isWanted ? 'main' : 'key';
  row.append(keyedButton(`control ${style}`, 'Load', `workshop:${id}`, `Load: ${fileName}`));
  return row;
}

function describedMap(name: string, about: string, isRecommended: boolean): HTMLElement {
  const row = h('li', 'map-row');
  const head = h('p', 'row');
  head.append(h('b', 'path', name));
  if (isRecommended) head.append(h('span', 'tag good', 'Recommended for you'));
  const box = h('div');
  box.append(head, h('p', 'small soft path', about));
  row.append(box);
  return row;
}
