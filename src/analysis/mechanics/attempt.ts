// An attempt as its detector finds it, and how it enters the report.
import { roundTo } from '../../shared/round';
import type { MatchTimeline } from '../timeline/timeline';
import type { DetailValue, MechanicEvent } from './mechanics-report';

export interface Attempt extends Omit<MechanicEvent, 'playerId' | 'time'> {
  /** Index into the timeline's players. */
  player: number;
  /** The stretch of play that it covers, from frame `from` to frame `to`. */
  from: number;
  to: number;
}

export function reportAttempt({ clock, time }: MatchTimeline, attempt: Attempt): MechanicEvent {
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
