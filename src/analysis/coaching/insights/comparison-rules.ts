// The habits in which players are held against the others of the same games.
import type { StatKey } from '../../stats/stat-definitions';
import { COACH_RULES } from './coach-rules';
import type { InsightCategory } from './insight';

export interface ComparisonRule {
  id: string;
  stat: StatKey;
  /** Whether having more or less than the others is the problem. */
  problem: 'high' | 'low';
  against: 'teammates' | 'opponents';
  /** The least gap worth a tip, as a share of the others' value. */
  minRelDiff: number;
  /** How much the habit matters beside others. */
  weight: number;
  category: InsightCategory;
  /** Only games with teammates, or only duels. */
  mode?: 'teams' | 'duels';
  /** With the player's value as <me> and the others' as <other>. */
  title: string;
  tip: string;
}

const PLAY_RULES: readonly ComparisonRule[] = [
  {
    id: 'in-front-of-ball',
    stat: 'positioning.pctInFrontOfBall',
    problem: 'high',
    against: 'teammates',
    minRelDiff: 0.08,
    weight: 1,
    category: 'positioning',
    mode: 'teams',
    title: 'You spend <me> of your time in front of the ball (your teammates: <other>).',
    tip: "When you're about to miss a challenge or the play gets past you, rotate back to the backfield (toward the far post) instead of turning to chase the ball.",
  },
  {
    id: 'in-front-of-ball-vs-opponents',
    stat: 'positioning.pctInFrontOfBall',
    problem: 'high',
    against: 'opponents',
    minRelDiff: 0.1,
    weight: 0.9,
    category: 'positioning',
    title: 'You spend <me> of your time in front of the ball (your opponents: <other>).',
    tip: 'Stay goal-side of the ball: challenge from behind it, and if you are caught ahead of the play, get back first before challenging again.',
  },
  {
    id: 'most-forward',
    stat: 'positioning.pctMostForward',
    problem: 'high',
    against: 'teammates',
    minRelDiff: 0.1,
    weight: 0.9,
    category: 'positioning',
    mode: 'teams',
    title: "You are your team's most forward player <me> of the time (teammates: <other>).",
    tip: 'Let rotations carry you forward rather than staying up field; after your touch, rotate out and back so a teammate can take the next one.',
  },
  {
    id: 'closest-to-ball',
    stat: 'positioning.pctClosestToBall',
    problem: 'high',
    against: 'teammates',
    minRelDiff: 0.12,
    weight: 0.8,
    category: 'positioning',
    mode: 'teams',
    title:
      'You are the closest player to the ball on your team <me> of the time (teammates: <other>), a sign of ball-chasing.',
    tip: 'When a teammate is already going for the ball, hold a supporting position a third of the field back instead of converging on it.',
  },
  {
    id: 'last-back',
    stat: 'positioning.pctMostBack',
    problem: 'high',
    against: 'teammates',
    minRelDiff: 0.15,
    weight: 0.6,
    category: 'positioning',
    mode: 'teams',
    title:
      'You are the last player back <me> of the time (teammates: <other>); you may be playing too passively.',
    tip: 'When your teammate challenges and you have boost, step up to the second-man position to keep pressure instead of waiting in net.',
  },
  {
    id: 'offensive-third',
    stat: 'positioning.pctOffensiveThird',
    problem: 'high',
    against: 'teammates',
    minRelDiff: 0.12,
    weight: 0.7,
    category: 'positioning',
    mode: 'teams',
    title:
      'You spend <me> of your time in the offensive third (teammates: <other>); you may be overcommitting.',
    tip: 'Only push into the attacking third when your team has possession or a teammate is covering behind you.',
  },
  {
    id: 'defensive-third',
    stat: 'positioning.pctDefensiveThird',
    problem: 'high',
    against: 'opponents',
    minRelDiff: 0.12,
    weight: 0.5,
    category: 'positioning',
    title:
      "You spend <me> of your time in your defensive third (opponents: <other>); you're being pinned back.",
    tip: 'Clear to the corners and follow up with pressure rather than retreating straight back to net after every clear.',
  },
  {
    id: 'bunching',
    stat: 'positioning.avgDistanceToTeammates',
    problem: 'low',
    against: 'opponents',
    minRelDiff: 0.08,
    weight: 0.6,
    category: 'positioning',
    mode: 'teams',
    title:
      'Your team stays closer together (<me> to your teammates) than your opponents do (<other>), which invites double commits.',
    tip: 'Keep spacing: if your teammate is on the ball, position for the next touch (a pass or a clear) rather than near them.',
  },
  {
    id: 'small-pads',
    stat: 'boost.smallPadsPerMin',
    problem: 'low',
    against: 'opponents',
    minRelDiff: 0.1,
    weight: 0.9,
    category: 'boost',
    title: 'You collect <me> small pads a minute (opponents: <other>).',
    tip: 'Route rotations through small pads (12 boost each, back in 4 seconds) instead of detouring to the corner big pads.',
  },
  {
    id: 'starving',
    stat: 'boost.pctZeroBoost',
    problem: 'high',
    against: 'opponents',
    minRelDiff: 0.15,
    weight: 0.8,
    category: 'boost',
    title: "You spend <me> of your time at 0 boost (opponents: <other>); you're starving for boost.",
    tip: 'Feather boost instead of holding it, pick up small pads on every rotation, and stop boosting once you are supersonic.',
  },
  {
    id: 'hoarding',
    stat: 'boost.pctFullBoost',
    problem: 'high',
    against: 'teammates',
    minRelDiff: 0.2,
    weight: 0.5,
    category: 'boost',
    mode: 'teams',
    title: 'You sit on a full tank <me> of the time (teammates: <other>).',
    tip: 'Boost is only useful when spent: use it to get to the ball first or to rotate faster, and leave pads for teammates when you are full.',
  },
  {
    id: 'overfill',
    stat: 'boost.overfillPerMin',
    problem: 'high',
    against: 'teammates',
    minRelDiff: 0.2,
    weight: 0.5,
    category: 'boost',
    mode: 'teams',
    title:
      'You waste <me> boost a minute by overfilling (teammates: <other>), taking big pads when already well stocked.',
    tip: 'Skip big pads when you are above ~70 boost; leave them for a teammate or deny them from opponents only when useful.',
  },
  {
    id: 'supersonic-waste',
    stat: 'boost.supersonicUsePerMin',
    problem: 'high',
    against: 'opponents',
    minRelDiff: 0.2,
    weight: 0.6,
    category: 'boost',
    title: 'You burn <me> boost a minute while already supersonic (opponents: <other>).',
    tip: "Let go of boost once you're supersonic; you can't go faster, and that boost is better saved for the next challenge.",
  },
  {
    id: 'stolen',
    stat: 'boost.stolenPerMin',
    problem: 'low',
    against: 'opponents',
    minRelDiff: 0.15,
    weight: 0.4,
    category: 'boost',
    title: "You take <me> boost a minute from the opponents' half (opponents take <other> from yours).",
    tip: 'When you are the forward player and the play is safe, grab their corner boost to keep pressure and starve them.',
  },
  {
    id: 'slow',
    stat: 'movement.pctSlowSpeed',
    problem: 'high',
    against: 'opponents',
    minRelDiff: 0.08,
    weight: 0.7,
    category: 'movement',
    title: 'You spend <me> of your time at slow speed (opponents: <other>).',
    tip: 'Keep your speed up: flip or wavedash out of landings, chain small pads, and avoid stopping to turn around.',
  },
  {
    id: 'demoed',
    stat: 'core.demosTaken',
    problem: 'high',
    against: 'opponents',
    minRelDiff: 0.25,
    weight: 0.4,
    category: 'core',
    title: 'You are demolished <me> times per game (opponents: <other>).',
    tip: 'Check for incoming demos when rotating back or sitting near the ball; keep moving and jump to dodge a car coming at you supersonic.',
  },
  {
    id: 'high-air',
    stat: 'movement.pctHighAir',
    problem: 'low',
    against: 'opponents',
    minRelDiff: 0.25,
    weight: 0.3,
    category: 'movement',
    title:
      'You spend <me> of your time in high air (opponents: <other>); you may be conceding the aerial game.',
    tip: 'Practice fast aerials in free play or training packs so you can contest high balls instead of waiting for them to drop.',
  },
];

export const COMPARISON_RULES: readonly ComparisonRule[] = [...PLAY_RULES, ...COACH_RULES];
