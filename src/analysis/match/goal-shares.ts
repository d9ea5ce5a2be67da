// Who answers for a goal against, and who earned it on the other side. Each side shares one point.
import { sum } from '../../shared/numbers';
import type { CreditedPlay, GoalShare, MistakeType } from './accountability-report';
import type { GoalEvent, GoalFactor } from './goal-factors';
import type { MatchTrack } from './match-track';

/** Of a goal against: what all defenders who were there share alike. */
export const BLAME_SHARED = 0.2;
/** For the rest of it. A double commit counts for each of the two, a demolition is half the opponent's doing. */
export const BLAME_WEIGHT: Record<MistakeType, number> = {
  'ahead-of-ball': 1,
  'low-boost-last-man': 1,
  'lost-fifty': 1,
  'double-commit': 0.5,
  demoed: 0.5,
};
/** In points, where a goal is worth one. */
export const CREDIT: Record<CreditedPlay | 'save', number> = {
  goal: 0.5,
  assist: 0.25,
  fifty: 0.25,
  save: 0.5,
};
/** Seconds around a goal in which the scoreboard tells its assist. */
const ASSIST_WINDOW = [-2, 3];

export function blameFor(
  defenders: readonly number[],
  factors: readonly GoalFactor[],
): GoalShare<MistakeType>[] {
  const ownFactors = defenders.map(player =>
    factors.filter(({ players }) => players.includes(player)).map(({ kind }) => kind),
  );
  const weights = ownFactors.map(kinds => sum(kinds.map(kind => BLAME_WEIGHT[kind])));
  const total = sum(weights);
  return defenders.map((player, index) => ({
    player,
    points:
      total > 0
        ? BLAME_SHARED / defenders.length + ((1 - BLAME_SHARED) * weights[index]) / total
        : 1 / defenders.length,
    reasons: [...new Set(ownFactors[index])],
  }));
}

export function creditFor(
  { players, events }: MatchTrack,
  goal: GoalEvent,
  scorers: readonly number[],
  factors: readonly GoalFactor[],
): GoalShare<CreditedPlay>[] {
  const assist = events
    .filter(event => event.kind === 'assist')
    .filter(({ team, player }) => team === goal.team && player !== goal.player)
    .find(({ t }) => t >= goal.t + ASSIST_WINDOW[0] && t <= goal.t + ASSIST_WINDOW[1]);
  const plays: [CreditedPlay, player: number | null | undefined][] = [
    ['goal', goal.player],
    ['assist', assist?.player],
    ['fifty', factors.find(({ kind }) => kind === 'lost-fifty')?.by],
  ];

  const shares = scorers.map((player): GoalShare<CreditedPlay> => ({ player, points: 0, reasons: [] }));
  let left = 1;
  for (const [play, player] of plays) {
    if (typeof player !== 'number' || players[player].team !== goal.team) continue;
    let share = shares.find(known => known.player === player);
    if (!share) {
      share = { player, points: 0, reasons: [] };
      shares.push(share);
    }
    share.points += CREDIT[play];
    share.reasons.push(play);
    left -= CREDIT[play];
  }
  for (let index = 0; index < scorers.length; index++) shares[index].points += left / scorers.length;
  return shares;
}
