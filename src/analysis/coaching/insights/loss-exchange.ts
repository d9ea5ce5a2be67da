// Exchanges the results of games that are alike, to see how bad a player's losses would be by chance.
import { sum } from '../../../shared/numbers';
import type { Random } from '../statistics/seeded-random';

/** What one game adds to how bad the losses are. */
export interface ExchangeableGame {
  value: number;
  loss: boolean;
  /** Games that are alike but for their result, such as those of one session. */
  stratum: string;
}

export interface Exchange {
  /** Stratum after stratum. Each exchange starts from the order that the last one left. */
  values: Float64Array;
  strata: readonly Stratum[];
  /** Over the losses as they were played. */
  lossSum: number;
}

/** A stretch of the values, of which some are drawn to stand for its losses or for its wins. */
interface Stratum {
  start: number;
  size: number;
  draws: number;
  drawsLosses: boolean;
  sum: number;
}

/** Only strata with both results can exchange them. */
export function exchangeOf(games: readonly ExchangeableGame[]): Exchange {
  const byStratum = new Map<string, ExchangeableGame[]>();
  for (const game of games) {
    const known = byStratum.get(game.stratum);
    if (known) known.push(game);
    else byStratum.set(game.stratum, [game]);
  }
  const values: number[] = [];
  const strata: Stratum[] = [];
  let lossSum = 0;
  for (const alike of byStratum.values()) {
    const losses = alike.filter(({ loss }) => loss);
    const size = alike.length;
    if (losses.length === 0 || losses.length === size) continue;
    strata.push({
      start: values.length,
      size,
      draws: Math.min(losses.length, size - losses.length),
      drawsLosses: losses.length <= size - losses.length,
      sum: sumOf(alike),
    });
    values.push(...alike.map(({ value }) => value));
    lossSum += sumOf(losses);
  }
  return { values: Float64Array.from(values), strata, lossSum };
}

function sumOf(games: readonly ExchangeableGame[]): number {
  return sum(games.map(({ value }) => value));
}

/** The sum over the losses once their values are drawn anew. */
export function drawLosses({ strata, values }: Exchange, random: Random): number {
  let lossSum = 0;
  for (const { start, size, draws, drawsLosses, sum } of strata) {
    let drawn = 0;
    for (let i = 0; i < draws; i++) {
      const place = start + i;
      const other = place + Math.floor(random() * (size - i));
      const value = values[other];
      values[other] = values[place];
      values[place] = value;
      drawn += value;
    }
    lossSum += drawsLosses ? drawn : sum - drawn;
  }
  return lossSum;
}

/**
 * The most that chance can make `drawLosses` reach a sum (Chernoff's bound). Far from what is usual this is near the
 * true chance, which would take millions of draws to see.
 */
export function chanceToReach(lossSum: number, { strata, values }: Exchange): number {
  let distance = lossSum;
  let variance = 0;
  for (const { start, size, draws, drawsLosses, sum } of strata) {
    const mean = sum / size;
    let squares = 0;
    for (let i = start; i < start + size; i++) squares += (values[i] - mean) ** 2;
    distance -= mean * (drawsLosses ? draws : size - draws);
    variance += (squares * draws * (size - draws)) / (size * (size - 1));
  }
  if (distance <= 0 || variance === 0) return 1;
  const pull = distance / variance;
  let logarithm = -pull * distance;
  for (const stratum of strata) logarithm += Math.log(meanProduct(values, stratum, pull));
  return Math.exp(logarithm);
}

/** Gives each value a weight that grows with how bad it is, and averages their product over all possible draws. */
function meanProduct(values: Float64Array, stratum: Stratum, pull: number): number {
  const { start, size, draws, drawsLosses, sum } = stratum;
  const towards = drawsLosses ? pull : -pull;
  /** By number of draws, out of the values so far. */
  const products = new Float64Array(draws + 1);
  products[0] = 1;
  for (let count = 1; count <= size; count++) {
    const weight = Math.exp(towards * (values[start + count - 1] - sum / size));
    for (let drawn = Math.min(count, draws); drawn > 0; drawn--) {
      products[drawn] += (drawn / count) * (weight * products[drawn - 1] - products[drawn]);
    }
  }
  return products[draws];
}
