// The player's mechanics added up over many matches.
import { setImmediate as nextTurn } from 'node:timers/promises';
import type { MatchAnalysis } from '../match/match-analysis';
import type { MatchMeta } from '../match/match-meta';
import { MECHANIC_DEFS, type MechanicId } from '../mechanics/definitions';
import type { MechanicEvent, MechanicStats, OrdinaryTouches } from '../mechanics/mechanics-report';
import { mean } from './aggregates';
import { rolesOf } from './match-roles';

const MECHANIC_EVENT_LIMIT = 50;

export interface MechanicsSummary {
  /** The player's matches that have mechanics. */
  games: number;
  /** The player's matches that were analysed before mechanics were found. */
  waiting: number;
  baseline: OrdinaryTouches & { games: number };
  /** In the order of `MECHANIC_DEFS`. */
  mechanics: MechanicSummary[];
}

export interface MechanicSummary {
  id: MechanicId;
  /** The matches that can show this mechanic. */
  games: number;
  attempts: number;
  successes: number;
  /** Attempts whose success is known. */
  known: number;
  attemptsPerGame: number | null;
  rate: number | null;
  /** A measure's mean over the `qualityGames` that had enough play. */
  quality: number | null;
  qualityGames: number;
  /** The mean of each extra value, where a match had one. */
  extras: Partial<Record<string, number>>;
  /** How many attempts had each result. */
  results: Record<string, number>;
  /** How many attempts paid off in each way. */
  payoffs: Record<string, number>;
  /** The same for the attempts that beat nobody. */
  noImpactPayoffs: Record<string, number>;
  /** One per match, the oldest first. */
  points: MechanicPoint[];
  /** The latest attempts, the newest first. */
  events: SummaryEvent[];
}

export interface MechanicPoint {
  matchId: string;
  playedAt: number;
  attempts: number;
  successes: number;
  known: number;
  quality: number | null;
}

export interface SummaryEvent extends Pick<MechanicEvent, 'time' | 'success' | 'confidence' | 'details'> {
  matchId: string;
  playedAt: number;
  localTime: string;
  /** The game's clock. */
  clock: number;
}

/** So many games are a short turn of the event loop. */
const GAMES_PER_TURN = 100;

export async function mechanicsSummary(
  games: readonly MatchAnalysis[],
  eventLimit = MECHANIC_EVENT_LIMIT,
): Promise<MechanicsSummary> {
  const mine = games.filter(game => rolesOf(game) && !game.unsupportedMode);
  const summary: MechanicsSummary = {
    games: 0,
    waiting: 0,
    baseline: { touches: 0, impact: 0, goals: 0, goalImpacts: 0, games: 0 },
    mechanics: [],
  };
  const sums = MECHANIC_DEFS.map(({ id }) => new MechanicSum(id));
  for (const [index, { meta, mechanics }] of mine.sort(byAge).entries()) {
    if (index % GAMES_PER_TURN === GAMES_PER_TURN - 1) await nextTurn();
    if (!mechanics) {
      summary.waiting++;
      continue;
    }
    summary.games++;
    const me = meta.mePlayer!;
    addBaseline(summary.baseline, mechanics.baseline?.[me]);
    const events = mechanics.events.filter(({ playerId }) => playerId === me);
    for (const sum of sums) {
      const stats = mechanics.players[me]?.[sum.id];
      if (stats)
        sum.add(
          meta,
          stats,
          events.filter(({ id }) => id === sum.id),
        );
    }
  }
  summary.mechanics = sums.map(sum => sum.summary(eventLimit));
  return summary;
}

function byAge(a: MatchAnalysis, b: MatchAnalysis): number {
  return a.meta.playedAt - b.meta.playedAt;
}

function addBaseline(baseline: MechanicsSummary['baseline'], match: OrdinaryTouches | undefined): void {
  if (!match) return;
  baseline.touches += match.touches;
  baseline.impact += match.impact;
  baseline.goals += match.goals;
  baseline.goalImpacts += match.goalImpacts;
  baseline.games++;
}

/** One mechanic, match by match from the oldest. */
class MechanicSum {
  private readonly points: MechanicPoint[] = [];
  private readonly extras = new Map<string, number[]>();
  private readonly results: Record<string, number> = {};
  private readonly payoffs: Record<string, number> = {};
  private readonly noImpactPayoffs: Record<string, number> = {};
  private readonly events: SummaryEvent[] = [];

  constructor(readonly id: MechanicId) {}

  add({ id: matchId, playedAt, localTime }: MatchMeta, stats: MechanicStats, events: MechanicEvent[]): void {
    const { attempts, successes, quality = null, values = {} } = stats;
    const known = events.filter(({ success }) => success !== null).length;
    this.points.push({ matchId, playedAt, attempts, successes, known, quality });
    for (const [key, value] of Object.entries(values)) {
      if (value !== null) this.extras.set(key, [...(this.extras.get(key) ?? []), value]);
    }
    for (const { time, success, confidence, details } of events) {
      const { result, payoff, clock } = details;
      if (typeof result === 'string') {
        count(this.results, result);
        count(this.payoffs, String(payoff));
        if (result === 'no-impact') count(this.noImpactPayoffs, String(payoff));
      }
      const onClock = typeof clock === 'number' ? clock : 0;
      this.events.push({ matchId, playedAt, localTime, time, clock: onClock, success, confidence, details });
    }
  }

  summary(eventLimit: number): MechanicSummary {
    const { id, points, results, payoffs, noImpactPayoffs } = this;
    const games = points.length;
    const attempts = total(points, 'attempts');
    const successes = total(points, 'successes');
    const known = total(points, 'known');
    const qualities = points.map(({ quality }) => quality).filter(quality => quality !== null);
    return {
      id,
      games,
      attempts,
      successes,
      known,
      attemptsPerGame: games > 0 ? attempts / games : null,
      rate: known > 0 ? successes / known : null,
      quality: mean(qualities),
      qualityGames: qualities.length,
      extras: Object.fromEntries([...this.extras].map(([key, values]) => [key, mean(values)!])),
      results,
      payoffs,
      noImpactPayoffs,
      points,
      events: this.events.sort((a, b) => b.playedAt - a.playedAt || b.time - a.time).slice(0, eventLimit),
    };
  }
}

function count(counts: Record<string, number>, word: string): void {
  counts[word] = (counts[word] ?? 0) + 1;
}

function total(points: readonly MechanicPoint[], key: 'attempts' | 'successes' | 'known'): number {
  return points.reduce((sum, point) => sum + point[key], 0);
}
