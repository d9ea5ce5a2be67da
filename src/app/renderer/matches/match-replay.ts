// The open match in the 3D viewer, inside its Replay tab.
import type { PageBridge } from '../../ipc/page-bridge';
import { byId, h } from '../dom';
import { returnNav } from '../shell/return-ui';
import type { ReplayViewer } from '../viewer/viewer';
import { webglAvailable } from '../viewer/webgl';

const NO_WEBGL = "3D needs WebGL, which isn't available on this PC. Use ▶ Watch for the 2D top-down view.";

interface Shown {
  matchId: string;
  /** The viewer's "Close" leads back to the page that the player came from. */
  leadsBack: boolean;
  /** Nothing when it was closed before its script had loaded. */
  viewer?: Promise<ReplayViewer | undefined>;
}

export class MatchReplay {
  private shown: Shown | undefined;

  constructor(private readonly bridge: PageBridge) {}

  /** Keeps a viewer that already shows this match. */
  show(matchId: string): void {
    const leadsBack = returnNav.pending !== undefined;
    if (this.shown?.matchId === matchId && this.shown.leadsBack === leadsBack) return;
    this.close();
    if (!webglAvailable()) {
      byId('match-viewer').replaceChildren(h('p', 'soft', NO_WEBGL));
      return;
    }
    this.shown = { matchId, leadsBack };
    this.shown.viewer = this.open(this.shown);
  }

  private async open(shown: Shown): Promise<ReplayViewer | undefined> {
    const { ReplayViewer } = await import('../viewer/viewer');
    if (this.shown !== shown) return undefined;
    const { leadsBack, matchId } = shown;
    const onClose = () => {
      // What was forgotten first is not closed by the player.
      if (this.shown !== shown) return;
      this.shown = undefined;
      returnNav.back();
    };
    const viewer = new ReplayViewer(this.bridge, { matchId, ...(leadsBack && { onClose }) });
    byId('match-viewer').replaceChildren(viewer.element);
    return viewer;
  }

  close(): void {
    const { shown } = this;
    this.shown = undefined;
    void shown?.viewer?.then(viewer => viewer?.close());
    byId('match-viewer').replaceChildren();
  }

  /** Gives it the keyboard. */
  async focus(): Promise<void> {
    const viewer = await this.shown?.viewer;
    viewer?.element.focus({ preventScroll: true });
  }

  /** While something covers the page. */
  async setSuspended(isSuspended: boolean): Promise<void> {
    const viewer = await this.shown?.viewer;
    viewer?.setSuspended(isSuspended);
  }
}
