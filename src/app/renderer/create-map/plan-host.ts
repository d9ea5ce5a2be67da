// The place of the 3D plan on the page. Its script is large, and is loaded once a design is open.
import type { MapDesign } from '../../creator/design';
import { byId, h } from '../dom';
import type { Planner, PlannerCalls } from './plan/planner';

const NO_PLAN = "The 3D plan can't start on this PC. Your designs are still here, and Export still works.";
const LABEL =
  '3D plan of the arena. Select pieces with the mouse here, or with the keyboard in Pieces in this design.';

type Shown = [design: MapDesign, selection: readonly string[], warned: readonly string[]];

export class PlanHost {
  planner: Planner | undefined;
  private readonly host = byId('creator-canvas');
  private shown: Shown | undefined;
  private hasFailed = false;

  constructor(private readonly calls: PlannerCalls) {}

  show(...shown: Shown): void {
    const isStarting = this.shown !== undefined && !this.planner;
    this.shown = shown;
    if (this.planner) this.planner.setDesign(...shown);
    else if (!isStarting && !this.hasFailed) void this.start();
  }

  close(): void {
    this.planner?.dispose();
    this.planner = undefined;
    this.shown = undefined;
  }

  private async start(): Promise<void> {
    try {
      const { Planner } = await import('./plan/planner');
      if (!this.shown || this.planner) return;
      this.planner = new Planner(this.host, LABEL, this.calls);
      this.planner.setDesign(...this.shown);
    } catch {
      this.hasFailed = true;
      this.host.replaceChildren(h('p', 'soft', NO_PLAN));
    }
  }
}
