// The banner above every page: matches whose replay the player didn't save, and how to save them now.
import type { PageBridge } from '../../ipc/page-bridge';
import type { ReplayAlertBanner, ReplayAlertView } from '../../views/replay-alert';
import { button, byId, h } from '../dom';
import { latest } from '../latest';
import { keyedControls, redrawKeepingFocus } from '../shell/keep-focus';

export function initReplayBanner(bridge: PageBridge): void {
  const box = byId('replay-alert');
  const alert = latest<ReplayAlertView>(({ banner }) =>
    redrawKeepingFocus({ ...keyedControls(box), fallback: () => byId('content') }, () =>
      box.replaceChildren(...(banner ? [...lines(banner), dismiss(banner)] : [])),
    ),
  );
  const dismiss = (banner: ReplayAlertBanner) => {
    const control = button('control', banner.dismiss, () => {
      void alert.ask(bridge.dismissReplayAlert).catch(() => {});
    });
    control.dataset.key = 'dismiss';
    return control;
  };
  bridge.onReplayAlert(alert.take);
  void alert.ask(bridge.replayAlert).catch(() => {});
}

function lines({ lines, tip, title }: ReplayAlertBanner): HTMLElement[] {
  const head = h('p', 'replay-alert-title');
  head.append(h('b', '', title));
  return [
    head,
    ...lines.map(line => h('p', 'replay-alert-line small', line)),
    ...(tip ? [h('p', 'replay-alert-tip small soft', `Tip: ${tip}`)] : []),
  ];
}
