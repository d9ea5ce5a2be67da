// How it stands with the player's Discord profile, in the words of the settings page.

export const STATUS_TEXT = {
  ready: 'Showing on Discord.',
  waiting: "Discord isn't open. Veldane shows up when it is.",
  off: 'Off. Veldane sends nothing to Discord, but Discord may still show a game called VELDANE while Veldane runs.',
  refused: "Discord didn't accept Veldane. It tries again next time Veldane starts.",
};

export interface PresenceView {
  /** False in a build that Discord doesn't know. */
  available: boolean;
  enabled: boolean;
  status: keyof typeof STATUS_TEXT;
}
