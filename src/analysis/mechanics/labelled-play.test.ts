import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { beforeAll, describe, expect, test } from 'vitest';
import { REAL_REPLAYS } from '../../shared/made-folder';
import { parseReplayBytes } from '../parser/parser';
import { buildTimeline } from '../timeline/build-timeline';
import { detectMechanics } from './detect-mechanics';
import type { MechanicEvent } from './mechanics-report';

/** What people saw in real replays. */
interface Sight {
  file: string;
  mechanic: string;
  /** Null for everyone. */
  player: number | null;
  from: number;
  to: number;
  /** "none" where nothing else happens, "unsure" where it may. */
  success: boolean | null | 'none' | 'unsure';
}

/** Seconds that an attempt may lie outside of what was seen. */
const TOLERANCE = 0.3;

const folder = path.join(REAL_REPLAYS, '../labelled');

type Found = MechanicEvent & { file: string };

describe.skipIf(!REAL_REPLAYS || !existsSync(folder))('in real play', () => {
  let sights: Sight[];
  let found: Found[];

  beforeAll(() => {
    sights = JSON.parse(readFileSync(path.join(folder, 'truth.json'), 'utf8'));
    found = [...new Set(sights.map(({ file }) => file))].flatMap(file => {
      const timeline = buildTimeline(parseReplayBytes(readFileSync(path.join(folder, file))));
      return detectMechanics(timeline).events.map(event => ({ ...event, file }));
    });
  });

  const isSame = (sight: Sight, event: Found) =>
    sight.file === event.file &&
    sight.mechanic === event.id &&
    (sight.player === null || sight.player === event.playerId) &&
    event.time >= sight.from - TOLERANCE &&
    event.time <= sight.to + TOLERANCE;

  // What happens just off a wall was labelled by a rule that takes the car to be still on it.
  test.each([
    ...['S2', 'S1', 'V1', 'V5', 'V7', 'X1', 'K3', 'G10', 'D2', 'D6'].map(id => [id, 0.9, 0.1] as const),
    ['P1', 0.85, 0.1],
    ['P2', 0.9, 0.2],
  ] as const)(
    '%s is found at least %d of the time, and at most %d of the finds are false',
    (id, least, most) => {
      const attempts = sights.filter(
        ({ mechanic, success }) => mechanic === id && success !== 'none' && success !== 'unsure',
      );
      const missed = attempts.filter(sight => !found.some(event => isSame(sight, event)));
      expect(missed.length / attempts.length).toBeLessThanOrEqual(1 - least);

      const events = found.filter(event => event.id === id);
      const isFalse = (event: Found) => {
        const said = sights.filter(sight => isSame(sight, event)).map(({ success }) => success);
        return said.length > 0 && said.every(success => success === 'none');
      };
      expect(events.filter(isFalse).length / events.length).toBeLessThanOrEqual(most);
    },
  );
});
