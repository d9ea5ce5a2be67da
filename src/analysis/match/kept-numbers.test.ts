import { expect, it } from 'vitest';
import { KeptNumbers, keep, keptOf } from './kept-numbers';
import type { MatchAnalysis } from './match-analysis';

it('reads a match once, and anew what was kept under other columns or of the match before a change', () => {
  const goals = new KeptNumbers('scores', ['goals'], ({ teams }) => teams.map(team => [team.goals]));
  const both = new KeptNumbers('scores', ['goals', 'players'], ({ teams }) =>
    teams.map(team => [team.goals, team.playerCount]),
  );
  const match = { teams: [{ goals: 3 }, { goals: 1, playerCount: 2 }] } as MatchAnalysis;
  const later = {} as MatchAnalysis;
  expect(goals.of(match)).toEqual(new Float64Array([3, 1]));
  keep(later, keptOf(match));
  expect(goals.of(later)).toEqual(new Float64Array([3, 1]));
  expect(() => both.of(later)).toThrow();

  expect(both.of(match)).toEqual(new Float64Array([3, 1, Number.NaN, 2]));
  expect([both.at(match, 1, 0), both.at(match, 1, 1), both.at(match, 1, 2)]).toEqual([null, 2, null]);
  expect(goals.at({ ...match, teams: [{ goals: 5 }] } as MatchAnalysis, 0, 0)).toBe(5);
});
