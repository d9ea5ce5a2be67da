// How the notes over the game stand, in the words of the settings page.
import type { DisplayMode } from '../../game/display-mode';
import type { HomeNoteKind } from './overlay-settings';

/** A field that doesn't apply is absent. */
export interface OverlayStatus {
  displayMode: DisplayMode;
  feed: FeedState;
  message?: string;
  /** Which keys save a replay. */
  binding?: string;
  /** Stands above every page until it is dismissed. */
  homeNote?: { kind: HomeNoteKind; text: string };
  /** In a test launch with the gallery: the name of the sample that shows, empty before the first. */
  sample?: string;
}

export const STATUS_TEXT = {
  on: 'Shows a small note over the game after a match, in Borderless or Windowed. It never takes focus or makes a sound.',
  fullscreen:
    "Rocket League is in Fullscreen, so the note can't show over the game. Windows doesn't let other apps draw over a Fullscreen game. To see it, open Rocket League's Settings › Video and set Display Mode to Borderless. The banner in Veldane still works.",
  unknown:
    "Veldane couldn't read Rocket League's display mode. The note over the game works in Borderless or Windowed.",
  recordingOff:
    'The note over the game needs match recording. Turn on Record every match under Game & replays.',
  needsRestart: 'Restart Rocket League once for the note over the game.',
  stale: 'Waiting for the game. If the Veldane Uploader is open, update it.',
  linux: 'Over-the-game notes are Windows only. The banner in Veldane still works.',
};

export const NOTE_TEXT: Record<HomeNoteKind, string> = {
  'fullscreen-note': STATUS_TEXT.fullscreen,
  'recording-offer': 'The note over the game needs match recording.',
};

/** What the app hears of the game. "off" while the game isn't running. */
export type FeedState = 'recording-off' | 'needs-restart' | 'off' | 'stale' | 'ok';

export interface OverlayCondition {
  enabled: boolean;
  linux: boolean;
  feed: FeedState;
  displayMode: DisplayMode;
}

/** Undefined while the player doesn't want the notes. */
export function statusLine({ displayMode, enabled, feed, linux }: OverlayCondition): string | undefined {
  if (!enabled) return undefined;
  if (linux) return STATUS_TEXT.linux;
  if (feed === 'recording-off') return STATUS_TEXT.recordingOff;
  if (feed === 'needs-restart') return STATUS_TEXT.needsRestart;
  if (displayMode === 'fullscreen') return STATUS_TEXT.fullscreen;
  if (feed === 'stale') return STATUS_TEXT.stale;
  return displayMode === 'unknown' ? STATUS_TEXT.unknown : STATUS_TEXT.on;
}
