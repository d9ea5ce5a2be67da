// The plays of a match that are worth watching again.
import { roundTo } from '../../../shared/round';
import { capitalised, gameClockText } from '../../../shared/wording';
import type { GoalEvent } from '../../match/goal-factors';
import { sampleAt, type TrackEvent } from '../../match/match-track';
import { onField } from '../../match/on-field';
import { type FactorGeometry, type ToldFactor, tellFactors } from './told-factors';
import { isForMe, nameIn, type Viewpoint, type Whose, whoseIs, whoseSide } from './viewpoint';

/** Times are in seconds since the replay's first frame. */
export interface KeyMoment {
  title: string;
  /** Empty where the title says it all. */
  caption: string;
  whose: Whose;
  clock: number;
  eventT: number;
  /** What to watch. */
  startT: number;
  endT: number;
  geometry?: FactorGeometry;
}

export interface StoryGoal {
  moment: KeyMoment;
  isForMe: boolean;
  /** Whether the player was on the field in the play that led to it. */
  wasThere: boolean;
  /** A player index. */
  scorer: number | null;
  factors: ToldFactor[];
}

const CLIP_BEFORE = 9;
const CLIP_AFTER = 2;
/** Seconds before a demolition at which the car's boost is still known. */
const BEFORE_DEMO = 0.1;

export function storyGoals(view: Viewpoint): StoryGoal[] {
  const { me, players, track } = view;
  const goals = track.events.filter(event => event.kind === 'goal');
  return goals.map(goal => {
    const factors = tellFactors(view, goal);
    return {
      moment: goalMoment(view, goal, mostTelling(factors)),
      isForMe: isForMe(view, goal),
      wasThere: me !== null && onField(track, players[me].team, goal, goal.t).includes(me),
      scorer: goal.player,
      factors,
    };
  });
}

function goalMoment(view: Viewpoint, goal: GoalEvent, factor?: ToldFactor): KeyMoment {
  const isMine = isForMe(view, goal);
  const scorer = goal.player === null ? '' : ` (${nameIn(view, goal.player)})`;
  const blamed = factor && factor.whose !== 'opponent' ? factor.whose : 'team';
  const credited = goal.player === null ? whoseSide(view, goal.team) : whoseIs(view, goal.player);
  return {
    ...momentAt(view, goal),
    title: `${isMine ? 'Goal' : 'Goal against'} at ${gameClockText(goal.clock)}${scorer}`,
    caption: factor?.text ?? '',
    whose: isMine ? credited : blamed,
    ...(factor && { geometry: factor.geometry }),
  };
}

/** What concerns the player comes first, and what only happened earlier in the play last. */
function mostTelling(factors: readonly ToldFactor[]): ToldFactor | undefined {
  return (
    factors.find(({ context, whose }) => whose === 'you' && !context) ??
    factors.find(({ isMine }) => isMine) ??
    factors.find(({ context }) => !context) ??
    factors[0]
  );
}

/** Demolitions of the player, and the own side's double commits and saves. */
export function otherMoments(view: Viewpoint): KeyMoment[] {
  return view.track.events.flatMap(event => {
    const told = tell(view, event);
    return told ? [{ ...momentAt(view, event), ...told }] : [];
  });
}

function tell(
  view: Viewpoint,
  event: TrackEvent,
): Pick<KeyMoment, 'title' | 'caption' | 'whose'> | undefined {
  const { me, myTeam, track } = view;
  const when = gameClockText(event.clock);
  if (event.kind === 'demo' && event.victim === me) {
    const by = event.player === null ? '' : ` by ${nameIn(view, event.player)}`;
    const boost = Math.round(track.cars[me].boost[sampleAt(track, event.t - BEFORE_DEMO)]);
    return {
      title: `You were demolished at ${when}${by}`,
      caption: `You: demolished${Number.isNaN(boost) ? '' : `, ${boost} boost`}`,
      whose: 'you',
    };
  }
  if (event.kind === 'double-commit' && event.team === myTeam) {
    const pair = event.players.map(player => nameIn(view, player)).join(' and ');
    return {
      title: `Double commit at ${when} (${pair})`,
      caption: `${capitalised(pair)} both went for the ball`,
      whose: 'team',
    };
  }
  if (event.kind === 'save' && event.team === myTeam) {
    const { player } = event;
    return { title: `Save by ${nameIn(view, player)} at ${when}`, caption: '', whose: whoseIs(view, player) };
  }
}

function momentAt({ track }: Viewpoint, { clock, t }: TrackEvent) {
  return {
    clock,
    eventT: t,
    startT: roundTo(Math.max(0, t - CLIP_BEFORE), 2),
    endT: roundTo(Math.min(track.duration, t + CLIP_AFTER), 2),
  };
}
