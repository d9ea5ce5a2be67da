// The game's competitive seasons by date.

/** The first day of seasons 1, 2, 3 and so on, from midnight of the player's own time zone. */
const SEASON_STARTS = [
  '2020-09-23',
  '2020-12-09',
  '2021-04-07',
  '2021-08-11',
  '2021-11-17',
  '2022-03-09',
  '2022-06-15',
  '2022-09-07',
  '2022-12-07',
  '2023-03-08',
  '2023-06-07',
  '2023-09-06',
  '2023-12-06',
  '2024-03-06',
  '2024-06-05',
  '2024-09-04',
  '2024-12-04',
  '2025-03-14',
  '2025-06-18',
  '2025-09-17',
  '2025-12-09',
  '2026-03-11',
  '2026-06-10',
  '2026-09-23',
].map(day => Date.parse(`${day}T00:00`));

export function seasonAt(ms: number): number | null {
  const started = SEASON_STARTS.filter(start => start <= ms).length;
  return started === 0 ? null : started;
}
