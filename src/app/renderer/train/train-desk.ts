// What the parts of the Train page work with.
import type { MechanicId } from '../../../analysis/mechanics/definitions';
import type { MapHandoff } from '../../answers/drills';
import type { PageBridge } from '../../ipc/page-bridge';
import type { WatchMoment } from '../watch-button';
import type { PackStopper } from './pack-stop';

export interface TrainDesk {
  bridge: PageBridge;
  packs: PackStopper;
  watch: WatchMoment;
  /** Answers what kept the plan from beginning. */
  start(mechanic: MechanicId, drillId?: string): Promise<string | undefined>;
  /** A plan began, was marked or ended. */
  planChanged(): void;
  /** Leads to the Custom maps page, which then looks for that map. */
  loadMap(map: MapHandoff): void;
}
