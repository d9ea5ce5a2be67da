// Answers the Check moments page: shows the review sets, and saves a verdict.
import { isMomentId, isSetId, isVerdict } from '../review/review-set';
import { type ReviewReplay, type ReviewView, replayFinder, reviewView } from '../review/review-view';
import { SetFolder } from '../review/set-folder';
import { isNote, ReviewFullError, readVerdicts, saveVerdict } from '../review/verdicts';
import type { HandlerTable, ReviewRequests } from './channels';
import { fieldsOf, IpcInputError } from './payload';

export interface ReviewHandlerDeps {
  /** The review folder. Undefined where the app has no folder for its data. */
  dir: string | undefined;
  /** The analysed replays as of now. */
  replays(): ReviewReplay[];
  /** Whether replays are still being read. */
  scanning(): boolean;
}

const REVIEW_FULL =
  "This answer wasn't saved: the review file is full. The answers saved so far are safe. Making room means collecting them and then moving the full file aside by hand.";

export function createReviewIpcHandlers({
  dir,
  replays,
  scanning,
}: ReviewHandlerDeps): HandlerTable<ReviewRequests> {
  const folder = dir === undefined ? null : new SetFolder(dir);
  const load = () => folder?.load() ?? { sets: [], problems: [] };

  const view = ({ sets, problems } = load()): ReviewView => {
    const saved = dir !== undefined && sets.length > 0 ? readVerdicts(dir) : null;
    return reviewView({
      sets,
      verdicts: saved?.verdicts ?? new Map(),
      findReplay: replayFinder(sets.length > 0 ? replays() : []),
      scanning: scanning(),
      problems: [...problems, ...(saved?.problem ? [saved.problem] : [])],
    });
  };

  return {
    'review:sets': payload => {
      if (payload !== undefined) throw new IpcInputError('Unexpected request');
      return view();
    },
    'review:save-verdict': payload => {
      const { setId, momentId, verdict, note } = parseVerdictRequest(payload);
      const loaded = load();
      const set = loaded.sets.find(({ id }) => id === setId);
      const moment = set?.moments.find(({ id }) => id === momentId);
      if (dir === undefined || !set || !moment) throw new IpcInputError('Unknown review moment');
      if (!set.verdicts.includes(verdict)) {
        throw new IpcInputError('That verdict is not offered for this set');
      }
      if (!replayFinder(replays())(moment)) throw new IpcInputError("This moment can't be reviewed here");
      const { claim, replaySeconds } = moment;
      const judged = () => {
        const { sets, ...rest } = view(loaded);
        return { ...rest, sets: sets.filter(({ id }) => id === setId) };
      };
      const at = new Date().toISOString();
      try {
        saveVerdict(dir, setId, momentId, { verdict, note, at, claim, replaySeconds });
      } catch (error) {
        if (error instanceof ReviewFullError) return { ...judged(), refused: REVIEW_FULL };
        throw new IpcInputError("Couldn't save the verdict: the review folder couldn't be written.");
      }
      return judged();
    },
  };
}

function parseVerdictRequest(payload: unknown) {
  const known = ['setId', 'momentId', 'verdict', 'note'];
  const { setId, momentId, verdict, note = '' } = fieldsOf(payload, 'Invalid verdict', known);
  if (!isSetId(setId)) throw new IpcInputError('Invalid review set');
  if (!isMomentId(momentId)) throw new IpcInputError('Invalid moment');
  if (!isVerdict(verdict)) throw new IpcInputError('Invalid verdict');
  if (!isNote(note)) throw new IpcInputError('Invalid note');
  return { setId, momentId, verdict, note };
}
