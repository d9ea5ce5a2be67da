// The maps on the statistics pages: where players were, and which boost pads they took.
import type { PadMapEntry, TabData } from '../../analysis/reports/tabs/tab-data';
import type { Team } from '../../analysis/timeline/timeline';
import { aggregateHeatmapView, type HeatmapView, heatmapView } from './heatmaps';
import { sideOf } from './stat-table';

/** Seen from the own goal. */
export interface PadMapView {
  label: string;
  team: Team;
  /** How often each boost pad was taken, by its number. */
  counts: number[];
  max: number;
}

export function tabHeatmaps({ heatmaps = [], scope }: TabData): HeatmapView[] {
  if (scope === 'aggregate') {
    return heatmaps.map(map => ({ ...aggregateHeatmapView(map.label, map.heatmap), team: sideOf(map) }));
  }
  const players = heatmaps.filter(({ isMe }) => isMe !== undefined);
  const others = heatmaps.filter(({ isMe }) => isMe === undefined);
  return [...byTeamYouFirst(players), ...others].map(map => heatmapView(map.label, sideOf(map), map.heatmap));
}

export function padMapViews(maps: readonly PadMapEntry[]): PadMapView[] {
  return byTeamYouFirst(maps).map(map => {
    return { label: map.label, team: sideOf(map), counts: map.counts, max: Math.max(0, ...map.counts) };
  });
}

/** Blue before orange, the player first in their team. */
export function byTeamYouFirst<Item extends { id: string; team?: Team; isMe?: boolean }>(
  items: readonly Item[],
): Item[] {
  const place = (item: Item) => 2 * sideOf(item) + (item.isMe ? 0 : 1);
  return [...items].sort((a, b) => place(a) - place(b));
}
