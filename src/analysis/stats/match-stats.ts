// The statistics of one match: every player's, both teams' and where everybody was.
import { HEATMAP_COLS, HEATMAP_ROWS } from '../../shared/field';
import { roundTo } from '../../shared/round';
import { finalScore } from '../timeline/score';
import type { MatchTimeline, Team } from '../timeline/timeline';
import { type BoostStats, boostStats, padCounts } from './boost-stats';
import { computeCoachStats, type PlayerCoachStats, type TeamCoachStats } from './coach-stats';
import { type CoreStats, coreStats } from './core-stats';
import { type CountedPlay, countedPlay, type StatsOptions } from './counted-play';
import { type MovementStats, movementStats } from './movement-stats';
import { positionRanks } from './position-ranks';
import { type PositioningStats, positioningStats } from './positioning-stats';
import { withoutStandIns } from './stand-ins';
import { combine, roundAll, roundStat, share } from './stat-math';
import { ballGrid, playerGrid, sumGrids } from './time-grids';

/** The groups that depend on which frames count. */
export interface TimedStats {
  /** Seconds on the field. */
  timePlayed: number;
  boost: BoostStats;
  movement: MovementStats;
  positioning: PositioningStats;
}

export interface PlayerMatchStats extends TimedStats {
  /** As the timeline's player. */
  key: string;
  name: string;
  team: Team;
  isBot: boolean;
  /** The player who recorded the replay. */
  isMe: boolean;
  core: CoreStats;
  coach?: PlayerCoachStats;
  /** The same measured over live play only. */
  live?: TimedStats;
}

export interface TeamMatchStats {
  team: Team;
  goals: number;
  playerCount: number;
  /** The players' groups combined; all but its goals are absent for a team without players. */
  core: Partial<CoreStats>;
  boost: Partial<BoostStats>;
  movement: Partial<MovementStats>;
  positioning: Partial<PositioningStats>;
  pctBallInDefensiveHalf: number;
  pctBallInOffensiveHalf: number;
  /** Seconds in which the team had touched the ball last. */
  timePossession: number;
  pctPossession: number;
  coach?: TeamCoachStats;
}

/** Seconds spent in each cell of the field's grid, row by row from the own goal. */
export interface Heatmap {
  cols: number;
  rows: number;
  cells: number[];
}

/** Players and teams see their own goal in the first row, the ball's map has blue's there. */
export interface MatchHeatmaps {
  players: Heatmap[];
  teams: Heatmap[];
  ball: Heatmap;
}

export interface MatchStats {
  /** In the timeline's order. */
  players: PlayerMatchStats[];
  /** Blue, then orange. */
  teams: TeamMatchStats[];
  heatmaps: MatchHeatmaps;
  /** Per player, the pickups from each boost pad, seen by the player's team. */
  padCounts: number[][];
}

export function computeMatchStats(timeline: MatchTimeline, options: StatsOptions = {}): MatchStats {
  const play = countedPlay(timeline, options);
  const coach = computeCoachStats(timeline);
  const core = coreStats(timeline);
  const timed = timedStats(timeline, play);

  const players = timeline.players.map(
    ({ key, name, team, isBot }, player): PlayerMatchStats => ({
      key,
      name,
      team,
      isBot,
      isMe: false,
      ...timed[player],
      core: roundAll(core[player]),
      coach: roundAll(coach.players[player]),
    }),
  );
  const grids = timeline.players.map((_, player) => playerGrid(timeline, play, player));
  const teamGrid = (team: Team) => sumGrids(grids.filter((_, player) => players[player].team === team));
  const ball = ballTimes(timeline, play);
  return {
    players,
    teams: ([0, 1] as const).map(team => ({
      ...combineTeam(timeline, team, players, ball),
      coach: roundAll(coach.teams[team]),
    })),
    heatmaps: {
      players: grids.map(heatmap),
      teams: [heatmap(teamGrid(0)), heatmap(teamGrid(1))],
      ball: heatmap(ballGrid(timeline, play)),
    },
    padCounts: players.map((_, player) => padCounts(timeline, play, player)),
  };
}

/** Of every player, in the timeline's order. */
export function timedStats(timeline: MatchTimeline, play: CountedPlay): TimedStats[] {
  const ranks = positionRanks(timeline, play);
  return timeline.players.map((_, player) => ({
    timePlayed: roundTo(play.secondsOf[player], 3),
    boost: roundAll(boostStats(timeline, play, player)),
    movement: roundAll(movementStats(timeline, play, player)),
    positioning: roundAll(positioningStats(timeline, play, ranks, player)),
  }));
}

/** Seconds of the counted play. */
interface BallTimes {
  total: number;
  /** Per team, in its own half. */
  inHalfOf: [blue: number, orange: number];
  /** Per team, after its touch. */
  possession: [blue: number, orange: number];
}

function ballTimes({ dt, ballHitTeam }: MatchTimeline, play: CountedPlay): BallTimes {
  const inHalfOf: [number, number] = [0, 0];
  const possession: [number, number] = [0, 0];
  for (const frame of play.frames) {
    const y = play.ball.y[frame];
    if (y !== 0) inHalfOf[y < 0 ? 0 : 1] += dt[frame];
    if (ballHitTeam[frame] >= 0) possession[ballHitTeam[frame]] += dt[frame];
  }
  return { total: play.seconds, inHalfOf, possession };
}

function combineTeam(
  timeline: MatchTimeline,
  team: Team,
  players: readonly PlayerMatchStats[],
  ball: BallTimes,
): TeamMatchStats {
  const members = players.filter(player => player.team === team);
  const regulars = withoutStandIns(players).filter(player => player.team === team);
  const typical = regulars.length > 0 ? regulars : members;
  const combined = <Group extends 'core' | 'boost' | 'movement' | 'positioning'>(group: Group) =>
    combine<PlayerMatchStats[Group]>(
      members.map(member => member[group]),
      typical.map(member => member[group]),
    );
  const goals = finalScore(timeline)[team];
  const core = combined('core');
  if (members.length > 0) core.shootingPct = roundStat(share(core.goals ?? 0, core.shots ?? 0));
  return {
    team,
    goals,
    playerCount: members.length,
    // An own goal is no player's, but the team's.
    core: { ...core, goals },
    boost: combined('boost'),
    movement: combined('movement'),
    positioning: combined('positioning'),
    pctBallInDefensiveHalf: roundStat(share(ball.inHalfOf[team], ball.total)),
    pctBallInOffensiveHalf: roundStat(share(ball.inHalfOf[1 - team], ball.total)),
    timePossession: roundStat(ball.possession[team]),
    pctPossession: roundStat(share(ball.possession[team], ball.total)),
  };
}

function heatmap(grid: Float64Array): Heatmap {
  return { cols: HEATMAP_COLS, rows: HEATMAP_ROWS, cells: Array.from(grid, seconds => roundTo(seconds, 2)) };
}
