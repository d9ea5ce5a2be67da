// Builds the player's training over the analysis, with its plans beside the match history.
import { dirname, join } from 'node:path';
import { shippedCatalog } from '../../../analysis/coaching/training/drill-catalog';
import { PlanStore, TRAINING_FILE } from '../../../analysis/coaching/training/plan-store';
import type { AnalysisService } from '../../service/analysis-service';
import { Training } from '../../service/training';
import type { CoachLayout } from '../data-folders';
import type { AppLog } from '../diagnostics/app-log';

export interface TrainingSetup {
  analysis: AnalysisService;
  layout: CoachLayout;
  log: AppLog;
  /** Adds a line to the player's activity list. */
  note: (text: string) => void;
}

export function createTraining({ analysis, layout, log, note }: TrainingSetup): Training {
  const warn = (text: string) => log.write('warn', text);
  const plans = new PlanStore(join(dirname(layout.cacheDir), TRAINING_FILE), warn);
  return new Training({ analysis, plans, drills: shippedCatalog(warn), log: note });
}
