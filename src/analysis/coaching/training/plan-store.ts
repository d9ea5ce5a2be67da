// The player's training plans, in a file of their own beside the match history.
import { rmSync } from 'node:fs';
import { asObject } from '../../../shared/json';
import { SavedFile, setAside } from '../../../shared/saved-file';
import { isTrainingPlan, MAX_REPORTS } from './read-plans';
import { localDay, type PlanOutcome, type PlanSample, type TrainingPlan } from './training-plan';

export const TRAINING_FILE = 'training.json';
const TRAINING_VERSION = 1;
const MAX_PLANS = 100;
const MAX_ERROR_CHARS = 80;

export type NewPlan = Omit<TrainingPlan, 'id' | 'reports' | 'closedAt' | 'outcome'>;

export class PlanStore {
  /** The oldest first. Nobody changes a plan in place, so a change that can't be saved leaves all as it was. */
  private plans: readonly TrainingPlan[] = [];
  private access: 'unread' | 'open' | 'read-only' = 'unread';
  private readonly file: SavedFile<SavedPlans>;

  constructor(
    path: string,
    private readonly log: (text: string) => void = () => {},
    private readonly now: () => number = Date.now,
  ) {
    const empty = { v: TRAINING_VERSION, plans: [] };
    this.file = new SavedFile(path, { parse: plansIn, empty, oneLine: true });
  }

  /** False when a newer version of the app wrote the file, or when nobody can tell what is in it. */
  writable(): boolean {
    if (this.access === 'unread') this.load();
    return this.access === 'open';
  }

  /** The newest first. */
  list(): TrainingPlan[] {
    this.writable();
    return [...this.plans].reverse();
  }

  current(): TrainingPlan | undefined {
    return this.list().find(({ closedAt }) => closedAt === null);
  }

  /**
   * Begins a plan and stops the open one, whose attempts `checkSoFar` tells. Answers false when plans can't be
   * written; like every change, it throws when the file can't be written now.
   */
  start(plan: NewPlan, checkSoFar: (open: TrainingPlan) => PlanSample): boolean {
    if (!this.writable()) return false;
    const open = this.current();
    const stopped = open && closed(open, plan.createdAt, { kind: 'stopped', check: checkSoFar(open) });
    const others = this.plans.map(other => (other === open ? stopped! : other));
    const started = { ...plan, id: this.newId(plan.createdAt), reports: [], closedAt: null, outcome: null };
    this.save([...others, started].sort((a, b) => a.createdAt - b.createdAt).slice(-MAX_PLANS));
    return true;
  }

  /** Answers false when there is no plan to close. */
  close(at: number, outcome: PlanOutcome): boolean {
    return this.changeOpen(plan => closed(plan, at, outcome));
  }

  /** "Did it today", once a day. Answers whether that was noted. */
  report(at: number): boolean {
    const { reports = [] } = this.current() ?? {};
    if (reports.length >= MAX_REPORTS || reports.some(report => localDay(report.at) === localDay(at))) {
      return false;
    }
    return this.changeOpen(plan => ({ ...plan, reports: [...plan.reports, { at, kind: 'did-it' }] }));
  }

  clear(): void {
    rmSync(this.file.path, { force: true });
    this.plans = [];
    this.access = 'open';
  }

  private changeOpen(change: (plan: TrainingPlan) => TrainingPlan): boolean {
    const open = this.current();
    if (!open || !this.writable()) return false;
    this.save(this.plans.map(plan => (plan === open ? change(plan) : plan)));
    return true;
  }

  private newId(createdAt: number): string {
    const id = `plan-${Math.trunc(createdAt)}`;
    const taken = new Set(this.plans.map(plan => plan.id));
    let free = id;
    for (let copy = 2; taken.has(free); copy++) free = `${id}-${copy}`;
    return free;
  }

  private save(plans: readonly TrainingPlan[]): void {
    this.file.change(() => ({ v: TRAINING_VERSION, plans }));
    this.plans = plans;
  }

  private load(): void {
    const { problem, saved, state } = this.file.look();
    // Another program may have the file open: then the next question tries again.
    if (state === 'busy') return;
    if (state === 'damaged') {
      this.setAside(problem);
      return;
    }
    const isNewer = saved.v > TRAINING_VERSION;
    this.plans = saved.plans;
    this.access = isNewer ? 'read-only' : 'open';
    if (isNewer) {
      this.log(
        `The training plans file was written by a newer Veldane (version ${saved.v}), so this one shows no plan and leaves the file as it is.`,
      );
    }
  }

  /** Keeps a file that can't be understood under another name. */
  private setAside(error: unknown): void {
    const reason = error instanceof SyntaxError ? `it is not JSON (${shortened(error)})` : shortened(error);
    const problem = `The training plans file could not be read (${reason})`;
    try {
      const ending = `bad-${new Date(this.now()).toISOString().replace(/[:.]/g, '-')}`;
      const kept = setAside(this.file.path, ending);
      this.access = 'open';
      this.log(`${problem}, so no plan is shown. It was kept as ${kept}.`);
    } catch (failure) {
      this.access = 'read-only';
      this.log(`${problem} or moved aside (${shortened(failure)}), so no plan is shown or saved.`);
    }
  }
}

interface SavedPlans {
  v: number;
  plans: readonly TrainingPlan[];
}

/** Throws, saying why, when these are no plans. What a newer version has written is none of ours. */
function plansIn(saved: unknown): SavedPlans {
  const { plans, v } = asObject(saved);
  if (typeof v === 'number' && v > TRAINING_VERSION) return { v, plans: [] };
  if (v !== TRAINING_VERSION || !Array.isArray(plans)) throw new Error('not a training file of this version');
  if (!plans.every(isTrainingPlan)) throw new Error('a plan in it is not valid');
  if (plans.filter(({ closedAt }) => closedAt === null).length > 1)
    throw new Error('more than one open plan');
  return { v, plans };
}

function closed(plan: TrainingPlan, closedAt: number, outcome: PlanOutcome): TrainingPlan {
  return { ...plan, closedAt, outcome };
}

function shortened(error: unknown): string {
  return (error as Error).message.slice(0, MAX_ERROR_CHARS);
}
