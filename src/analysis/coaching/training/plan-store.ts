// The player's training plans, in a file of their own beside the match history.
import { readFileSync, renameSync, rmSync } from 'node:fs';
import { basename } from 'node:path';
import { writeAtomic } from '../../../shared/atomic-write';
import { isMissing } from '../../../shared/file-errors';
import { asObject, isObject } from '../../../shared/json';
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
  private file: 'unread' | 'open' | 'read-only' = 'unread';

  constructor(
    private readonly path: string,
    private readonly log: (text: string) => void = () => {},
    private readonly now: () => number = Date.now,
  ) {}

  /** False when a newer version of the app wrote the file, or when nobody can tell what is in it. */
  writable(): boolean {
    if (this.file === 'unread') this.load();
    return this.file === 'open';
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
    rmSync(this.path, { force: true });
    this.plans = [];
    this.file = 'open';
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
    if (!writeAtomic(this.path, `${JSON.stringify({ v: TRAINING_VERSION, plans })}\n`)) {
      throw new Error('could not save the training plans (file in use)');
    }
    this.plans = plans;
  }

  private load(): void {
    let text: string;
    try {
      text = readFileSync(this.path, 'utf8');
    } catch (error) {
      // Another program may have the file open: then the next question tries again.
      if (isMissing(error)) this.file = 'open';
      return;
    }
    let saved: unknown;
    try {
      saved = JSON.parse(text);
    } catch (error) {
      this.setAside(`it is not JSON (${shortened(error)})`);
      return;
    }
    const { v, plans } = asObject(saved);
    if (typeof v === 'number' && v > TRAINING_VERSION) {
      this.file = 'read-only';
      this.log(
        `The training plans file was written by a newer Veldane (version ${v}), so this one shows no plan and leaves the file as it is.`,
      );
    } else if (!isObject(saved) || v !== TRAINING_VERSION || !Array.isArray(plans)) {
      this.setAside('not a training file of this version');
    } else if (!plans.every(isTrainingPlan)) {
      this.setAside('a plan in it is not valid');
    } else if (plans.filter(({ closedAt }) => closedAt === null).length > 1) {
      this.setAside('more than one open plan');
    } else {
      this.plans = plans;
      this.file = 'open';
    }
  }

  /** Keeps a file that can't be understood under another name. */
  private setAside(reason: string): void {
    const kept = `${this.path}.bad-${new Date(this.now()).toISOString().replace(/[:.]/g, '-')}`;
    const problem = `The training plans file could not be read (${reason})`;
    try {
      renameSync(this.path, kept);
      this.file = 'open';
      this.log(`${problem}, so no plan is shown. It was kept as ${basename(kept)}.`);
    } catch (error) {
      this.file = 'read-only';
      this.log(`${problem} or moved aside (${shortened(error)}), so no plan is shown or saved.`);
    }
  }
}

function closed(plan: TrainingPlan, closedAt: number, outcome: PlanOutcome): TrainingPlan {
  return { ...plan, closedAt, outcome };
}

function shortened(error: unknown): string {
  return (error as Error).message.slice(0, MAX_ERROR_CHARS);
}
