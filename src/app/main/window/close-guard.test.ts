import { expect, test } from 'vitest';
import type { BusyReason } from '../../../uploader/uploader-state';
import { closeGuard } from './close-guard';

/** A window that can be asked to close, and what happened on the way. */
function window() {
  const state = {
    sessionEnding: false,
    unsaved: false,
    mapLoaded: false,
    busy: undefined as BusyReason | undefined,
    answer: 'Wait',
    closed: false,
    log: [] as unknown[],
  };
  let answerSave = (_mayClose: boolean) => {};
  let finishRestore = (_failure?: Error) => {};
  const close = () => {
    const event = new Event('close', { cancelable: true });
    guard(event);
    state.closed = !event.defaultPrevented;
  };
  const guard = closeGuard({
    sessionEnding: () => state.sessionEnding,
    hasUnsaved: () => state.unsaved,
    save: () =>
      new Promise(resolve => {
        state.log.push('save');
        answerSave = mayClose => {
          state.unsaved = !mayClose;
          resolve(mayClose);
        };
      }),
    needsRestore: () => state.mapLoaded,
    restore: () =>
      new Promise((resolve, reject) => {
        state.log.push('restore');
        finishRestore = failure => {
          state.mapLoaded = !!failure;
          if (failure) reject(failure);
          else resolve('ok');
        };
      }),
    restored: outcome => void state.log.push(outcome),
    busy: () => state.busy,
    askNow: ({ title, buttons }) => {
      state.log.push(title);
      return buttons.indexOf(state.answer);
    },
    close,
    stay: () => void state.log.push('stay'),
  });
  const restoreEnds = async (failure?: Error) => {
    finishRestore(failure);
    await new Promise(resolve => setImmediate(resolve));
  };
  const saveEnds = async (mayClose: boolean) => {
    answerSave(mayClose);
    await new Promise(resolve => setImmediate(resolve));
  };
  return { state, close, restoreEnds, saveEnds };
}

test('a window with nothing to do closes', () => {
  const { state, close } = window();
  close();
  expect(state).toMatchObject({ closed: true, log: [] });
});

test('an unsaved design is saved before anything else; a player who would lose it may stay', async () => {
  const { state, close, restoreEnds, saveEnds } = window();
  Object.assign(state, { unsaved: true, mapLoaded: true });
  close();
  close();
  await saveEnds(false);
  expect(state).toMatchObject({ closed: false, log: ['save', 'stay'] });
  close();
  await saveEnds(true);
  await restoreEnds();
  expect(state).toMatchObject({ closed: true, log: ['save', 'stay', 'save', 'restore', 'ok'] });
});

test('a loaded map is put back first, then the window closes by itself', async () => {
  const { state, close, restoreEnds } = window();
  state.mapLoaded = true;
  close();
  close();
  expect(state).toMatchObject({ closed: false, log: ['restore'] });
  await restoreEnds();
  expect(state).toMatchObject({ closed: true, log: ['restore', 'ok'] });
});

test('a map that can not be put back holds the window only once', async () => {
  const { state, close, restoreEnds } = window();
  state.mapLoaded = true;
  close();
  const failure = new Error('game runs');
  await restoreEnds(failure);
  expect(state).toMatchObject({ closed: true, log: ['restore', failure] });
});

test('whoever waits for an upload and loads a map again gets it put back again', async () => {
  const { state, close, restoreEnds } = window();
  state.mapLoaded = true;
  state.busy = 'uploading';
  close();
  await restoreEnds();
  expect(state).toMatchObject({ closed: false, log: ['restore', 'ok', 'Upload in progress', 'stay'] });

  state.mapLoaded = true;
  state.busy = undefined;
  close();
  expect(state.closed).toBe(false);
  await restoreEnds();
  expect(state).toMatchObject({ closed: true, mapLoaded: false });
});

test('"Quit anyway" closes during an upload', () => {
  const { state, close } = window();
  Object.assign(state, { busy: 'checking_key', answer: 'Quit anyway' });
  close();
  expect(state).toMatchObject({ closed: true, log: ['Checking your key'] });
});

test('nothing is asked while the system shuts down', () => {
  const { state, close } = window();
  Object.assign(state, { sessionEnding: true, mapLoaded: true, busy: 'uploading' });
  close();
  expect(state).toMatchObject({ closed: true, log: [] });
});
