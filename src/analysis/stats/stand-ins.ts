// Who was hardly in a match, such as a bot that stood in for seconds. Their averages say nothing of a team.

/** Of the time of whoever played longest. */
const LEAST_SHARE = 0.1;

export function withoutStandIns<Player extends { timePlayed: number }>(players: readonly Player[]): Player[] {
  let longest = 0;
  for (const { timePlayed } of players) longest = Math.max(longest, timePlayed);
  return players.filter(({ timePlayed }) => timePlayed >= longest * LEAST_SHARE);
}
