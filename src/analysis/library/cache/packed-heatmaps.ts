// Position maps make up most of an analysis. In memory they are kept in an eighth of the room.
import { HEATMAP_COLS, HEATMAP_ROWS } from '../../../shared/field';
import type { Heatmap, MatchHeatmaps } from '../../stats/match-stats';

const CELLS = HEATMAP_COLS * HEATMAP_ROWS;
/** Cells hold seconds with two decimals: whole hundredths, mostly small enough for one byte. */
const PER_SECOND = 100;
/** Each byte carries seven bits, the lowest first; this one says that more follow. */
const MORE = 0x80;
const MAX_CELL_BYTES = 5;

/** Reads like `maps`, but makes them anew each time: ask once for all you need of a match. */
export function packHeatmaps(maps: MatchHeatmaps): MatchHeatmaps {
  const players = pack(maps?.players);
  const teams = pack(maps?.teams);
  const ball = pack([maps?.ball]);
  // A match stored by an older version may lack some, or have others.
  if (!players || !teams || !ball) return maps;
  return {
    get players() {
      return unpack(players);
    },
    get teams() {
      return unpack(teams);
    },
    get ball() {
      return unpack(ball)[0];
    },
  };
}

/** Null when the maps wouldn't come out again as they are. */
function pack(maps: readonly Heatmap[] | undefined): Uint8Array | null {
  if (!maps?.every(isWhole)) return null;
  const bytes = new Uint8Array(maps.length * CELLS * MAX_CELL_BYTES);
  let end = 0;
  for (const { cells } of maps) {
    for (const seconds of cells) {
      let rest = Math.round(seconds * PER_SECOND) >>> 0;
      if (rest / PER_SECOND !== seconds) return null;
      while (rest >= MORE) {
        bytes[end++] = rest | MORE;
        rest >>>= 7;
      }
      bytes[end++] = rest;
    }
  }
  return bytes.slice(0, end);
}

function isWhole(map: Heatmap | undefined): boolean {
  return map?.cols === HEATMAP_COLS && map.rows === HEATMAP_ROWS && map.cells?.length === CELLS;
}

function unpack(bytes: Uint8Array): Heatmap[] {
  const maps: Heatmap[] = [];
  let at = 0;
  while (at < bytes.length) {
    const cells = new Array<number>(CELLS);
    for (let cell = 0; cell < CELLS; cell++) {
      let hundredths = 0;
      let shift = 0;
      while (bytes[at] >= MORE) {
        hundredths |= (bytes[at++] - MORE) << shift;
        shift += 7;
      }
      cells[cell] = ((hundredths | (bytes[at++] << shift)) >>> 0) / PER_SECOND;
    }
    maps.push({ cols: HEATMAP_COLS, rows: HEATMAP_ROWS, cells });
  }
  return maps;
}
