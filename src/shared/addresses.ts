// Every web address the app knows. Nothing else in the code names a host.

/** The maker's own site; it has no real address yet. */
const MAKER = 'https://veldane.example';
/** The site of a community map maker; it has no real address yet. */
const MAP_MAKER = 'https://corbenna.example';

export const BALLCHASING = 'https://ballchasing.com';
export const BALLCHASING_KEY_PAGE = `${BALLCHASING}/upload`;
export const TRAINING_PACKS = 'https://prejump.com';
export const STEAM_COMMUNITY = 'https://steamcommunity.com';

/** Where the app looks for updates of itself. */
export const UPDATE_FEED = `${MAKER}/veldane/`;
/** The small file that names the newest version. */
export const LATEST_VERSION = `${MAKER}/latest.json`;

/** Where the makers of custom maps can write to. */
export const MAPS_MAIL = `maps@${new URL(MAKER).host}`;

/** The pages that the app offers to open in the player's browser. */
export const LINKS = {
  download: `${MAKER}/download`,
  /** Help and bug reports. */
  discord: `${MAKER}/discord`,
  customMapsCorbenna: `${MAP_MAKER}/maps`,
  customMapsWorkshop: `${STEAM_COMMUNITY}/workshop/browse/?appid=252950`,
  customMapsTextures: 'https://videogamemods.com/rocketleague/mods/workshop-textures/',
  rlmmGuide: 'https://rocketleaguemapmaking.com/',
  /** The community tool that installs UDK and the game's dummy classes. */
  rlmmSetup: 'https://github.com/RocketLeagueMapmaking/UDK_RL_Setup',
} as const;
