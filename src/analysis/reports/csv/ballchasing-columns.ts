// The columns of ballchasing.com's own player tables, so that spreadsheets made for those also read ours.
import { roundTo } from '../../../shared/round';
import type { MatchMeta } from '../../match/match-meta';
import type { PlayerMatchStats } from '../../stats/match-stats';
import { FIELD_BY_KEY, type FieldKey, fieldOf, type Quantity } from '../../stats/stat-fields';
import { carName } from '../../timeline/car-bodies';
import type { PlayerSettings, Team } from '../../timeline/timeline';
import type { CsvColumn } from './csv-text';

/** A player in one match. */
export interface PlayerRow {
  meta: MatchMeta;
  player: PlayerMatchStats;
  settings: PlayerSettings | undefined;
}

const HEADERS: Partial<Record<FieldKey, string>> = {
  'core.score': 'score',
  'core.goals': 'goals',
  'core.assists': 'assists',
  'core.saves': 'saves',
  'core.shots': 'shots',
  'core.shotsAgainst': 'shots conceded',
  'core.goalsAgainst': 'goals conceded',
  'core.goalsAgainstWhileLastDefender': 'goals conceded while last defender',
  'core.shootingPct': 'shooting percentage',
  'boost.bpm': 'bpm',
  'boost.avgBoost': 'avg boost amount',
  'boost.amountCollected': 'amount collected',
  'boost.amountCollectedBig': 'amount collected big pads',
  'boost.amountCollectedSmall': 'amount collected small pads',
  'boost.countCollectedBig': 'count collected big pads',
  'boost.countCollectedSmall': 'count collected small pads',
  'boost.amountStolen': 'amount stolen',
  'boost.amountStolenBig': 'amount stolen big pads',
  'boost.amountStolenSmall': 'amount stolen small pads',
  'boost.countStolenBig': 'count stolen big pads',
  'boost.countStolenSmall': 'count stolen small pads',
  'boost.timeZeroBoost': '0 boost time',
  'boost.timeFullBoost': '100 boost time',
  'boost.amountUsedWhileSupersonic': 'amount used while supersonic',
  'boost.amountOverfill': 'amount overfill total',
  'boost.amountOverfillStolen': 'amount overfill stolen',
  'movement.avgSpeed': 'avg speed',
  'movement.totalDistance': 'total distance',
  'movement.timeSlowSpeed': 'time slow speed',
  'movement.pctSlowSpeed': 'percentage slow speed',
  'movement.timeBoostSpeed': 'time boost speed',
  'movement.pctBoostSpeed': 'percentage boost speed',
  'movement.timeSupersonic': 'time supersonic speed',
  'movement.pctSupersonic': 'percentage supersonic speed',
  'movement.timeGround': 'time on ground',
  'movement.pctGround': 'percentage on ground',
  'movement.timeLowAir': 'time low in air',
  'movement.pctLowAir': 'percentage low in air',
  'movement.timeHighAir': 'time high in air',
  'movement.pctHighAir': 'percentage high in air',
  'movement.timePowerslide': 'time powerslide',
  'movement.avgPowerslideDuration': 'avg powerslide time',
  'movement.countPowerslide': 'count powerslide',
  'positioning.timeMostBack': 'time most back',
  'positioning.timeMostForward': 'time most forward',
  'positioning.avgDistanceToBall': 'avg distance to ball',
  'positioning.avgDistanceToBallPossession': 'avg distance to ball has possession',
  'positioning.avgDistanceToBallNoPossession': 'avg distance to ball no possession',
  'positioning.avgDistanceToTeammates': 'avg distance to team mates',
  'positioning.timeBehindBall': 'time behind ball',
  'positioning.pctBehindBall': 'percentage behind ball',
  'positioning.timeInFrontOfBall': 'time in front of ball',
  'positioning.pctInFrontOfBall': 'percentage in front of ball',
  'positioning.timeDefensiveHalf': 'time defensive half',
  'positioning.pctDefensiveHalf': 'percentage defensive half',
  'positioning.timeOffensiveHalf': 'time offensive half',
  'positioning.pctOffensiveHalf': 'percentage offensive half',
  'positioning.timeDefensiveThird': 'time defensive third',
  'positioning.pctDefensiveThird': 'percentage defensive third',
  'positioning.timeNeutralThird': 'time neutral third',
  'positioning.pctNeutralThird': 'percentage neutral third',
  'positioning.timeOffensiveThird': 'time offensive third',
  'positioning.pctOffensiveThird': 'percentage offensive third',
  'core.demos': 'demos inflicted',
  'core.demosTaken': 'demos taken',
};

/** The fields that these columns carry. */
export const BALLCHASING_FIELDS: ReadonlySet<string> = new Set(Object.keys(HEADERS));

const WHOLE_NUMBERS: ReadonlySet<Quantity> = new Set(['amount', 'speed', 'distance']);

export const BALLCHASING_COLUMNS: readonly CsvColumn<PlayerRow>[] = [
  ['color', ({ player }) => teamColor(player.team)],
  ['team name', () => null],
  ['player name', ({ player }) => player.name],
  ['platform', ({ player }) => accountOf(player).platform],
  ['player id', ({ player }) => accountOf(player).id],
  ['car id', ({ settings }) => settings?.carBody],
  ['car name', ({ settings }) => carOf(settings)],
  ['game duration', ({ meta }) => roundTo(meta.durationSeconds, 0)],
  ...Object.entries(HEADERS).map(([key, header]) => statColumn(key, header)),
];

function carOf(settings: PlayerSettings | undefined): string | null {
  const carBody = settings?.carBody ?? null;
  return carBody === null ? null : carName(carBody);
}

export function teamColor(team: Team): string {
  return team === 0 ? 'blue' : 'orange';
}

/** A player without an account is named by the key "name:…". */
function accountOf({ key, name }: PlayerMatchStats): { platform: string | null; id: string } {
  const colon = key.indexOf(':');
  const platform = key.slice(0, colon);
  return platform === 'name' ? { platform: null, id: name } : { platform, id: key.slice(colon + 1) };
}

function statColumn(key: string, header: string): CsvColumn<PlayerRow> {
  const { quantity } = FIELD_BY_KEY.get(key)!;
  const field = fieldOf(key);
  const scale = quantity === 'fraction' ? 100 : 1;
  const decimals = WHOLE_NUMBERS.has(quantity) ? 0 : 2;
  return [
    header,
    ({ player }) => {
      const value = field(player) ?? null;
      return value === null ? null : roundTo(value * scale, decimals);
    },
  ];
}
