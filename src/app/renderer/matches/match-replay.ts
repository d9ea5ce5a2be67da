// The open match in the 3D viewer, inside its Replay tab.
import type { PageBridge } from '../../ipc/page-bridge';
import { byId, h } from '../dom';
import { returnNav } from '../shell/return-ui';
import type { ReplayViewer } from '../viewer/viewer';
import { webglAvailable } from '../viewer/webgl';

const NO_WEBGL = "3D needs WebGL, which isn't available on this PC. Use ▶ Watch for the 2D top-down view.";

interface Open {
  matchId: string;
  /** The viewer's "Close" leads back to the page that the player came from. */
  leadsBack: boolean;
  /** Missing while its script loads. */
  viewer?: ReplayViewer;
}

export class MatchReplay {
  private open: Open | undefined;

  constructor(private readonly bridge: PageBridge) {}

  /** Keeps a viewer that already shows this match. */
  async show(matchId: string): Promise<void> {
    const leadsBack = returnNav.pending !== undefined;
    if (this.open?.matchId === matchId && this.open.leadsBack === leadsBack) return;
    this.close();
    const box = byId('match-viewer');
    if (!webglAvailable()) {
      box.replaceChildren(h('p', 'soft', NO_WEBGL));
      return;
    }
    const open: Open = { matchId, leadsBack };
    this.open = open;
    const { ReplayViewer } = await import('../viewer/viewer');
    if (this.open !== open) return;
    const onClose = leadsBack ? () => this.closed(open) : undefined;
    open.viewer = new ReplayViewer(this.bridge, { matchId, onClose });
    box.replaceChildren(open.viewer.element);
  }

  close(): void {
    const { open } = this;
    // Forgotten first: what closes now was not closed by the player.
    this.open = undefined;
    open?.viewer?.close();
    byId('match-viewer').replaceChildren();
  }

  private closed(open: Open): void {
    if (this.open !== open) return;
    this.open = undefined;
    returnNav.back();
  }

  /** While something covers the page. */
  setSuspended(isSuspended: boolean): void {
    this.open?.viewer?.setSuspended(isSuspended);
  }
}
