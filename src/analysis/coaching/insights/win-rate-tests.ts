// Whether the player wins more in some games than in others, or whether shuffled results look the same.
import { setImmediate as nextTurn } from 'node:timers/promises';
import { sum } from '../../../shared/numbers';
import { percent } from '../../../shared/wording';
import type { MatchMeta } from '../../match/match-meta';
import { DRAWS_PER_TURN, type Random, rng, seedOf, shuffleInPlace } from '../statistics/seeded-random';
import { cohensH } from '../statistics/tests-of-difference';
import { type InsightCandidate, type InsightCategory, insightOf, MIN_GROUP_GAMES } from './insight';

/** All that is known of a match without a replay. */
export interface ResultGame {
  meta: MatchMeta;
}

export interface WinRateQuestion {
  id: string;
  category: InsightCategory;
  /** What the title begins with, "You win" unless told otherwise. */
  opening?: string;
  /** What to do about it, given the labels of the best and the worst group. */
  tip: (best: string, worst: string) => string;
}

/** Games that are put into groups by something other than their results. */
interface Groups {
  labels: readonly string[];
  games: number;
  shuffle: () => void;
  count: (tally: Tally) => void;
}

/** Per group. */
interface Tally {
  wins: Uint32Array;
  games: Uint32Array;
}

/** Compares groups such as weekdays; null unless two of them have enough games. */
export async function bucketCandidate(
  question: WinRateQuestion,
  games: readonly ResultGame[],
  labels: readonly string[],
  bucketOf: (game: ResultGame) => number,
): Promise<InsightCandidate | null> {
  const sizes = new Uint32Array(labels.length);
  for (const game of games) sizes[bucketOf(game)]++;
  const usable = [...labels.keys()].filter(bucket => sizes[bucket] >= MIN_GROUP_GAMES);
  if (usable.length < 2) return null;
  const tested = games.filter(game => usable.includes(bucketOf(game)));
  const places = Uint8Array.from(tested, game => usable.indexOf(bucketOf(game)));
  const won = Uint8Array.from(tested, isWin);
  const random = rng(seedOf(tested, question.id.length));
  return winRateCandidate(question, {
    labels: usable.map(bucket => labels[bucket]),
    games: tested.length,
    shuffle: () => shuffleInPlace(won, random),
    count: tally => {
      for (let game = 0; game < won.length; game++) {
        tally.wins[places[game]] += won[game];
        tally.games[places[game]]++;
      }
    },
  });
}

/** Per game of a session 1 for a win, else 0. */
export type SessionResults = Uint8Array;

/** The group of the game at a place of its session, -1 for none. */
export type SessionRule = (won: SessionResults, place: number) => number;

const SESSION_SALT = 7919;

/** Compares two kinds of games within sessions; null when either has too few. */
export async function sessionCandidate(
  question: WinRateQuestion,
  sessions: readonly SessionResults[],
  labels: readonly [string, string],
  groupOf: SessionRule,
): Promise<InsightCandidate | null> {
  const shuffled = sessions.map(won => won.slice());
  const random = rng(seedOf([], question.id.length + SESSION_SALT * sessions.length));
  return winRateCandidate(question, {
    labels,
    games: sum(sessions.map(({ length }) => length)),
    shuffle: () => shuffleSessions(shuffled, random),
    // A game's group may hang on the results before it, so it changes with the order.
    count: tally => {
      for (const won of shuffled) {
        for (let place = 0; place < won.length; place++) {
          const group = groupOf(won, place);
          if (group < 0) continue;
          tally.wins[group] += won[place];
          tally.games[group]++;
        }
      }
    },
  });
}

function shuffleSessions(sessions: readonly SessionResults[], random: Random): void {
  for (const won of sessions) shuffleInPlace(won, random);
}

export function isWin({ meta }: ResultGame): number {
  return meta.result === 'win' ? 1 : 0;
}

const MIN_WIN_RATE_GAP = 0.1;

async function winRateCandidate(
  { opening = 'You win', ...question }: WinRateQuestion,
  groups: Groups,
): Promise<InsightCandidate | null> {
  const { labels } = groups;
  const tally = { wins: new Uint32Array(labels.length), games: new Uint32Array(labels.length) };
  groups.count(tally);
  const buckets = labels.map((label, group) => bucket(label, tally.wins[group], tally.games[group]));
  if (buckets.some(({ games }) => games < MIN_GROUP_GAMES)) return null;
  const p = await chanceOfSpread(groups, tally);

  const best = buckets.reduce((most, other) => (other.rate > most.rate ? other : most));
  const worst = buckets.reduce((least, other) => (other.rate < least.rate ? other : least));
  if (best.rate - worst.rate < MIN_WIN_RATE_GAP) return { p };
  const { id, category, tip } = question;
  return {
    p,
    insight: insightOf({
      ...{ id, category, p, weight: 0.6, basis: 'results' },
      effectSize: cohensH(best.rate, worst.rate),
      sampleSize: sum(buckets.map(({ games }) => games)),
      title: `${opening} ${percent(best.rate)} of games ${best.label} but ${percent(worst.rate)} ${worst.label}.`,
      tip: tip(best.label, worst.label),
      evidence: {
        ...{ stat: 'winRate', statLabel: 'Win rate', unit: 'pct' },
        ...{ value: best.rate, valueText: best.text },
        comparisons: buckets
          .filter(other => other !== best)
          .map(({ label, rate, text }) => ({ label, value: rate, valueText: text })),
      },
    }),
  };
}

function bucket(label: string, wins: number, games: number) {
  const rate = wins / games;
  return { label, games, rate, text: `${percent(rate)} (${wins}/${games})` };
}

const PERMUTATIONS = 999;
/** Sums in another order differ by less. */
const ROUNDING = 1e-12;

/** How often shuffled results set the groups as far apart as the real ones do. */
async function chanceOfSpread(groups: Groups, tally: Tally): Promise<number> {
  const observed = spreadOf(tally);
  const perTurn = Math.ceil(DRAWS_PER_TURN / groups.games);
  let asFar = 0;
  for (let permutation = 0; permutation < PERMUTATIONS; permutation++) {
    if (permutation % perTurn === 0) await nextTurn();
    groups.shuffle();
    tally.wins.fill(0);
    tally.games.fill(0);
    groups.count(tally);
    if (spreadOf(tally) >= observed - ROUNDING) asFar++;
  }
  return (1 + asFar) / (1 + PERMUTATIONS);
}

/** The best win rate minus the worst; not a number, and so no match for any, when a group is empty. */
function spreadOf({ wins, games }: Tally): number {
  let best = 0;
  let worst = 1;
  for (let group = 0; group < wins.length; group++) {
    const rate = wins[group] / games[group];
    best = Math.max(best, rate);
    worst = Math.min(worst, rate);
  }
  return best - worst;
}
