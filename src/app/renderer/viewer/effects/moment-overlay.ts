// What a moment is about: lines from the player's car to the ball and to the place between ball and own goal,
// and a pale shape of the car where it was 2 seconds earlier.
import { Group, type Object3D, Vector3 } from 'three';
import type { PlaybackChunk, PlaybackPlayer } from '../../../../analysis/reach/playback';
import type { Team } from '../../../../analysis/timeline/timeline';
import { FIELD_HALF_Y } from '../../../../shared/field';
import type { FieldView } from '../field-view';
import { buildMarker } from '../models/ball';
import { buildGhost } from '../models/car';
import { emptyCarSample, type PlaybackSample, sampleCar } from '../sampling';
import { stretchLine, thinLine } from './lines';

export type Point = [x: number, y: number, z: number];

export interface MomentGeometry {
  players?: readonly { key: string }[];
  /** A place in the replay's space to mark instead of the goal side of the ball. */
  target?: Point;
}

const GHOST_SECONDS = 2;
const GOAL_SIDE_COLOR = '#3ccf8e';
/** uu from the ball towards the own goal. */
const GOAL_SIDE_GAP = 1200;

export class MomentOverlay {
  readonly group = new Group();
  private readonly toBall = thinLine('#ffffff', 0.55);
  private readonly toGoalSide = thinLine(GOAL_SIDE_COLOR, 0.6);
  private readonly ring = buildMarker(GOAL_SIDE_COLOR);
  private readonly ghost: Group;
  private readonly earlier = emptyCarSample();
  private readonly from = new Vector3();
  private readonly to = new Vector3();

  /** `subject` is the index of the player that the moment is about. */
  constructor(
    readonly subject: number,
    private readonly team: Team,
    private readonly target?: Point,
  ) {
    this.ghost = buildGhost(team);
    this.group.add(this.toBall, this.toGoalSide, this.ring, this.ghost);
  }

  /** `car` and `ball` are in their places. */
  update(chunk: PlaybackChunk, sample: PlaybackSample, car: Object3D, ball: Object3D, view: FieldView): void {
    this.group.visible = sample.cars[this.subject].isShown;
    if (!this.group.visible) return;
    const { from, to } = this;
    const { x, y, z } = car.position;
    stretchLine(this.toBall, from.set(x, y + 30, z), ball.position);
    const [markX, markY, markZ] = this.target ?? goalSideTarget(sample.ball.x, sample.ball.y, this.team);
    view.view3(markX, markY, markZ, to);
    this.ring.position.set(to.x, 8, to.z);
    stretchLine(this.toGoalSide, from.set(x, 10, z), to.set(to.x, 10, to.z));
    const earlier = sample.t - GHOST_SECONDS;
    this.ghost.visible =
      earlier >= chunk.t[0] && sampleCar(chunk, this.subject, earlier, this.earlier).isShown;
    if (this.ghost.visible) view.place(this.ghost, this.earlier);
  }
}

/** Where the ball is covered from: on the way to the own goal, or in it when the ball is near. */
function goalSideTarget(ballX: number, ballY: number, team: Team): Point {
  const goalY = team === 0 ? -FIELD_HALF_Y : FIELD_HALF_Y;
  const way = Math.hypot(ballX, goalY - ballY);
  if (way <= GOAL_SIDE_GAP) return [0, goalY, 0];
  const part = GOAL_SIDE_GAP / way;
  return [ballX * (1 - part), ballY + (goalY - ballY) * part, 17];
}

/** The player that a moment is about: whoever watches, when it names them, else the first it names. */
export function overlaySubject(
  players: readonly PlaybackPlayer[],
  { players: named = [] }: MomentGeometry = {},
): number {
  const me = players.findIndex(({ isMe }) => isMe);
  if (me >= 0 && named.some(({ key }) => key === players[me].key)) return me;
  const first = players.findIndex(({ key }) => key === named[0]?.key);
  return first >= 0 ? first : me;
}
