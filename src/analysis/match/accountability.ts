// Each player's part in the goals of a match: mistakes, blame, credit and a rating.
import { sum } from '../../shared/numbers';
import { membersOf, otherTeam } from '../timeline/teams';
import type { AccountabilityMistake, AccountabilityReport, JudgedGoal } from './accountability-report';
import { attributeGoal, type GoalEvent, onePerPlayer } from './goal-factors';
import { blameFor, CREDIT, creditFor } from './goal-shares';
import type { MatchTrack } from './match-track';
import { chargeGoal, mistakesInPlay } from './mistakes';
import { onField } from './on-field';
import { playerPart, rating } from './player-rating';

export function computeAccountability(track: MatchTrack, teamSize: number): AccountabilityReport {
  const { players, events } = track;
  const mistakes = mistakesInPlay(track);
  const goals = events.filter(event => event.kind === 'goal').map(goal => judgeGoal(track, goal, mistakes));
  const saves = events
    .filter(event => event.kind === 'save')
    .map(({ t, clock, player }) => ({ t, clock, player }));

  const blame = players.map(() => 0);
  const credit = players.map(() => 0);
  for (const goal of goals) {
    for (const { player, points } of goal.blame) blame[player] += points;
    for (const { player, points } of goal.credit) credit[player] += points;
  }
  for (const { player } of saves) credit[player] += CREDIT.save;

  const shareOf = (points: readonly number[], player: number) => {
    const total = sum(membersOf(players, players[player].team).map(member => points[member]));
    return total > 0 ? points[player] / total : null;
  };
  return {
    players: players.map((_, player) => ({
      mistakes: mistakes[player].sort((a, b) => a.t - b.t),
      blame: shareOf(blame, player),
      credit: shareOf(credit, player),
      rating: rating(playerPart(track, player, mistakes[player], teamSize)),
    })),
    goals,
    saves,
  };
}

/** Also puts the goal down to the mistakes behind it. */
function judgeGoal(
  track: MatchTrack,
  goal: GoalEvent,
  mistakes: readonly AccountabilityMistake[][],
): JudgedGoal {
  const { t, clock, team, player: scorer } = goal;
  const { shotT, factors } = attributeGoal(track, goal);
  const defenders = onField(track, otherTeam(team), goal, shotT);
  const direct = onePerPlayer(factors)
    .filter(({ context }) => !context)
    .map(factor => ({ ...factor, players: factor.players.filter(player => defenders.includes(player)) }));
  chargeGoal(mistakes, goal, direct);
  const blame = blameFor(defenders, direct);
  const credit = creditFor(track, goal, onField(track, team, goal, shotT), direct);
  return { t, clock, team, scorer, blame, credit };
}
