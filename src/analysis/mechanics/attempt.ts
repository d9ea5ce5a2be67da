// How an attempt enters the report.
import { roundTo } from '../../shared/round';
import type { MatchTimeline } from '../timeline/timeline';
import type { MechanicId } from './definitions';
import type { Attempt, DetailValue } from './mechanic';
import type { MechanicEvent } from './mechanics-report';

export function reportAttempt(
  { clock, time }: MatchTimeline,
  attempt: Attempt & { id: MechanicId },
): MechanicEvent {
  const { id, player, frame, success, confidence, details } = attempt;
  const rounded = Object.entries(details).map(([name, value]) => [name, roundDetail(value)]);
  return {
    id,
    playerId: player,
    time: roundTo(time[frame], 2),
    frame,
    success,
    confidence: roundTo(confidence, 2),
    details: { ...Object.fromEntries(rounded), clock: clock[frame] },
  };
}

function roundDetail(value: DetailValue): DetailValue {
  if (typeof value !== 'number') return value;
  return Number.isFinite(value) ? roundTo(value, Math.abs(value) >= 100 ? 0 : 2) : null;
}
