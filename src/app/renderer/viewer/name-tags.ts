// A name over every car, with its boost.
import { Vector3 } from 'three';
import type { PlaybackPlayer } from '../../../analysis/reach/playback';
import { h } from '../dom';
import { BoostGauge } from './hud';
import { shownName } from './match-line';
import type { MatchScene } from './match-scene';
import type { Stage } from './stage';

/** uu above a car at which its name stands. */
const TAG_RISE = 110;

export class NameTags {
  readonly element = h('div', 'v3d-tags');
  private readonly tags: { element: HTMLElement; gauge: BoostGauge }[];
  private readonly place = new Vector3();

  constructor(players: readonly PlaybackPlayer[]) {
    this.tags = players.map(player => {
      const element = h('div', `v3d-tag t${player.team}${player.isMe ? ' me' : ''}`);
      const gauge = new BoostGauge();
      element.append(h('span', undefined, shownName(player)), gauge.element);
      this.element.append(element);
      return { element, gauge };
    });
  }

  /** The followed car is right in front of the camera and needs no name. */
  show(scene: MatchScene, { camera, height, width }: Stage, followed: number): void {
    for (const [player, { element, gauge }] of this.tags.entries()) {
      const car = scene.carBody(player);
      const at = car && this.place.copy(car.position);
      if (at) at.y += TAG_RISE;
      const isInView = at !== undefined && player !== followed && at.project(camera).z <= 1;
      element.hidden = !isInView;
      if (!isInView) continue;
      const x = ((at.x + 1) / 2) * width;
      const y = ((1 - at.y) / 2) * height;
      element.style.transform = `translate(${x.toFixed(1)}px, ${y.toFixed(1)}px) translate(-50%, -100%)`;
      gauge.show(Math.round(scene.sample.cars[player].boost));
    }
  }
}
