// The story of one match: why it went the way it did, goal by goal.
import type { MatchAnalysis } from '../../match/match-analysis';
import type { MatchResult } from '../../match/match-meta';
import type { MatchTrack } from '../../match/match-track';
import type { MatchNotes } from '../match-notes';
import { headline } from './headline';
import { type KeyMoment, otherMoments, type StoryGoal, storyGoals } from './key-moments';
import { viewpointOf } from './viewpoint';
import { type WorkOnItem, workOn } from './work-on';

export interface MatchSynopsis {
  result: MatchResult;
  headline: string;
  workOn: WorkOnItem[];
  /** By time. */
  goals: StoryGoal[];
  /** By time, without the goals. */
  moments: KeyMoment[];
}

export function matchSynopsis(
  track: MatchTrack,
  analysis: MatchAnalysis,
  notes?: MatchNotes | null,
): MatchSynopsis {
  const view = viewpointOf(track, analysis);
  const goals = storyGoals(view);
  return {
    result: analysis.meta.result,
    headline: headline(analysis.meta, goals),
    workOn: workOn(goals, notes?.notes),
    goals,
    moments: otherMoments(view),
  };
}
