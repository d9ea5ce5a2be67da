// Which columns of a statistics table stand together, and which it shows at first.
import type { FieldKey } from '../../../analysis/stats/stat-fields';
import type { StatTabId } from '../../answers/stat-tab';

type ColumnKey = FieldKey | 'team.timePossession';

export interface TableLayout {
  groups: Record<string, readonly ColumnKey[]>;
  /** Shown at first. Without them all columns are. */
  essentials?: readonly ColumnKey[];
}

/** By a table's tab and its name there. Other tables are one group. */
// biome-ignore format: many keys to a line read like a table's head
const LAYOUTS: { readonly [table in `${StatTabId}/${string}`]?: TableLayout } = {
  'overview/Team Stats Overview': {
    groups: {
      Scoring: ['core.goals', 'core.shots', 'core.assists', 'core.saves', 'core.shootingPct'],
      Play: ['team.timePossession', 'core.demos'],
      Boost: [
        'boost.bpm', 'boost.amountCollected', 'boost.amountStolen', 'boost.countCollectedBig',
        'boost.countCollectedSmall',
      ],
    },
  },
  'core/Players': {
    groups: {
      Scoreboard: [
        'core.score', 'core.goals', 'core.assists', 'core.saves', 'core.shots', 'core.shootingPct', 'core.mvp',
      ],
      Demos: ['core.demos', 'core.demosTaken'],
      Defence: ['core.shotsAgainst', 'core.goalsAgainst', 'core.goalsAgainstWhileLastDefender'],
      'Touches (estimated)': ['core.touches', 'core.fifties', 'core.fiftiesWon'],
    },
    essentials: [
      'core.score', 'core.goals', 'core.assists', 'core.saves', 'core.shots', 'core.shootingPct', 'core.demos',
      'core.goalsAgainstWhileLastDefender', 'core.touches',
    ],
  },
  'boost-players/Players': {
    groups: {
      'Rate and level': ['boost.bpm', 'boost.bcpm', 'boost.avgBoost'],
      Collected: [
        'boost.amountCollected', 'boost.amountCollectedBig', 'boost.amountCollectedSmall',
        'boost.countCollectedBig', 'boost.countCollectedSmall',
      ],
      Stolen: [
        'boost.amountStolen', 'boost.amountStolenBig', 'boost.amountStolenSmall', 'boost.countStolenBig',
        'boost.countStolenSmall',
      ],
      Waste: [
        'boost.amountOverfill', 'boost.amountOverfillStolen', 'boost.countOverfill',
        'boost.amountUsedWhileSupersonic',
      ],
      'Time by boost level': [
        'boost.timeZeroBoost', 'boost.pctZeroBoost', 'boost.timeFullBoost', 'boost.pctFullBoost',
        'boost.timeBoost0To25', 'boost.pctBoost0To25', 'boost.timeBoost25To50', 'boost.pctBoost25To50',
        'boost.timeBoost50To75', 'boost.pctBoost50To75', 'boost.timeBoost75To100', 'boost.pctBoost75To100',
      ],
    },
    essentials: [
      'boost.bpm', 'boost.bcpm', 'boost.avgBoost', 'boost.amountCollected', 'boost.amountStolen',
      'boost.amountOverfill', 'boost.pctZeroBoost', 'boost.pctFullBoost',
    ],
  },
  'boost-teams/Teams': {
    groups: {
      'Rate and level': ['boost.bpm', 'boost.avgBoost', 'boost.timeZeroBoost', 'boost.timeFullBoost'],
      Collected: ['boost.amountCollected', 'boost.countCollectedBig', 'boost.countCollectedSmall'],
      Stolen: ['boost.amountStolen', 'boost.countStolenBig', 'boost.countStolenSmall'],
      Waste: ['boost.amountOverfill', 'boost.amountOverfillStolen'],
    },
  },
  'positioning/Players': {
    groups: {
      Distance: [
        'positioning.avgDistanceToBall', 'positioning.avgDistanceToBallPossession',
        'positioning.avgDistanceToBallNoPossession', 'positioning.avgDistanceToTeammates',
      ],
      'Field thirds': [
        'positioning.timeDefensiveThird', 'positioning.pctDefensiveThird', 'positioning.timeNeutralThird',
        'positioning.pctNeutralThird', 'positioning.timeOffensiveThird', 'positioning.pctOffensiveThird',
      ],
      'Field halves': [
        'positioning.timeDefensiveHalf', 'positioning.pctDefensiveHalf', 'positioning.timeOffensiveHalf',
        'positioning.pctOffensiveHalf',
      ],
      'Relative to the ball': [
        'positioning.timeBehindBall', 'positioning.pctBehindBall', 'positioning.timeInFrontOfBall',
        'positioning.pctInFrontOfBall', 'positioning.pctBehindBallLevelScore',
      ],
      'Role in the team': [
        'positioning.timeMostBack', 'positioning.pctMostBack', 'positioning.timeMostForward',
        'positioning.pctMostForward', 'positioning.timeClosestToBall', 'positioning.pctClosestToBall',
        'positioning.timeFarthestFromBall', 'positioning.pctFarthestFromBall',
      ],
    },
    essentials: [
      'positioning.avgDistanceToBall', 'positioning.avgDistanceToTeammates', 'positioning.pctDefensiveThird',
      'positioning.pctOffensiveThird', 'positioning.pctBehindBall', 'positioning.pctBehindBallLevelScore',
      'positioning.pctMostBack', 'positioning.pctClosestToBall',
    ],
  },
  'movement-players/Players': {
    groups: {
      Speed: [
        'movement.avgSpeed', 'movement.avgSpeedPct', 'movement.totalDistance', 'movement.timeSlowSpeed',
        'movement.pctSlowSpeed', 'movement.timeBoostSpeed', 'movement.pctBoostSpeed', 'movement.timeSupersonic',
        'movement.pctSupersonic',
      ],
      Height: [
        'movement.timeGround', 'movement.pctGround', 'movement.timeLowAir', 'movement.pctLowAir',
        'movement.timeHighAir', 'movement.pctHighAir',
      ],
      'Powerslides and dodges': [
        'movement.timePowerslide', 'movement.avgPowerslideDuration', 'movement.countPowerslide',
        'movement.countDodges',
      ],
    },
    essentials: [
      'movement.avgSpeed', 'movement.totalDistance', 'movement.pctSlowSpeed', 'movement.pctSupersonic',
      'movement.pctGround', 'movement.pctHighAir', 'movement.countPowerslide', 'movement.countDodges',
    ],
  },
  'movement-teams/Teams': {
    groups: {
      Speed: [
        'movement.totalDistance', 'movement.timeSlowSpeed', 'movement.timeBoostSpeed', 'movement.timeSupersonic',
      ],
      Height: ['movement.timeGround', 'movement.timeLowAir', 'movement.timeHighAir'],
      Powerslides: ['movement.timePowerslide', 'movement.avgPowerslideDuration', 'movement.countPowerslide'],
    },
  },
};

export function tableLayout(tab: StatTabId, group: string): TableLayout | undefined {
  return LAYOUTS[`${tab}/${group}`];
}

/** A table's heading. Its name within the tab doesn't tell it from the other tables of the page. */
export function tableTitle(tab: StatTabId, group: string): string {
  if (tab === 'demos') return group === 'Teams' ? 'Demos, by team' : 'Demos, by player';
  return group;
}
