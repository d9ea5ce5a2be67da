// Makes the player card's calibration from matches of ranked players:
//
//   node scripts/tool.mjs scripts/rating-calibration.ts FILE.tsv > src/analysis/coaching/card/rating-calibration.json
//
// ranked-player-games.tsv beside the calibration holds one player's match a line, with speeds in uu/s and shares
// of time over live play. Its 3v3 matches (July 2021) and 2v2 matches (2025 and 2026) are statistics that
// ballchasing.com published, turned from match time to live time by the ratio that real replays show.
import { readFileSync } from 'node:fs';
import { type CardMeasures, PARTS, PLAYER_CARD_VERSION } from '../src/analysis/coaching/card/card-parts';
import { standardScores } from '../src/analysis/coaching/card/card-scores';
import { referenceOf } from '../src/analysis/coaching/card/lobby-ruler';
import type { CalibrationMode, RatingCalibration } from '../src/analysis/coaching/card/rating-calibration';
import { CURRENT_ENGINE } from '../src/analysis/coaching/measure-history-row';
import { benchmark } from '../src/analysis/reports/benchmarks';
import type { Rank } from '../src/analysis/stats/ranks';
import type { StatKey } from '../src/analysis/stats/stat-definitions';
import { roundTo } from '../src/shared/round';

/** Matches of each rank, as many as there are of the rarest. */
const GAMES_PER_RANK = 65;
const DECIMALS = 6;

interface RankedGame {
  avgSpeed: number;
  supersonic: number;
}

/** The ranks that anchor the calibration, and whose averages tell how their 2v2 differs from their 3v3. */
const ANCHOR_RANKS: Record<string, Rank[]> = {
  gold: ['gold'],
  'grand-champion': ['grand-champion'],
  'supersonic-legend': ['grand-champion', 'pro'],
};

async function main(file: string): Promise<void> {
  const standard = Object.keys(ANCHOR_RANKS).map(rank => spread(standardGames(file, rank)));
  const doubles = Object.values(ANCHOR_RANKS).map((ranks, index) => standard[index].map(asDoubles(ranks)));
  const calibration: RatingCalibration = {
    engine: CURRENT_ENGINE,
    cardVersion: PLAYER_CARD_VERSION,
    source:
      `${GAMES_PER_RANK} ranked 3v3 games each of Gold, Grand Champion and Supersonic Legend (July 2021, published ` +
      "by ballchasing.com). For 2v2 the same games, moved by the difference between both modes' published averages.",
    modes: { 2: await calibrate(doubles), 3: await calibrate(standard) },
  };
  console.log(JSON.stringify(calibration));
}

/** The slowest first. */
function standardGames(file: string, rank: string): RankedGame[] {
  const lines = readFileSync(file, 'utf8').split('\n').slice(1);
  const rows = lines.map(line => line.split('\t')).filter(([mode, of]) => mode === '3' && of === rank);
  const games = rows.map(row => ({ avgSpeed: Number(row[2]), supersonic: Number(row[3]) }));
  return games.sort((a, b) => a.avgSpeed - b.avgSpeed);
}

/** As many as are wanted, from the slowest to the fastest. */
function spread(games: readonly RankedGame[]): RankedGame[] {
  return Array.from(
    { length: GAMES_PER_RANK },
    (_, index) => games[Math.floor(((index + 0.5) * games.length) / GAMES_PER_RANK)],
  );
}

function asDoubles(ranks: readonly Rank[]): (game: RankedGame) => RankedGame {
  const faster = (key: StatKey) => {
    const differences = ranks.map(rank => benchmark(2, rank, key)! - benchmark(3, rank, key)!);
    return differences.reduce((sum, difference) => sum + difference, 0) / ranks.length;
  };
  const speed = faster('movement.avgSpeed');
  const supersonic = faster('movement.pctSupersonic');
  return game => ({
    avgSpeed: game.avgSpeed + speed,
    supersonic: roundTo(game.supersonic + supersonic, DECIMALS),
  });
}

/** An anchor is its rank's mean score. */
async function calibrate(gamesByRank: readonly RankedGame[][]): Promise<CalibrationMode> {
  const nothing = Object.fromEntries(PARTS.map(({ id }) => [id, null])) as CardMeasures;
  const measured = gamesByRank.map(games => games.map((game): CardMeasures => ({ ...nothing, ...game })));
  const reference = await referenceOf(measured.flat());
  const [G, C, S] = measured.map(games => {
    const scores = games.map(measures => standardScores(measures, reference).speed!);
    return scores.reduce((sum, score) => sum + score, 0) / scores.length;
  });
  const { mean, sd } = reference.scale.speed!;
  const rounded = (value: number) => roundTo(value, DECIMALS);
  return {
    // Nobody has published these two by rank yet.
    parts: {
      avgSpeed: Array.from(reference.parts.avgSpeed!),
      supersonic: Array.from(reference.parts.supersonic!),
      noBoostSpeed: [],
      impactPlays: [],
    },
    scale: { speed: { mean: rounded(mean), sd: rounded(sd) } },
    anchors: { speed: { G: rounded(G), mid: rounded((G + C) / 2), C: rounded(C), S: rounded(S) } },
  };
}

main(process.argv[2]);
