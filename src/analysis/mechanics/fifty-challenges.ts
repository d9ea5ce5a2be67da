// 50/50 challenges: hitting the ball together with an opponent.
import type { MatchTimeline } from '../timeline/timeline';
import { detectFifties } from '../timeline/touches';
import { type Attempt, mechanic } from './mechanic';

type Challenge = { kickoff: boolean; outcome: 'won' | 'lost' | 'nobody'; scored: boolean };

const WHO = { won: 'your team', lost: 'they', nobody: 'nobody' };

export const fiftyChallenge = mechanic({
  id: 'V7',
  name: '50/50 challenge',
  group: 'Defence',
  attempt:
    'You and an opponent hit the ball within 0.3 seconds of each other (the same 50/50s as the Core page).',
  success: 'Won: your team has the ball 2 seconds later.',
  confidence: 'high',
  detect,
  failureModes: ['lost-50', 'loose-50'],
  fault: ({ outcome }) => (outcome === 'nobody' ? 'loose-50' : 'lost-50'),
  tell: ({ kickoff, outcome, scored }) => [
    `${WHO[outcome]} ${scored ? 'scored within 2 s' : 'had the ball 2 s later'}${kickoff ? ' (kickoff)' : ''}`,
  ],
});

/** One for each of the two players. */
function detect(timeline: MatchTimeline): Attempt<Challenge>[] {
  return detectFifties(timeline).flatMap(({ firstFrame, frame, players, outcome, scored, kickoff }) =>
    players.map(player => {
      const won = outcome === timeline.players[player].team;
      return {
        player,
        frame,
        from: firstFrame,
        to: frame,
        success: won,
        confidence: 0.9,
        details: {
          kickoff,
          outcome: outcome === -1 ? 'nobody' : won ? 'won' : 'lost',
          scored,
        },
      };
    }),
  );
}
