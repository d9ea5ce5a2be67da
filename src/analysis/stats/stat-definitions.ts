// Every statistic that the app shows: its name, its unit, which way is better, and how a value is written.
import type { BoostStats } from './boost-stats';
import type { PlayerCoachStats } from './coach-stats';
import type { CoreStats } from './core-stats';
import type { PlayerMatchStats } from './match-stats';
import type { MovementStats } from './movement-stats';
import type { PositioningStats } from './positioning-stats';

interface StatGroups {
  core: CoreStats;
  boost: BoostStats;
  movement: MovementStats;
  positioning: PositioningStats;
  coach: PlayerCoachStats;
}

export type StatGroup = keyof StatGroups;

/** Names one number of a player's record, such as "boost.bpm". */
export type FieldKey = { [G in StatGroup]: `${G}.${keyof StatGroups[G] & string}` }[StatGroup];

/** How `formatStat` writes a value. A "pct" value is a fraction. */
export type StatUnit = 'count' | 'pct' | 'per-min' | 'boost' | 'uu' | 'uu/s' | 'seconds' | 'ratio';

/** What kind of number a value is. */
export type Quantity =
  | 'count'
  | 'points'
  | 'amount'
  | 'boost-level'
  | 'fraction'
  | 'time'
  | 'distance'
  | 'speed'
  | 'ratio'
  | 'setting';

/** A headline statistic: the ones that are compared, followed over time and coached on. */
export interface StatDef {
  /** "<group>.<name>"; not every one is also a field. */
  key: string;
  label: string;
  group: StatGroup;
  unit: StatUnit;
  /** Null where the statistic only describes a style. */
  higherIsBetter: boolean | null;
  /** The player's value in one match, undefined when there was nothing to measure. */
  get: (player: PlayerMatchStats) => number | undefined;
  quantity: Quantity;
  unitLabel: string;
  timed?: true;
  of?: StatKey;
}

/** One number of a player's record, as the statistics tables and the CSV files head it. */
export interface FieldDef {
  key: FieldKey;
  label: string;
  unit: StatUnit;
  quantity: Quantity;
  unitLabel: string;
  /** Detected in the recording rather than counted by the game. */
  estimated?: true;
  /** What a share is one of: over several games or players it is the share of them all. */
  of?: StatKey;
  /** Comes out differently in match time, with its countdowns and celebrations, and in live play. */
  timed?: true;
}

const TIMED_GROUPS: ReadonlySet<string> = new Set<StatGroup>(['boost', 'movement', 'positioning']);
const ALWAYS_LIVE: ReadonlySet<string> = new Set<FieldKey | 'positioning.behindBallSecondHalfDrop'>([
  ...(['boost.avgBoost', 'boost.amountUsed', 'boost.amountUsedWhileSupersonic'] as const),
  ...(['positioning.avgDistanceToBallPossession', 'positioning.avgDistanceToBallNoPossession'] as const),
  ...(['positioning.pctBehindBallFirstHalf', 'positioning.pctBehindBallSecondHalf'] as const),
  'positioning.behindBallSecondHalfDrop',
]);

/** How a number is measured, and how it is averaged. */
function measure(key: string): Pick<FieldDef, 'of' | 'timed'> {
  if (key === 'core.shootingPct') return { of: 'core.shots' };
  return TIMED_GROUPS.has(key.split('.')[0]) && !ALWAYS_LIVE.has(key) ? { timed: true } : {};
}

/** The label of a number that was measured in live play, such as "Time behind the ball during live play". */
export function liveLabel({ label, timed }: Pick<StatDef, 'label' | 'timed'>): string {
  if (!timed) return label;
  const perMinute = label.replace('per minute', 'per minute of live play');
  return perMinute === label ? `${label} during live play` : perMinute;
}

const STAT_QUANTITIES: Record<StatUnit, [Quantity, unitLabel: string]> = {
  count: ['count', 'per game'],
  pct: ['fraction', '%'],
  'per-min': ['amount', 'boost/min'],
  boost: ['boost-level', 'boost (0-100)'],
  uu: ['distance', 'uu'],
  'uu/s': ['speed', 'uu/s'],
  seconds: ['time', 's'],
  ratio: ['ratio', ''],
};

/** Every headline statistic in the order of the summaries: its label, unit and which way is better. */
const STATS = {
  'core.score': ['Score', 'count', 'higher'],
  'core.goals': ['Goals', 'count', 'higher'],
  'core.assists': ['Assists', 'count', 'higher'],
  'core.saves': ['Saves', 'count', 'higher'],
  'core.shots': ['Shots', 'count', 'higher'],
  'core.shootingPct': ['Shooting %', 'pct', 'higher'],
  'core.demos': ['Demos inflicted', 'count', 'higher'],
  'core.demosTaken': ['Times demoed', 'count', 'lower'],
  'boost.bpm': ['Boost used per minute (BPM)', 'per-min', 'higher'],
  'boost.bcpm': ['Boost collected per minute (BCPM)', 'per-min', 'higher'],
  'boost.avgBoost': ['Average boost', 'boost', 'neither'],
  'boost.smallPadsPerMin': ['Small pads per minute', 'per-min', 'higher'],
  'boost.bigPadsPerMin': ['Big pads per minute', 'per-min', 'neither'],
  'boost.stolenPerMin': ['Boost stolen per minute', 'per-min', 'higher'],
  'boost.overfillPerMin': ['Boost overfill per minute', 'per-min', 'lower'],
  'boost.supersonicUsePerMin': ['Boost used while supersonic per minute', 'per-min', 'lower'],
  'boost.pctZeroBoost': ['Time at 0 boost', 'pct', 'lower'],
  'boost.pctFullBoost': ['Time at 100 boost', 'pct', 'lower'],
  'movement.avgSpeed': ['Average speed', 'uu/s', 'higher'],
  'movement.pctSupersonic': ['Time supersonic', 'pct', 'higher'],
  'movement.pctBoostSpeed': ['Time at boost speed', 'pct', 'neither'],
  'movement.pctSlowSpeed': ['Time at slow speed', 'pct', 'lower'],
  'movement.pctGround': ['Time on ground', 'pct', 'neither'],
  'movement.pctLowAir': ['Time in low air', 'pct', 'neither'],
  'movement.pctHighAir': ['Time in high air', 'pct', 'neither'],
  'movement.powerslidesPerMin': ['Powerslides per minute', 'per-min', 'higher'],
  'positioning.avgDistanceToBall': ['Average distance to ball', 'uu', 'neither'],
  'positioning.avgDistanceToBallPossession': ['Distance to ball, your team in possession', 'uu', 'neither'],
  'positioning.avgDistanceToBallNoPossession': ['Distance to ball, opponents in possession', 'uu', 'neither'],
  'positioning.avgDistanceToTeammates': ['Average distance to teammates', 'uu', 'neither'],
  'positioning.pctDefensiveThird': ['Time in defensive third', 'pct', 'neither'],
  'positioning.pctNeutralThird': ['Time in neutral third', 'pct', 'neither'],
  'positioning.pctOffensiveThird': ['Time in offensive third', 'pct', 'neither'],
  'positioning.pctDefensiveHalf': ['Time in defensive half', 'pct', 'neither'],
  'positioning.pctBehindBall': ['Time behind the ball', 'pct', 'higher'],
  'positioning.pctBehindBallLevelScore': ['Time behind the ball while the score is level', 'pct', 'higher'],
  'positioning.pctInFrontOfBall': ['Time in front of the ball', 'pct', 'lower'],
  'positioning.pctMostBack': ['Time as last player back', 'pct', 'neither'],
  'positioning.pctMostForward': ['Time as most forward player', 'pct', 'neither'],
  'positioning.pctClosestToBall': ['Time closest to the ball', 'pct', 'neither'],
  'positioning.pctFarthestFromBall': ['Time farthest from the ball', 'pct', 'neither'],
  'coach.pctBoostUsedLowAsSupport': ['Boost spent as support on under 20 boost', 'pct', 'lower'],
  'coach.pctCheatUnder30': ['2nd man up the field on under 30 boost', 'pct', 'lower'],
  'coach.pctLastManLeftNet': ['Last man leaving net when he should stay', 'pct', 'lower'],
  'coach.pctBigsAsLastMan': ['Big pads taken as last man', 'pct', 'lower'],
  'coach.pctBigsOnRotation': ['Big pads taken while rotating back', 'pct', 'lower'],
  'coach.pctTooDeep': ['Time too deep in net', 'pct', 'lower'],
  'coach.pctBallsideRotation': ['Ball-side rotations', 'pct', 'lower'],
  'coach.concededWhileAheadRate': ['Conceded goals while ahead of the ball', 'pct', 'lower'],
  'coach.hardCheatRate': ['Kickoff hard cheats', 'pct', 'lower'],
  'coach.kickoffWinRate': ['Kickoffs won as taker', 'pct', 'higher'],
  'coach.demosTakenLowBoostOppHalf': ["Demoed in the opponents' half while low on boost", 'count', 'lower'],
  'coach.demosInflictedAsLastMan': ['Demos made as last man', 'count', 'lower'],
  'coach.pctBallcam': ['Ball cam on', 'pct', 'neither'],
  'coach.pctBallcamDefThird': ['Ball cam on in the defensive third', 'pct', 'higher'],
  'coach.shotsWithBallcamRate': ['Shots taken with ball cam', 'pct', 'higher'],
  'coach.upfieldDodgeRateAsSupport': ['Upfield dodges as support', 'pct', 'lower'],
  'coach.pctShadowDefence': ['Shadow defence (1v1)', 'pct', 'higher'],
  'coach.pctOpponentStarved': ['Opponent starved of boost (1v1)', 'pct', 'higher'],
  'positioning.behindBallSecondHalfDrop': [
    'Drop in time behind the ball from first to second half',
    'pct',
    'lower',
  ],
} satisfies Record<string, [label: string, StatUnit, 'higher' | 'lower' | 'neither']>;

export type StatKey = keyof typeof STATS;

/** Statistics that count something else than their unit suggests. */
const OTHER_QUANTITIES: Partial<Record<StatKey, [Quantity, unitLabel: string]>> = {
  'core.score': ['points', 'points'],
  'boost.smallPadsPerMin': ['count', 'pads/min'],
  'boost.bigPadsPerMin': ['count', 'pads/min'],
  'movement.powerslidesPerMin': ['count', 'slides/min'],
};

/** The values that no field of the player's record holds as they are. */
const RULES: Partial<Record<StatKey, StatDef['get']>> & Record<Exclude<StatKey, FieldKey>, StatDef['get']> = {
  'core.shootingPct': ({ core }) => (core.shots > 0 ? core.shootingPct : undefined),
  'boost.smallPadsPerMin': perMinute('boost.countCollectedSmall'),
  'boost.bigPadsPerMin': perMinute('boost.countCollectedBig'),
  'boost.stolenPerMin': perMinute('boost.amountStolen'),
  'boost.overfillPerMin': perMinute('boost.amountOverfill'),
  'boost.supersonicUsePerMin': perMinute('boost.amountUsedWhileSupersonic'),
  'movement.powerslidesPerMin': perMinute('movement.countPowerslide'),
  'coach.concededWhileAheadRate': coachRatio('goalsConcededWhileAhead', 'goalsConcededTracked'),
  'coach.hardCheatRate': coachRatio('kickoffHardCheats', 'kickoffsAsNonTaker'),
  'coach.kickoffWinRate': coachRatio('kickoffsWonAsTaker', 'kickoffsTaken'),
  'coach.shotsWithBallcamRate': coachRatio('shotsWithBallcam', 'shotsBallcamKnown'),
  'coach.upfieldDodgeRateAsSupport': coachRatio('dodgesUpfieldAsSupport', 'dodgesAsSupport'),
  'positioning.behindBallSecondHalfDrop': behindBallDrop,
};

export const STAT_DEFS: readonly StatDef[] = (Object.keys(STATS) as StatKey[]).map(key => {
  const [label, unit, better] = STATS[key];
  const [quantity, unitLabel] = OTHER_QUANTITIES[key] ?? STAT_QUANTITIES[unit];
  return {
    key,
    label,
    group: key.split('.')[0] as StatGroup,
    unit,
    higherIsBetter: better === 'neither' ? null : better === 'higher',
    get: RULES[key] ?? fieldOf(key),
    quantity,
    unitLabel,
    ...measure(key),
  };
});

export const STAT_BY_KEY: ReadonlyMap<string, StatDef> = new Map(STAT_DEFS.map(row => [row.key, row]));

export function statDef(key: string): StatDef {
  const def = STAT_BY_KEY.get(key);
  if (!def) throw new Error(`unknown stat "${key}"`);
  return def;
}

/**
 * Reads a field of a player's or a team's record. It takes the key apart once: screens read some fifty fields of
 * every player in thousands of matches.
 */
export function fieldOf(key: string): (record: Partial<Record<StatGroup, object>>) => number | undefined {
  const [group, name] = key.split('.');
  return record => {
    const fields: Record<string, number | undefined> | undefined = record[group as StatGroup] as never;
    return fields?.[name];
  };
}

/** Seconds: a player who was there for less has no rates per minute. */
const MIN_TIME_FOR_RATES = 30;

function perMinute(key: FieldKey): StatDef['get'] {
  const totalOf = fieldOf(key);
  return player => {
    const total = totalOf(player);
    if (total === undefined || player.timePlayed <= MIN_TIME_FOR_RATES) return undefined;
    return total / (player.timePlayed / 60);
  };
}

function coachRatio(part: keyof PlayerCoachStats, whole: keyof PlayerCoachStats): StatDef['get'] {
  return ({ coach }) => {
    const counted = coach?.[part];
    const of = coach?.[whole];
    return counted !== undefined && of !== undefined && of > 0 ? counted / of : undefined;
  };
}

function behindBallDrop({ positioning }: PlayerMatchStats): number | undefined {
  const { pctBehindBallFirstHalf: first, pctBehindBallSecondHalf: second } = positioning;
  return first !== undefined && second !== undefined ? first - second : undefined;
}

const FIELD_UNITS: Record<Quantity, [StatUnit, unitLabel: string]> = {
  count: ['count', 'count'],
  points: ['count', 'points'],
  amount: ['boost', 'boost'],
  'boost-level': ['boost', 'boost (0-100)'],
  fraction: ['pct', '%'],
  time: ['seconds', 's'],
  distance: ['uu', 'uu'],
  speed: ['uu/s', 'uu/s'],
  ratio: ['ratio', ''],
  setting: ['ratio', ''],
};

const RATE_FIELDS: ReadonlySet<string> = new Set<FieldKey>(['boost.bpm', 'boost.bcpm']);
const ESTIMATED_FIELDS: ReadonlySet<string> = new Set<FieldKey>([
  'core.touches',
  'core.fifties',
  'core.fiftiesWon',
]);

/** Each has a field with its time and one with its share. */
const SITUATIONS = {
  DefensiveThird: 'in defensive third',
  NeutralThird: 'in neutral third',
  OffensiveThird: 'in offensive third',
  DefensiveHalf: 'in defensive half',
  OffensiveHalf: 'in offensive half',
  BehindBall: 'behind the ball',
  InFrontOfBall: 'in front of the ball',
  MostBack: 'as last player back',
  MostForward: 'as most forward player',
  ClosestToBall: 'closest to the ball',
  FarthestFromBall: 'farthest from the ball',
};

type SituationKey = `positioning.${'time' | 'pct'}${keyof typeof SITUATIONS}`;

const FIELDS: Record<Exclude<FieldKey, SituationKey>, [label: string, Quantity]> = {
  'core.score': ['Score', 'points'],
  'core.goals': ['Goals', 'count'],
  'core.assists': ['Assists', 'count'],
  'core.saves': ['Saves', 'count'],
  'core.shots': ['Shots', 'count'],
  'core.demos': ['Demos inflicted', 'count'],
  'core.demosTaken': ['Times demoed', 'count'],
  'core.shootingPct': ['Shooting %', 'fraction'],
  'core.mvp': ['MVP', 'count'],
  'core.shotsAgainst': ['Shots against', 'count'],
  'core.goalsAgainst': ['Goals against', 'count'],
  'core.goalsAgainstWhileLastDefender': ['Goals conceded as last defender', 'count'],
  'core.touches': ['Ball touches (estimated)', 'count'],
  'core.fifties': ['50/50s (estimated)', 'count'],
  'core.fiftiesWon': ['50/50s won (estimated)', 'count'],
  'boost.bpm': ['Boost used per minute (BPM)', 'amount'],
  'boost.bcpm': ['Boost collected per minute (BCPM)', 'amount'],
  'boost.avgBoost': ['Average boost', 'boost-level'],
  'boost.amountCollected': ['Boost collected (amount)', 'amount'],
  'boost.amountCollectedBig': ['Boost collected from big pads (amount)', 'amount'],
  'boost.amountCollectedSmall': ['Boost collected from small pads (amount)', 'amount'],
  'boost.countCollectedBig': ['Big pads taken', 'count'],
  'boost.countCollectedSmall': ['Small pads taken', 'count'],
  'boost.amountStolen': ['Boost stolen (amount)', 'amount'],
  'boost.countStolenBig': ['Big pads stolen', 'count'],
  'boost.countStolenSmall': ['Small pads stolen', 'count'],
  'boost.amountOverfill': ['Boost overfill (amount)', 'amount'],
  'boost.amountOverfillStolen': ['Overfill on stolen pads (amount)', 'amount'],
  'boost.amountUsed': ['Boost used (amount)', 'amount'],
  'boost.amountUsedWhileSupersonic': ['Boost used while supersonic (amount)', 'amount'],
  'boost.timeZeroBoost': ['Time at 0 boost', 'time'],
  'boost.timeFullBoost': ['Time at 100 boost', 'time'],
  'boost.timeBoost0To25': ['Time at 0-25 boost', 'time'],
  'boost.timeBoost25To50': ['Time at 25-50 boost', 'time'],
  'boost.timeBoost50To75': ['Time at 50-75 boost', 'time'],
  'boost.timeBoost75To100': ['Time at 75-100 boost', 'time'],
  'boost.pctZeroBoost': ['Time at 0 boost', 'fraction'],
  'boost.pctFullBoost': ['Time at 100 boost', 'fraction'],
  'boost.pctBoost0To25': ['Time at 0-25 boost', 'fraction'],
  'boost.pctBoost25To50': ['Time at 25-50 boost', 'fraction'],
  'boost.pctBoost50To75': ['Time at 50-75 boost', 'fraction'],
  'boost.pctBoost75To100': ['Time at 75-100 boost', 'fraction'],
  'boost.amountStolenBig': ['Boost stolen from big pads (amount)', 'amount'],
  'boost.amountStolenSmall': ['Boost stolen from small pads (amount)', 'amount'],
  'boost.countOverfill': ['Pickups that overfilled', 'count'],
  'boost.countOverfillStolen': ['Stolen pickups that overfilled', 'count'],
  'movement.avgSpeed': ['Average speed', 'speed'],
  'movement.totalDistance': ['Distance driven', 'distance'],
  'movement.timeSupersonic': ['Time supersonic', 'time'],
  'movement.timeBoostSpeed': ['Time at boost speed', 'time'],
  'movement.timeSlowSpeed': ['Time at slow speed', 'time'],
  'movement.timeGround': ['Time on ground', 'time'],
  'movement.timeLowAir': ['Time in low air', 'time'],
  'movement.timeHighAir': ['Time in high air', 'time'],
  'movement.timePowerslide': ['Powerslide time', 'time'],
  'movement.countPowerslide': ['Powerslides', 'count'],
  'movement.pctSupersonic': ['Time supersonic', 'fraction'],
  'movement.pctBoostSpeed': ['Time at boost speed', 'fraction'],
  'movement.pctSlowSpeed': ['Time at slow speed', 'fraction'],
  'movement.pctGround': ['Time on ground', 'fraction'],
  'movement.pctLowAir': ['Time in low air', 'fraction'],
  'movement.pctHighAir': ['Time in high air', 'fraction'],
  'movement.avgSpeedPct': ['Average speed (% of max)', 'fraction'],
  'movement.avgPowerslideDuration': ['Average powerslide duration', 'time'],
  'movement.countDodges': ['Dodges', 'count'],
  'positioning.avgDistanceToBall': ['Average distance to ball', 'distance'],
  'positioning.avgDistanceToBallPossession': ['Distance to ball, your team in possession', 'distance'],
  'positioning.avgDistanceToBallNoPossession': ['Distance to ball, opponents in possession', 'distance'],
  'positioning.avgDistanceToTeammates': ['Average distance to teammates', 'distance'],
  'positioning.timeLevelScore': ['Time with the score level', 'time'],
  'positioning.pctBehindBallLevelScore': ['Time behind the ball while the score is level', 'fraction'],
  'positioning.pctBehindBallFirstHalf': ['Time behind the ball, first half', 'fraction'],
  'positioning.pctBehindBallSecondHalf': ['Time behind the ball, second half', 'fraction'],
  'coach.pctBoostUsedLowAsSupport': ['Boost used as support under 20 boost (share of use)', 'fraction'],
  'coach.pctCheatUnder30': ['2nd man up the field on under 30 boost', 'fraction'],
  'coach.pctLastManLeftNet': ['Last man out of net when he should stay', 'fraction'],
  'coach.pctBigsAsLastMan': ['Big pads taken as last man (share)', 'fraction'],
  'coach.pctBigsOnRotation': ['Big pads taken while rotating back (share)', 'fraction'],
  'coach.pctTooDeep': ['Time too deep in net', 'fraction'],
  'coach.pctBallsideRotation': ['Ball-side rotation (share of rotating time)', 'fraction'],
  'coach.goalsConcededTracked': ['Goals conceded (on the field)', 'count'],
  'coach.goalsConcededWhileAhead': ['Goals conceded while ahead of the ball', 'count'],
  'coach.kickoffsTaken': ['Kickoffs taken', 'count'],
  'coach.kickoffsWonAsTaker': ['Kickoffs won as taker', 'count'],
  'coach.kickoffsAsNonTaker': ['Kickoffs as non-taker', 'count'],
  'coach.kickoffHardCheats': ['Kickoff hard cheats', 'count'],
  'coach.demosTakenLowBoostOppHalf': ["Demoed in the opponents' half while low on boost", 'count'],
  'coach.demosInflictedAsLastMan': ['Demos made as last man', 'count'],
  'coach.pctBallcam': ['Ball cam on', 'fraction'],
  'coach.pctBallcamDefThird': ['Ball cam on in the defensive third', 'fraction'],
  'coach.shotsBallcamKnown': ['Shots with known camera', 'count'],
  'coach.shotsWithBallcam': ['Shots with ball cam', 'count'],
  'coach.dodgesAsSupport': ['Dodges as support', 'count'],
  'coach.dodgesUpfieldAsSupport': ['Upfield dodges as support', 'count'],
  'coach.pctShadowDefence': ['Shadow defence (1v1)', 'fraction'],
  'coach.pctOpponentStarved': ['Opponent starved of boost (1v1)', 'fraction'],
};

/** In the order of the tables' columns. */
export const FIELD_DEFS: readonly FieldDef[] = [
  ...Object.entries(FIELDS).map(([key, [label, quantity]]) => field(key as FieldKey, label, quantity)),
  ...Object.entries(SITUATIONS).flatMap(([name, situation]) => [
    field(`positioning.time${name}` as SituationKey, `Time ${situation}`, 'time'),
    field(`positioning.pct${name}` as SituationKey, `Time ${situation}`, 'fraction'),
  ]),
];

export const FIELD_BY_KEY: ReadonlyMap<string, FieldDef> = new Map(FIELD_DEFS.map(row => [row.key, row]));

function field(key: FieldKey, label: string, quantity: Quantity): FieldDef {
  const [unit, unitLabel] = RATE_FIELDS.has(key)
    ? (['per-min', 'boost/min'] as const)
    : FIELD_UNITS[quantity];
  return {
    ...{ key, label, unit, quantity, unitLabel },
    ...(ESTIMATED_FIELDS.has(key) && { estimated: true }),
    ...measure(key),
  };
}

/** The text of a value in its unit: 0.256 in "pct" is "26%". */
export function formatStat(unit: StatUnit, value: number | null | undefined): string {
  if (typeof value !== 'number' || !Number.isFinite(value)) return 'n/a';
  switch (unit) {
    case 'pct':
      return `${(value * 100).toFixed(0)}%`;
    case 'seconds':
      return `${value.toFixed(0)}s`;
    case 'uu':
    case 'uu/s':
      return `${Math.round(value)} ${unit}`;
    case 'boost':
      return value.toFixed(0);
    case 'per-min':
      return `${value.toFixed(1)}/min`;
    case 'ratio':
      return value.toFixed(2);
    case 'count':
      return Number.isInteger(value) ? String(value) : value.toFixed(2);
  }
}

/** Such as "7.6 small pads a minute" for "7.6/min small pads a minute". */
export function withUnitOnce(sentence: string): string {
  return / (a|per) minute/.test(sentence) ? sentence.replaceAll('/min', '') : sentence;
}
