// 50/50 challenges: hitting the ball together with an opponent.
import type { MatchTimeline } from '../timeline/timeline';
import { detectFifties } from '../timeline/touches';
import type { Attempt } from './attempt';
import { isKickoffTouch } from './touch-search';

/** One for each of the two players. */
export function detectFiftyChallenges(timeline: MatchTimeline): Attempt[] {
  return detectFifties(timeline).flatMap(({ firstFrame, frame, players, outcome }) =>
    players.map((player): Attempt => {
      const won = outcome === timeline.players[player].team;
      return {
        id: 'V7',
        player,
        frame,
        from: firstFrame,
        to: frame,
        success: won,
        confidence: 0.9,
        details: {
          kickoff: isKickoffTouch(timeline, firstFrame),
          outcome: outcome === -1 ? 'nobody' : won ? 'won' : 'lost',
        },
      };
    }),
  );
}
