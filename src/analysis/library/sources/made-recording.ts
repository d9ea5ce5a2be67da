// A match recorded live, made by hand for tests: two against one, 3:1.
import type { RecordedMatch, RecordedPlayer } from '../../../game/recorded-match';

export function madeRecording(changes: Partial<RecordedMatch> = {}): RecordedMatch {
  return {
    guid: 'A1B2C3D4',
    recordedAt: 1_700_000_300_000,
    playlistId: null,
    arena: 'Stadium_P',
    score: [3, 1],
    winner: null,
    overtime: false,
    durationSeconds: 300,
    complete: true,
    players: [madePlayer('Rin', 0), madePlayer('Sol', 1), madePlayer('Lee', 1)],
    goals: [],
    events: [],
    ...changes,
  };
}

function madePlayer(name: string, team: 0 | 1): RecordedPlayer {
  const counts = {
    score: 100,
    goals: 1,
    shots: 2,
    assists: 0,
    saves: 1,
    touches: 20,
    carTouches: 3,
    demos: 0,
  };
  return { name, primaryId: `Epic|${name.toUpperCase()}|0`, team, ...counts };
}
