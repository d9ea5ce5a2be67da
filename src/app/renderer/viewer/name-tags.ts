// A name over every car, with its boost.
import { Vector3 } from 'three';
import type { PlaybackPlayer } from '../../../analysis/reach/playback';
import { h } from '../dom';
import { BoostGauge } from './hud';
import { shownName } from './match-line';
import type { MatchScene } from './match-scene';
import type { Stage } from './stage';

/** uu above a car, as the picture has it, at which its name stands. */
const TAG_RISE = 110;
/** px that a name takes, with the ball that touches it. */
const TAG_SIZE = { width: 110, height: 30 };

interface Naming {
  /** The car that the camera is behind, or -1. */
  followed: number;
  /** The whole field is seen from above. */
  isMap: boolean;
}

export class NameTags {
  readonly element = h('div', 'v3d-tags');
  private readonly tags: { element: HTMLElement; gauge: BoostGauge }[];
  private readonly place = new Vector3();
  private readonly ball = new Vector3();
  private readonly up = new Vector3();

  constructor(players: readonly PlaybackPlayer[]) {
    this.tags = players.map(player => {
      const element = h('div', `v3d-tag t${player.team}${player.isMe ? ' me' : ''}`);
      const gauge = new BoostGauge();
      element.append(h('span', undefined, shownName(player)), gauge.element);
      this.element.append(element);
      return { element, gauge };
    });
  }

  /**
   * The followed car is right in front of the camera and needs no name. On a map, names are short. One before the ball
   * lets it shine through.
   */
  show(scene: MatchScene, { camera, height, width }: Stage, { followed, isMap }: Naming): void {
    const { ball, element: layer, place, tags, up } = this;
    const toPixels = (point: Vector3) => {
      point.project(camera);
      point.x = ((point.x + 1) / 2) * width;
      point.y = ((1 - point.y) / 2) * height;
    };
    layer.classList.toggle('from-above', isMap);
    up.set(0, 1, 0).applyQuaternion(camera.quaternion);
    toPixels(ball.copy(scene.ballPosition));
    for (const [player, { element, gauge }] of tags.entries()) {
      const car = scene.carBody(player);
      if (car) toPixels(place.copy(car.position).addScaledVector(up, TAG_RISE * car.scale.x));
      element.hidden = !car || player === followed || place.z > 1;
      if (element.hidden) continue;
      const { x, y } = place;
      element.style.transform = `translate(${x.toFixed(1)}px, ${y.toFixed(1)}px) translate(-50%, -100%)`;
      const isBeforeBall =
        Math.abs(ball.x - x) < TAG_SIZE.width / 2 &&
        Math.abs(y - ball.y - TAG_SIZE.height / 2) < TAG_SIZE.height / 2;
      element.classList.toggle('faint', isBeforeBall);
      gauge.show(Math.round(scene.sample.cars[player].boost));
    }
  }
}
