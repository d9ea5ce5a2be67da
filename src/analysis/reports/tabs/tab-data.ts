// What a statistics tab shows: of one match every player and both teams, of many the player's side and the others.
import type { GameEvent, GameTimelineSummary } from '../../match/match-analysis';
import type { Heatmap } from '../../stats/match-stats';
import type { Team } from '../../timeline/timeline';
import type { RankBase } from '../rank-base';
import type { StatTab, TabColumn } from './tab-columns';

export interface TabData {
  tab: StatTab;
  scope: 'match' | 'aggregate';
  /** Also counts the games in which nobody is known to be "me". */
  games: number;
  tables: TabTable[];
  /** What the rank rows are built from. Null, like them, where ranks can't be compared. */
  rankBase?: RankBase | null;
  /** Why there are no rank rows. */
  rankNote?: string;
  notes?: string[];
  timeline?: TabTimeline;
  padMaps?: PadMapEntry[];
  heatmaps?: TabHeatmap[];
}

export interface TabTable {
  id: string;
  title: string;
  columns: TabColumn[];
  rows: TabRow[];
}

export interface TabRow {
  kind: 'player' | 'team' | 'me' | 'teammates' | 'opponents' | 'my-team' | 'opponent-team' | 'rank';
  id: string;
  label: string;
  /** One per column. */
  values: (number | null)[];
  team?: Team;
  isMe?: boolean;
  /** How many the values are the mean of, or how many in a row had these settings. */
  games?: number;
  /** Of a rank: why a value is missing, and which values are approximate, per column. */
  valueNotes?: (string | null)[];
  valueApprox?: boolean[];
  unvalidatedMode?: true;
}

/** How often each boost pad was taken, by its number. */
export interface PadMapEntry extends MapOwner {
  counts: number[];
}

export interface TabHeatmap extends MapOwner {
  heatmap: Heatmap;
}

interface MapOwner {
  id: string;
  label: string;
  team?: Team;
  /** Of a match's players only. */
  isMe?: boolean;
}

/** The match's own timeline, with players' keys in place of their numbers. */
export interface TabTimeline {
  duration: number;
  minutes: GameTimelineSummary['minutes'];
  overtime?: GameTimelineSummary['overtime'];
  events: (Pick<GameEvent, 't' | 'clock' | 'kind' | 'team'> & { player: string | null; victim?: string })[];
  lifeSpans: { player: string; spans: GameTimelineSummary['lifeSpans'][number] }[];
}
