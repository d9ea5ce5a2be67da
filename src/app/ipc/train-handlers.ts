// Answers the Train page. It names drills by their ids: what is copied or opened comes from the catalog alone.
import { type Drill, type MapDrill, OWN_SHEET_ID } from '../../analysis/coaching/training/drill';
import { drillById } from '../../analysis/coaching/training/drill-catalog';
import { plannable } from '../../analysis/coaching/training/training-plan';
import { coachingSourceUrl, mapPageUrl, workshopUrl } from '../../shared/outside-links';
import type { Training } from '../service/training';
import { parseDrillId, parseFilter, parseStartRequest, record } from './analysis-requests';
import type { AnalysisRequests, HandlerTable } from './channels';
import { expectNothing, IpcInputError } from './input-error';

export interface TrainHandlerDeps {
  training: Training;
  copyText: (text: string) => void;
  /** Takes checked addresses alone. */
  openExternal: (url: string) => Promise<void>;
  confirmDeleteHistory: () => Promise<boolean>;
}

type Answered = Pick<
  AnalysisRequests,
  | ('analysis:train-weaknesses' | 'analysis:train-plan' | 'analysis:progress-plan')
  | ('analysis:train-copy-code' | 'analysis:train-open-source' | 'analysis:train-open-map')
  | ('analysis:train-start-plan' | 'analysis:train-stop-plan' | 'analysis:train-report')
  | 'analysis:delete-history'
>;

export function createTrainIpcHandlers(deps: TrainHandlerDeps): HandlerTable<Answered> {
  const { confirmDeleteHistory, copyText, openExternal, training } = deps;
  const drillOf = (payload: unknown): Drill => {
    const drill = drillById(training.drills, parseDrillId(payload));
    if (!drill) throw new IpcInputError('Unknown drill');
    return drill;
  };
  /** Answers whether there was a page to open. */
  const openPage = async (url: string | undefined): Promise<boolean> => {
    if (url !== undefined) await openExternal(url);
    return url !== undefined;
  };
  return {
    'analysis:train-weaknesses': payload => training.weaknesses(parseFilter(payload)),
    'analysis:train-plan': payload => training.planPage(parseFilter(payload)),
    'analysis:progress-plan': payload => {
      expectNothing(payload);
      return training.progress();
    },

    'analysis:train-copy-code': payload => {
      const drill = drillOf(payload);
      if (!('code' in drill)) throw new IpcInputError('Unknown drill');
      copyText(drill.code);
      return true;
    },
    'analysis:train-open-source': payload => {
      const drill = drillOf(payload);
      return openPage('source' in drill ? coachingSourceUrl(drill.source) : undefined);
    },
    'analysis:train-open-map': payload => {
      const { drillId, target } = record(payload, 'Invalid map', ['drillId', 'target']);
      if (target !== 'workshop' && target !== 'page') throw new IpcInputError('Invalid map');
      const map = drillById(training.drills, parseDrillId(drillId));
      if (map?.kind !== 'workshop') throw new IpcInputError('Unknown map');
      return openPage(addressOf(map, target));
    },

    'analysis:train-start-plan': payload => {
      const request = parseStartRequest(payload, plannable);
      if (request.drillId !== undefined && request.drillId !== OWN_SHEET_ID) {
        const { kind, mechanics } = drillOf(request.drillId);
        if (kind === 'workshop' || !mechanics.includes(request.mechanic)) {
          throw new IpcInputError('Unknown drill');
        }
      }
      return training.start(request);
    },
    'analysis:train-stop-plan': payload => {
      expectNothing(payload);
      return training.stop();
    },
    'analysis:train-report': payload => {
      expectNothing(payload);
      return training.markToday();
    },

    'analysis:delete-history': async () => {
      if (!(await confirmDeleteHistory())) return { deleted: false };
      await training.deleteHistory();
      return { deleted: true };
    },
  };
}

function addressOf({ page, workshopId }: MapDrill, target: 'workshop' | 'page'): string | undefined {
  return target === 'workshop' ? workshopUrl(workshopId) : mapPageUrl(page);
}
