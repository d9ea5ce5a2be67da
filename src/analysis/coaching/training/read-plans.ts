// Checks the training plans as the file holds them.
import { isNumberOrNull, isOneOf, isText, isWhole } from '../../../shared/checks';
import { isObject } from '../../../shared/json';
import { failureModesOf, MECHANIC_IDS } from '../../mechanics/definitions';
import { isDrillId } from './drill';
import { OUTCOMES, type PlanOutcome, type PlanSample, type TrainingPlan } from './training-plan';

/** Marks that one plan can hold. */
export const MAX_REPORTS = 60;
const PLAN_ID = /^plan-\d{1,16}(-\d{1,3})?$/;

const PLAN_FIELDS: Record<keyof TrainingPlan, (value: unknown) => boolean> = {
  id: value => isText(value, PLAN_ID),
  createdAt: Number.isFinite,
  mechanic: value => isOneOf(value, MECHANIC_IDS),
  failureMode: value => value === null || typeof value === 'string',
  drillId: value => value === null || isDrillId(value),
  handPicked: value => typeof value === 'boolean',
  baseline: isSample,
  reports: value => Array.isArray(value) && value.length <= MAX_REPORTS && value.every(isReport),
  closedAt: isNumberOrNull,
  outcome: value => value === null || isOutcome(value),
};

const SAMPLE_FIELDS: Record<keyof PlanSample, (value: unknown) => boolean> = {
  attempts: isWhole,
  known: isWhole,
  successes: isWhole,
  games: isWhole,
  from: isNumberOrNull,
  to: isNumberOrNull,
};

/** A field too many or too few makes it another program's plan. */
export function isTrainingPlan(value: unknown): value is TrainingPlan {
  if (!hasExactly<TrainingPlan>(value, PLAN_FIELDS)) return false;
  const { closedAt, failureMode, mechanic, outcome } = value;
  const isKnownFailure = failureMode === null || failureModesOf(mechanic).includes(failureMode);
  return isKnownFailure && (closedAt === null) === (outcome === null);
}

function isSample(value: unknown): value is PlanSample {
  return hasExactly<PlanSample>(value, SAMPLE_FIELDS) && value.successes <= value.known;
}

function isReport(value: unknown): boolean {
  return hasExactly(value, { at: Number.isFinite, kind: kind => kind === 'did-it' });
}

function isOutcome(value: unknown): boolean {
  return hasExactly<PlanOutcome>(value, { kind: kind => isOneOf(kind, OUTCOMES), check: isSample });
}

function hasExactly<Whole>(
  value: unknown,
  fields: Record<keyof Whole & string, (value: unknown) => boolean>,
): value is Whole {
  if (!isObject(value)) return false;
  const names = Object.keys(fields) as (keyof Whole & string)[];
  return Object.keys(value).length === names.length && names.every(name => fields[name](value[name]));
}
