// What the page asks the player before the game's folder changes.

import type { SlotFile } from '../../../custom-maps/custom-maps-status';
import type { Question } from '../../question';
import { arenaName, sizeText } from './names';

export function firstLoadQuestion(os: 'windows' | 'linux'): Question {
  return {
    title: 'Before your first custom map',
    facts: [
      'Veldane changes one game file: the arena you load the map into.',
      "It's undone when you unload, and when Veldane closes.",
      'Play loaded maps offline only (Free Play, Exhibition, LAN) with anti-cheat off. Unload before going online.',
      "If anything goes wrong, Repair or your launcher's Verify puts the original back.",
    ],
    ...(os === 'windows' && {
      extra:
        "On Windows, Veldane asks once for permission to change the game's map folder. After that, programs you run can change that folder too; Undo the grant puts it back.",
    }),
    ok: 'I understand',
  };
}

export function changeTargetQuestion(map: string, target: string): Question {
  return {
    title: `Unload ${map} and switch to ${arenaName(target)}?`,
    ok: 'Unload and switch',
  };
}

export function adoptQuestion({ bytes, sha256, target }: SlotFile): Question {
  return {
    title: 'Use the current file as the original?',
    facts: [
      `Veldane will treat the game's current ${arenaName(target)} file as the original from now on. Only do this right after Verify in your launcher.`,
    ],
    extra: `File hash ${sha256} (${sizeText(bytes)}).`,
    ok: 'Use this file',
  };
}
