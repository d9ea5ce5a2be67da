// Answers the pages that save files of the player's statistics.
import type { CsvKind } from '../../analysis/reports/csv/match-tables';
import type { AnalysisService } from '../service/analysis-service';
import { CSV_KINDS, type ExportResult } from '../service/export-data';
import type { SaveResult } from '../service/guarded-save';
import { statCsv } from '../service/stat-csv';
import { accept, parseStatScope, record } from './analysis-requests';
import type { AnalysisRequests, DataRequests, HandlerTable } from './channels';

export interface SaveHandlerDeps {
  analysis: Pick<AnalysisService, 'library'>;
  /** Asks the player where the file shall go. */
  saveCsv: (fileName: string, pieces: readonly string[]) => Promise<SaveResult>;
  exportAll: () => Promise<ExportResult>;
}

type Answered = Pick<AnalysisRequests, 'analysis:export-csv'> & DataRequests;

export function createSaveIpcHandlers({
  analysis,
  exportAll,
  saveCsv,
}: SaveHandlerDeps): HandlerTable<Answered> {
  return {
    'analysis:export-csv': async payload => {
      const request = record(payload, 'Invalid export');
      const isKind = (CSV_KINDS as readonly unknown[]).includes(request.kind);
      const kind = accept<CsvKind>(isKind, request.kind, 'Invalid export');
      const file = await statCsv(analysis, kind, parseStatScope(request.scope));
      return file ? saveCsv(file.name, file.pieces) : { saved: false, reason: 'empty' };
    },
    'data:export-all': exportAll,
  };
}
