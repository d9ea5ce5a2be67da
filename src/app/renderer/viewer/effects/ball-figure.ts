// The ball with what shows where it is: its spot on the floor, a line down to it, and the way it has come.
import { CircleGeometry, Group, Mesh, MeshBasicMaterial, Vector3 } from 'three';
import type { PlaybackChunk } from '../../../../analysis/reach/playback';
import { buildBall, DRAWN_BALL_RADIUS } from '../models/ball';
import { stretchLine, thinLine } from './lines';
import { Ribbon, type WayHistory } from './trails';

const TRAIL_SECONDS = 0.8;
/** Height from which the line to the floor shows. */
const LINE_FROM = 150;
/** How strongly the ball shines after a touch, and for how many seconds. */
const TOUCH_GLOW = 0.28;
const TOUCH_SECONDS = 0.25;

export class BallFigure {
  readonly group = new Group();
  private readonly model = buildBall();
  readonly body = this.model.group;
  private readonly spot = new Mesh(
    new CircleGeometry(DRAWN_BALL_RADIUS, 32).rotateX(-Math.PI / 2),
    new MeshBasicMaterial({ color: '#000000', transparent: true, depthWrite: false }),
  );
  private readonly line = thinLine('#8fd8ff', 0.45);
  private readonly trail = new Ribbon(70, '#8fd8ff', 0.35);
  private readonly foot = new Vector3();
  private readonly underside = new Vector3();

  constructor() {
    this.group.add(this.body, this.spot, this.line, this.trail.mesh);
  }

  /** The body is in its place. */
  update(chunk: PlaybackChunk, t: number, history: WayHistory): void {
    const { x, y, z } = this.body.position;
    const above = Math.max(0, y - DRAWN_BALL_RADIUS);
    this.spot.position.set(x, 12, z);
    this.spot.scale.setScalar(Math.max(0.35, 1 - above / 2400));
    this.spot.material.opacity = Math.max(0.08, 0.35 - above / 6000);
    this.line.visible = above > LINE_FROM;
    stretchLine(this.line, this.foot.set(x, 14, z), this.underside.set(x, y - DRAWN_BALL_RADIUS, z));
    this.trail.draw(history, 0, TRAIL_SECONDS);
    this.model.core.emissiveIntensity = TOUCH_GLOW * Math.max(0, 1 - sinceTouch(chunk, t) / TOUCH_SECONDS);
  }
}

function sinceTouch({ events }: PlaybackChunk, t: number): number {
  for (let index = events.length - 1; index >= 0; index--) {
    if (events[index].kind === 'touch' && events[index].t <= t) return t - events[index].t;
  }
  return Number.POSITIVE_INFINITY;
}
