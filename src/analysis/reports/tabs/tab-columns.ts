// Which numbers the tables of the statistics tabs show of each player and of each team.
import type { PlayerMatchStats, TeamMatchStats } from '../../stats/match-stats';
import { FIELD_BY_KEY, type FieldDef, type FieldKey, fieldOf } from '../../stats/stat-fields';

/** The statistics tabs that have data of their own. */
export type StatTab =
  | 'overview'
  | 'core'
  | 'boost-teams'
  | 'boost-players'
  | 'boost-pickup-maps'
  | 'positioning'
  | 'heatmaps'
  | 'movement-teams'
  | 'movement-players'
  | 'ball'
  | 'demos'
  | 'camera-settings';

type TeamFieldKey =
  | `team.${'timePossession' | 'pctPossession' | 'pctBallInDefensiveHalf' | 'pctBallInOffensiveHalf'}`
  | 'team.pctBallInOpponentCorners';

/** A field of a player or a team, or a setting. */
export interface TabColumn extends Omit<FieldDef, 'key'> {
  key: string;
}

export type StatRecord = PlayerMatchStats | TeamMatchStats;

interface TableColumns {
  of: 'players' | 'teams';
  id: string;
  title: string;
  keys: readonly (FieldKey | TeamFieldKey)[];
}

// biome-ignore format: many keys to a line read like a table's head
const POSITIONS = [
  'DefensiveThird', 'NeutralThird', 'OffensiveThird', 'DefensiveHalf', 'OffensiveHalf', 'BehindBall',
  'InFrontOfBall', 'MostBack', 'MostForward', 'ClosestToBall', 'FarthestFromBall',
] as const;

// biome-ignore format: many keys to a line read like a table's head
export const TAB_TABLES: { readonly [Tab in StatTab]?: readonly TableColumns[] } = {
  overview: [
    playerTable('Scoreboard', [
      'core.score', 'core.goals', 'core.assists', 'core.saves', 'core.shots', 'core.demos', 'core.mvp',
    ], 'scoreboard'),
    teamTable('Team Stats Overview', [
      'core.goals', 'core.shots', 'core.assists', 'core.saves', 'core.shootingPct', 'team.timePossession',
      'core.demos', 'boost.bpm', 'boost.amountCollected', 'boost.amountStolen', 'boost.countCollectedBig',
      'boost.countCollectedSmall',
    ]),
  ],
  core: [
    playerTable('Players', [
      'core.score', 'core.goals', 'core.assists', 'core.saves', 'core.shots', 'core.shootingPct', 'core.demos',
      'core.demosTaken', 'core.mvp', 'core.shotsAgainst', 'core.goalsAgainst',
      'core.goalsAgainstWhileLastDefender', 'core.touches', 'core.fifties', 'core.fiftiesWon',
    ]),
    teamTable('Teams', [
      'core.score', 'core.goals', 'core.assists', 'core.saves', 'core.shots', 'core.shootingPct', 'core.demos',
    ]),
  ],
  'boost-teams': [
    teamTable('Teams', [
      'boost.bpm', 'boost.avgBoost', 'boost.timeZeroBoost', 'boost.timeFullBoost', 'boost.amountCollected',
      'boost.amountStolen', 'boost.countCollectedBig', 'boost.countCollectedSmall', 'boost.countStolenBig',
      'boost.countStolenSmall', 'boost.amountOverfill', 'boost.amountOverfillStolen',
    ]),
  ],
  'boost-players': [
    playerTable('Players', [
      'boost.bpm', 'boost.bcpm', 'boost.avgBoost', 'boost.amountCollected', 'boost.amountStolen',
      'boost.amountCollectedBig', 'boost.amountStolenBig', 'boost.amountCollectedSmall',
      'boost.amountStolenSmall', 'boost.countCollectedBig', 'boost.countStolenBig',
      'boost.countCollectedSmall', 'boost.countStolenSmall', 'boost.amountOverfill',
      'boost.amountOverfillStolen', 'boost.countOverfill', 'boost.amountUsedWhileSupersonic',
      'boost.timeZeroBoost', 'boost.pctZeroBoost', 'boost.timeFullBoost', 'boost.pctFullBoost',
      'boost.timeBoost0To25', 'boost.pctBoost0To25', 'boost.timeBoost25To50', 'boost.pctBoost25To50',
      'boost.timeBoost50To75', 'boost.pctBoost50To75', 'boost.timeBoost75To100', 'boost.pctBoost75To100',
    ]),
  ],
  positioning: [
    playerTable('Players', [
      'positioning.avgDistanceToBall', 'positioning.avgDistanceToBallPossession',
      'positioning.avgDistanceToBallNoPossession', 'positioning.avgDistanceToTeammates',
      ...POSITIONS.flatMap(position => [`positioning.time${position}`, `positioning.pct${position}`] as const),
      'positioning.pctBehindBallLevelScore',
    ]),
  ],
  'movement-teams': [
    teamTable('Teams', [
      'movement.totalDistance', 'movement.timeSlowSpeed', 'movement.timeBoostSpeed', 'movement.timeSupersonic',
      'movement.timeGround', 'movement.timeLowAir', 'movement.timeHighAir', 'movement.timePowerslide',
      'movement.avgPowerslideDuration', 'movement.countPowerslide',
    ]),
  ],
  'movement-players': [
    playerTable('Players', [
      'movement.avgSpeed', 'movement.avgSpeedPct', 'movement.totalDistance', 'movement.timeSlowSpeed',
      'movement.pctSlowSpeed', 'movement.timeBoostSpeed', 'movement.pctBoostSpeed', 'movement.timeSupersonic',
      'movement.pctSupersonic', 'movement.timeGround', 'movement.pctGround', 'movement.timeLowAir',
      'movement.pctLowAir', 'movement.timeHighAir', 'movement.pctHighAir', 'movement.timePowerslide',
      'movement.avgPowerslideDuration', 'movement.countPowerslide', 'movement.countDodges',
    ]),
  ],
  ball: [
    teamTable('Ball', [
      'team.timePossession', 'team.pctPossession', 'team.pctBallInDefensiveHalf',
      'team.pctBallInOffensiveHalf', 'team.pctBallInOpponentCorners',
    ]),
  ],
  demos: [
    playerTable('Players', [
      'core.demos', 'core.demosTaken', 'coach.demosInflictedAsLastMan', 'coach.demosTakenLowBoostOppHalf',
    ]),
    teamTable('Teams', ['core.demos', 'core.demosTaken']),
  ],
};

function playerTable(title: string, keys: readonly FieldKey[], id = 'players'): TableColumns {
  return { of: 'players', id, title, keys };
}

function teamTable(title: string, keys: readonly (FieldKey | TeamFieldKey)[]): TableColumns {
  return { of: 'teams', id: 'teams', title, keys };
}

const SHARE = { unit: 'pct', quantity: 'fraction', unitLabel: '%' } as const;

/** What only teams have. */
const TEAM_FIELDS: Record<TeamFieldKey, Omit<TabColumn, 'key'>> = {
  'team.timePossession': { label: 'Possession', unit: 'seconds', quantity: 'time', unitLabel: 's' },
  'team.pctPossession': { label: 'Possession', ...SHARE },
  'team.pctBallInDefensiveHalf': { label: 'Ball in own half', ...SHARE },
  'team.pctBallInOffensiveHalf': { label: 'Ball in their half', ...SHARE },
  'team.pctBallInOpponentCorners': { label: 'Ball in their corners', ...SHARE },
};

export const TEAM_FIELD_COLUMNS: readonly TabColumn[] = Object.entries(TEAM_FIELDS).map(([key, field]) => ({
  key,
  ...field,
}));

export function columnOf(key: FieldKey | TeamFieldKey): TabColumn {
  return FIELD_BY_KEY.get(key) ?? { key, ...TEAM_FIELDS[key as TeamFieldKey] };
}

/** Reads one column of a player or a team. */
export function columnReader(key: string): (record: StatRecord) => number | undefined {
  const [group, name] = key.split('.');
  if (group !== 'team') return fieldOf(key);
  return record => {
    const team = record as TeamMatchStats;
    return team[name as 'pctPossession'] ?? team.coach?.[name as 'pctBallInOpponentCorners'];
  };
}
