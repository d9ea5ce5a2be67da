import { expect, test, vi } from 'vitest';
import { readViewerSettings } from '../../../analysis/library/settings/viewer-settings';
import { ViewerChoices } from './viewer-choices';

const SAVED = { ...readViewerSettings({}), effectConeCars: { rival: true } };

test('a choice made before the saved ones are read is laid over them', async () => {
  const setViewerSettings = vi.fn(async () => {});
  const choices = new ViewerChoices({ viewerSettings: async () => SAVED, setViewerSettings });
  const reading = choices.read();
  choices.change(settings => ({ ...settings, playbackCamera: 'top' }));
  expect(setViewerSettings).not.toHaveBeenCalled();
  await reading;
  expect(setViewerSettings.mock.calls).toEqual([[{ ...SAVED, playbackCamera: 'top' }]]);
});

test('saved choices that can not be read are never replaced', async () => {
  const setViewerSettings = vi.fn(async () => {});
  const viewerSettings = () => Promise.reject(new Error('unreadable'));
  const choices = new ViewerChoices({ viewerSettings, setViewerSettings });
  choices.change(settings => ({ ...settings, playbackCamera: 'top' }));
  await choices.read();
  choices.change(settings => ({ ...settings, playbackCamera: 'free' }));
  expect(choices.settings.playbackCamera).toBe('free');
  expect(setViewerSettings).not.toHaveBeenCalled();
});
