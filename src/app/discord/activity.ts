// What friends see on Discord of what the player does in the app. Never a rank, a number, a replay or an opponent.

/** What decides on it. */
export interface PlayerDoes {
  /** The app's window can be seen. */
  windowOpen: boolean;
  /** The page that is open in it. */
  tab: string | undefined;
  inMatch: boolean;
  replayAlerts: boolean;
  customMapLoaded: boolean;
  analyzing: boolean;
}

export interface ActivityLines {
  details: string;
  state?: string;
  /** Shows that the app watches a match. */
  live?: true;
}

const TAB_LINES = new Map([
  ['coaching', 'Going over coaching notes'],
  ['matches', 'Reviewing a replay'],
  ['review', 'Reviewing a replay'],
  ['stats', 'Checking stats'],
  ['trends', 'Checking stats'],
  ['progress', 'Checking stats'],
  ['mechanics', 'Working on mechanics'],
  ['train', 'Training'],
]);
const OTHER_TAB = 'In the menus';

/** Undefined when there is nothing to show. */
export function activityLines(player: PlayerDoes): ActivityLines | undefined {
  if (player.inMatch && player.replayAlerts) return { details: 'In a Rocket League match', live: true };
  if (!player.windowOpen) return undefined;
  const details = TAB_LINES.get(player.tab ?? '') ?? OTHER_TAB;
  if (player.customMapLoaded) return { details, state: 'Custom map loaded' };
  return { details, ...(player.analyzing && { state: 'Analyzing replays' }) };
}

/** An activity as Discord takes it. */
export type DiscordActivity = ReturnType<typeof discordActivity>;

/** Discord's own name for "Playing". */
const PLAYING = 0;

/** `since` is when the player was first seen, in ms. Without an address there is no button. */
export function discordActivity({ details, live, state }: ActivityLines, since: number, buttonUrl: string) {
  return {
    type: PLAYING,
    details,
    ...(state && { state }),
    timestamps: { start: since },
    assets: {
      large_image: 'veldane_logo',
      large_text: 'RL Veldane: coaching from your Rocket League replays',
      ...(live && { small_image: 'live_dot', small_text: 'Replay alerts on' }),
    },
    ...(buttonUrl && { buttons: [{ label: 'Get Veldane', url: buttonUrl }] }),
  };
}
