// The two cards under the open design: building it in UDK, and testing what was built in the game.
import type { CreatorTestStatus, WatchStatus } from '../../creator/creator-status';
import { OFFLINE_LINE } from '../../creator/export/build-text';
import { installLine } from './answers';
import { CREATOR_TEXT } from './texts';

export interface BuildCardView {
  summary: string;
  intro: string;
  links: { id: 'rlmm-guide' | 'rlmm-setup'; label: string }[];
  copy: { which: 'actors' | 'kismet'; label: string }[];
  openFolder: { label: string; enabled: boolean };
  /** Nobody has tried the exported names in UDK yet. */
  unverified?: string;
}

export interface TestCardView {
  heading: string;
  intro: string;
  sample?: { label: string; hint: string };
  run: string;
  /** Once a built map has been picked. */
  pick?: string;
  /** While the running game stands in the way. */
  whenClosed?: string;
  /** How the last install ended. */
  line?: string;
  watch: { label: string; on: boolean; hint: string; stops: string; line?: string };
  whileOpen: { label: string; available: boolean; on: boolean; text: string };
  offline: string;
  openCustomMaps?: string;
}

export function buildCardView({
  exported,
  unverified,
}: {
  exported: boolean;
  unverified: boolean;
}): BuildCardView {
  return {
    summary: CREATOR_TEXT.buildSummary,
    intro: CREATOR_TEXT.buildIntro,
    links: [
      { id: 'rlmm-guide', label: CREATOR_TEXT.linkGuide },
      { id: 'rlmm-setup', label: CREATOR_TEXT.linkSetup },
    ],
    copy: [
      { which: 'actors', label: CREATOR_TEXT.copyActors },
      { which: 'kismet', label: CREATOR_TEXT.copyKismet },
    ],
    openFolder: { label: CREATOR_TEXT.openFolder, enabled: exported },
    ...(unverified && { unverified: CREATOR_TEXT.unverified }),
  };
}

export interface TestCardInput {
  /** Of the open design. */
  designId: string;
  /** A sample map comes with the app. */
  sample: boolean;
  os: string;
  test: CreatorTestStatus;
  /** The app has its Custom maps page. */
  customMaps: boolean;
}

export function testCardView({ customMaps, designId, os, sample, test }: TestCardInput): TestCardView {
  const last = test.last?.designId === designId ? test.last.result : undefined;
  const isPending = test.pending === designId;
  const line = isPending
    ? installLine({ ok: false, error: 'waiting-for-close' }, os)
    : last && installLine(last, os);
  const waitsForPlayer = !isPending && last?.ok === false && last.error === 'game-running';
  const watch = test.watch?.designId === designId ? test.watch : undefined;
  const { available, on } = test.whileOpen;
  return {
    heading: CREATOR_TEXT.testHeading,
    intro: CREATOR_TEXT.testIntro,
    ...(sample && { sample: { label: CREATOR_TEXT.trySample, hint: CREATOR_TEXT.sampleHint } }),
    run: CREATOR_TEXT.testRun,
    ...(test.picked.includes(designId) && { pick: CREATOR_TEXT.testPick }),
    ...(waitsForPlayer && { whenClosed: CREATOR_TEXT.whenClosed }),
    ...(line && { line }),
    watch: {
      label: CREATOR_TEXT.watchLabel,
      on: watch !== undefined,
      hint: CREATOR_TEXT.watchHint,
      stops: CREATOR_TEXT.watchStops,
      ...(watch && { line: watchLine(watch, os) }),
    },
    whileOpen: {
      label: CREATOR_TEXT.whileOpenLabel,
      available,
      on,
      text: available ? CREATOR_TEXT.whileOpenExplain : CREATOR_TEXT.whileOpenUnavailable,
    },
    offline: OFFLINE_LINE,
    ...(customMaps && { openCustomMaps: CREATOR_TEXT.openCustomMaps }),
  };
}

function watchLine({ file, last, since, state }: WatchStatus, os: string): string {
  if (state === 'waiting-for-close') {
    return `Rocket League is running: Veldane reinstalls ${file} when it closes.`;
  }
  const line = `Watching ${file} since ${timeLabel(since)}.`;
  const ended = last && installLine(last.result, os);
  return ended ? `${line} Last reinstall at ${timeLabel(last.at)}: ${ended}` : line;
}

/** Such as "09:05", as the player's computer writes it. */
function timeLabel(iso: string): string {
  const time = new Date(iso);
  return Number.isNaN(time.getTime())
    ? ''
    : time.toLocaleTimeString([], { hour: '2-digit', minute: '2-digit' });
}
