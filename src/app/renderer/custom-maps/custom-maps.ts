// The Custom maps page: getting a map into the game's training arena, and the game's own arena back.

import { LINKS, MAPS_MAIL } from '../../../shared/addresses';
import type {
  ChangeAnswer,
  CustomMapsStatus,
  ImportRequestAnswer,
} from '../../custom-maps/custom-maps-status';
import type { PageBridge } from '../../ipc/page-bridge';
import { FAILED, importMessage, type MapChange, opMessage } from '../../views/custom-maps/answers';
import { namesFolderButton } from '../../views/custom-maps/permission';
import {
  adoptQuestion,
  changeTargetQuestion,
  firstLoadQuestion,
  OFFLINE_ONLY,
} from '../../views/custom-maps/questions';
import type { MapHandoff } from '../../views/drills';
import { byId } from '../dom';
import { keyedControls, redrawKeepingFocus } from '../shell/keep-focus';
import { focusPlace, onTabChange, showTab } from '../shell/navigation';
import { ask } from './ask';
import { control } from './controls';
import { type PageState, pageDrawing } from './draw-page';

const PAGE = 'custom-maps';
const MAKER_SITE = new URL(LINKS.customMapsCorbenna).host;

/** Answers how another page sends the player here with a map to look for. */
export function initCustomMapsUi(bridge: PageBridge): (handoff: MapHandoff) => void {
  const view = byId('view-custom-maps');
  byId('custom-maps-first-step').textContent =
    `1. Get a map: download one from ${MAKER_SITE}, or subscribe on the Steam Workshop.`;
  control('site:corbenna').textContent = `Open ${MAKER_SITE}`;
  byId('custom-maps-removal').textContent =
    `A map maker who wants their site taken off this page can write to ${MAPS_MAIL}.`;
  byId('custom-maps-offline').textContent = OFFLINE_ONLY;
  const message = byId('custom-maps-message');
  const drawPage = pageDrawing();
  const focus = { ...keyedControls(view), fallback: () => message };
  let status: CustomMapsStatus | undefined;
  const shown: Omit<PageState, 'status'> = { isAccessKnown: false };
  /** The map whose load waits for a permission. */
  let pendingLoad: string | undefined;
  let isChanging = false;

  const draw = () => {
    if (status) redrawKeepingFocus(focus, () => drawPage({ ...shown, status: status! }));
  };
  const take = (newest: CustomMapsStatus) => {
    status = newest;
    draw();
  };
  const say = (text: string, isGood?: boolean) => {
    message.textContent = text;
    message.className = isGood === undefined ? '' : `status ${isGood ? 'ok' : 'warn'}`;
    control('choose-folder:message').hidden = !namesFolderButton(text);
  };

  /** Changes come one after the other: what is pressed meanwhile does nothing. */
  const run = async <Answer extends { status: CustomMapsStatus }>(
    request: () => Promise<Answer>,
    told: (answer: Answer) => void,
  ): Promise<Answer | undefined> => {
    if (isChanging) return void draw();
    isChanging = true;
    view.ariaBusy = 'true';
    try {
      const answer = await request();
      status = answer.status;
      told(answer);
      return answer;
    } catch {
      say(FAILED, false);
    } finally {
      isChanging = false;
      view.ariaBusy = null;
      draw();
    }
  };
  const change = (op: MapChange, request: () => Promise<ChangeAnswer>) =>
    run(request, answer => say(opMessage(op, answer), answer.ok));
  const save = (request: () => Promise<CustomMapsStatus>) =>
    run(
      async () => ({ status: await request() }),
      () => say(''),
    );

  const load = async (sha256: string) => {
    if (!status || isChanging) return;
    const isFirst = !status.firstLoadConfirmed;
    if (isFirst && !(await ask(firstLoadQuestion(status.os)))) return;
    const answer = await change('load', () => bridge.customMapsLoad(sha256, isFirst));
    if (answer) pendingLoad = !answer.ok && answer.error === 'needs-grant' ? sha256 : undefined;
  };
  const grant = async () => {
    const answer = await change('grant', bridge.customMapsGrant);
    if (!answer?.ok || !pendingLoad) return;
    const sha256 = pendingLoad;
    pendingLoad = undefined;
    await load(sha256);
  };
  const adopt = async () => {
    const answer = await bridge.customMapsAdoptStock().catch(() => undefined);
    if (!answer) return;
    if (answer.ok || !answer.confirm) {
      say(opMessage('adopt', answer), answer.ok);
      return take(answer.status);
    }
    const { confirm } = answer;
    if (!(await ask(adoptQuestion(confirm)))) return;
    await change('adopt', () => bridge.customMapsAdoptStock(confirm.sha256));
  };
  const changeTarget = async (target: string) => {
    if (isChanging) return draw();
    const loaded = status?.state === 'loaded' && status.loaded;
    if (loaded && !(await ask(changeTargetQuestion(loaded.name, target)))) return draw();
    await change('target', () => bridge.customMapsSetTarget(target));
  };

  const takeImport = (request: () => Promise<ImportRequestAnswer>) =>
    run(request, answer => {
      if (answer.ok) shown.handoff = undefined;
      const { choices, token } = answer.ok ? {} : answer;
      shown.zip = choices && token ? { choices, token } : undefined;
      say(importMessage(answer), answer.ok);
    });
  const importFrom = (source: 'file' | { workshopId: string }) => {
    const { credit, name } = shown.handoff ?? {};
    return takeImport(() => bridge.customMapsImport({ source, name, credit }));
  };
  const openWorkshop = async () => {
    try {
      shown.workshop = (await bridge.customMapsWorkshopList()).items;
      draw();
    } catch {
      say(FAILED, false);
    }
  };

  /** By the first word of a control's key; the rest says of which map, site or name it is. */
  const actions: Record<string, (of: string) => unknown> = {
    allow: grant,
    adopt,
    'choose-folder': () => change('install', bridge.customMapsChooseInstall),
    unload: () => change('unload', bridge.customMapsUnload),
    repair: () => change('repair', bridge.customMapsRepair),
    site: site => bridge.customMapsOpenSite(site).catch(() => {}),
    'choose-file': () => importFrom('file'),
    'workshop-open': openWorkshop,
    workshop: workshopId => importFrom({ workshopId }),
    choice: name => {
      const token = shown.zip?.token;
      return token && takeImport(() => bridge.customMapsImportChoice(token, name));
    },
    load,
    forget: sha256 => save(() => bridge.customMapsForget(sha256)),
    'textures-install': () => change('textures-install', () => bridge.customMapsTextures('install')),
    'textures-remove': () => change('textures-remove', () => bridge.customMapsTextures('remove')),
    ungrant: () => change('ungrant', bridge.customMapsUngrant),
  };
  view.addEventListener('click', ({ target }) => {
    const [action, ...of] = (target as Element).closest('button')?.dataset.key?.split(':') ?? [];
    actions[action]?.(of.join(':'));
  });
  byId('custom-maps-rename').addEventListener('submit', event => {
    event.preventDefault();
    const staged = status?.staged;
    const name = control<HTMLInputElement>('rename-name').value;
    const credit = control<HTMLInputElement>('rename-credit').value;
    if (staged) save(() => bridge.customMapsRename(staged.sha256, name, credit));
  });
  const install = control<HTMLSelectElement>('install');
  install.addEventListener('change', () => {
    const copy = status?.installs.find(({ id }) => id === install.value);
    if (copy) change('install', () => bridge.customMapsSetActiveInstall(copy.platform, copy.root));
  });
  const target = control<HTMLSelectElement>('target');
  target.addEventListener('change', () => changeTarget(target.value));
  const restore = control<HTMLInputElement>('restore');
  restore.addEventListener('change', () => save(() => bridge.customMapsSetRestoreOnExit(restore.checked)));
  byId('custom-maps-sample-next').addEventListener('click', async () => {
    const sample = await bridge.customMapsTestSample().catch(() => undefined);
    if (!sample) return;
    Object.assign(shown, { isAccessKnown: true, workshop: sample.workshop, zip: undefined });
    say(sample.message ?? '');
    take(sample.status);
  });

  const isSample = () => status?.gallery !== undefined;
  bridge.onCustomMapsChanged(newest => {
    if (!isSample()) take(newest);
  });
  bridge.customMapsStatus().then(take, () => {});
  // The game's folder is only tried once the player comes here.
  onTabChange(async tab => {
    if (tab !== PAGE) return;
    const newest = await bridge.customMapsCheckAccess().catch(() => undefined);
    if (!newest) return;
    shown.isAccessKnown = true;
    if (!isSample()) take(newest);
  });

  return ({ credit, name, workshopId }) => {
    shown.handoff = { name, credit, workshopId };
    showTab(PAGE);
    focusPlace(view.querySelector('h1')!);
    if (workshopId && status?.workshopFound) openWorkshop();
    draw();
  };
}
