// Where players and the ball were over many games. Every game weighs the same, however long it was.
import { HEATMAP_COLS, HEATMAP_ROWS } from '../../shared/field';
import { inTurns } from '../../shared/in-turns';
import type { MatchAnalysis } from '../match/match-analysis';
import type { MatchResult } from '../match/match-meta';
import type { Heatmap, PlayerMatchStats } from '../stats/match-stats';
import { type MatchRoles, rolesOf } from './match-roles';

/** Each cell holds its mean share of a game's time. */
export interface AggregatedHeatmap extends Heatmap {
  games: number;
}

/** Where the player was. The player's own goal is in the first row of them all. */
export interface HeatmapSet {
  all: AggregatedHeatmap;
  ball: AggregatedHeatmap;
  wins: AggregatedHeatmap;
  losses: AggregatedHeatmap;
  winsMinusLosses: Heatmap;
}

/** The mean of many games' grids, in which every game weighs the same. */
class GridMean {
  private readonly sum = new Float64Array(HEATMAP_COLS * HEATMAP_ROWS);
  private games = 0;

  /** Adds the mean of one game's grids, each as shares of its own time. Grids without time don't count. */
  addGame(grids: readonly (readonly number[])[]): void {
    const times = grids.map(total);
    const usable = times.filter(time => time > 0).length;
    if (usable === 0) return;
    this.games++;
    grids.forEach((cells, grid) => {
      if (times[grid] <= 0) return;
      const weight = 1 / (times[grid] * usable);
      for (let cell = 0; cell < cells.length; cell++) this.sum[cell] += cells[cell] * weight;
    });
  }

  add(other: GridMean): void {
    this.games += other.games;
    for (let cell = 0; cell < this.sum.length; cell++) this.sum[cell] += other.sum[cell];
  }

  result(): AggregatedHeatmap {
    const cells = Array.from(this.sum, share => (this.games > 0 ? share / this.games : 0));
    return { cols: HEATMAP_COLS, rows: HEATMAP_ROWS, cells, games: this.games };
  }

  /** The same field seen from the other goal. */
  turned(): GridMean {
    const turned = new GridMean();
    turned.add(this);
    turned.sum.reverse();
    return turned;
  }
}

export async function aggregateHeatmap(games: readonly MatchAnalysis[]): Promise<HeatmapSet> {
  const { byResult, ball } = await gather(games, ['me']);
  const wins = byResult.me.win.result();
  const losses = byResult.me.loss.result();
  const cells = wins.cells.map((share, cell) => share - losses.cells[cell]);
  return {
    all: sumOf(byResult.me).result(),
    ball: ball.result(),
    wins,
    losses,
    winsMinusLosses: { cols: HEATMAP_COLS, rows: HEATMAP_ROWS, cells },
  };
}

/** Everybody's, and the ball's as the player sees it, in one go. */
export async function heatmapsByRole(
  games: readonly MatchAnalysis[],
): Promise<Record<keyof MatchRoles | 'ball', AggregatedHeatmap>> {
  const { byResult, ball } = await gather(games, ['me', 'teammates', 'opponents']);
  return {
    me: sumOf(byResult.me).result(),
    teammates: sumOf(byResult.teammates).result(),
    opponents: sumOf(byResult.opponents).result(),
    ball: ball.result(),
  };
}

type MeanByResult = Record<MatchResult, GridMean>;

async function gather(games: readonly MatchAnalysis[], who: readonly (keyof MatchRoles)[]) {
  const empty = (): MeanByResult => ({ win: new GridMean(), loss: new GridMean(), unknown: new GridMean() });
  const byResult = { me: empty(), teammates: empty(), opponents: empty() };
  const ballByTeam = [new GridMean(), new GridMean()];
  for await (const game of inTurns(games)) {
    const roles = rolesOf(game);
    if (!roles || !game.meta.standardArena) continue;
    const { players, ball } = game.heatmaps;
    const cellsOfPlayer = (player: PlayerMatchStats) => cellsOf(players[game.players.indexOf(player)]);
    for (const role of who) byResult[role][game.meta.result].addGame([roles[role]].flat().map(cellsOfPlayer));
    ballByTeam[roles.me.team].addGame([cellsOf(ball)]);
  }
  // Players' maps are stored as their team sees the field, the ball's as blue does.
  const [ball, ballSeenByOrange] = ballByTeam;
  ball.add(ballSeenByOrange.turned());
  return { byResult, ball };
}

function sumOf(byResult: MeanByResult): GridMean {
  const sum = new GridMean();
  for (const part of Object.values(byResult)) sum.add(part);
  return sum;
}

/** A match stored by an older version may lack a map. */
function cellsOf(heatmap: Heatmap | undefined): readonly number[] {
  return heatmap?.cells ?? [];
}

function total(cells: readonly number[]): number {
  let seconds = 0;
  for (const cell of cells) seconds += cell;
  return seconds;
}
