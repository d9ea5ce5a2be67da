// The game's playlists by id.

export interface Playlist {
  name: string;
  ranked: boolean;
}

const RANKED = {
  10: 'Ranked Duel',
  11: 'Ranked Doubles',
  12: 'Ranked Solo Standard',
  13: 'Ranked Standard',
  27: 'Ranked Hoops',
  28: 'Ranked Rumble',
  29: 'Ranked Dropshot',
  30: 'Ranked Snow Day',
};
const CASUAL = {
  1: 'Duel',
  2: 'Doubles',
  3: 'Standard',
  4: 'Chaos',
  6: 'Private Match',
  7: 'Season',
  8: 'Exhibition',
  9: 'Training',
  15: 'Snow Day',
  16: 'Rocket Labs',
  17: 'Hoops',
  18: 'Rumble',
  19: 'Workshop',
  22: 'Custom Tournament',
  23: 'Dropshot',
  24: 'Local Match',
  26: 'FaceIt',
  31: 'Ghost Hunt',
  32: 'Beach Ball',
  33: 'Spike Rush',
  34: 'Tournament',
  35: 'Rocket Labs',
  37: 'Dropshot Rumble',
  38: 'Heatseeker',
  41: 'Boomer Ball',
  43: 'Heatseeker Doubles',
  44: 'Winter Breakaway',
  46: 'Gridiron',
  47: 'Super Cube',
  48: 'Tactical Rumble',
  49: 'Spring Loaded',
  50: 'Speed Demon',
  52: 'Gotham City Rumble',
  54: 'Knockout',
  92: 'Event mode',
};

export const PLAYLISTS: ReadonlyMap<number, Playlist> = new Map([
  ...playlists(RANKED, true),
  ...playlists(CASUAL, false),
]);

/** The matchmade playlists whose replays are worth a reminder to save them. */
export const REMINDER_PLAYLISTS: ReadonlySet<unknown> = new Set([
  1, 2, 3, 4, 10, 11, 12, 13, 15, 17, 18, 23, 27, 28, 29, 30, 34,
]);

/** A playlist's name and kind, also for one that the table doesn't know. */
export function playlistOf(id: number | null): Playlist {
  if (id === null) return { name: 'Unknown', ranked: false };
  return PLAYLISTS.get(id) ?? { name: `Playlist ${id}`, ranked: false };
}

/** Players per team where the playlist fixes it. */
export function playlistTeamSize(id: number | null): number | null {
  switch (id) {
    case 1:
    case 10:
      return 1;
    case 2:
    case 11:
      return 2;
    case 3:
    case 12:
    case 13:
      return 3;
    case 4:
      return 4;
    default:
      return null;
  }
}

function playlists(names: Record<number, string>, ranked: boolean): [number, Playlist][] {
  return Object.entries(names).map(([id, name]) => [Number(id), { name, ranked }]);
}
