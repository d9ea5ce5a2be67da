// How likely chance alone makes a value: Student's t, the binomial and the normal distribution.

const LANCZOS_G = 7;
const LANCZOS = [
  ...[0.9999999999998099, 676.5203681218851, -1259.1392167224028, 771.3234287776531, -176.6150291621406],
  ...[12.507343278686905, -0.13857109526572012, 9.984369578019572e-6, 1.5056327351493116e-7],
];

export function logGamma(x: number): number {
  if (x < 0.5) return Math.log(Math.PI / Math.sin(Math.PI * x)) - logGamma(1 - x);
  const y = x - 1;
  let series = LANCZOS[0];
  for (let i = 1; i < LANCZOS.length; i++) series += LANCZOS[i] / (y + i);
  const t = y + LANCZOS_G + 0.5;
  return 0.5 * Math.log(2 * Math.PI) + (y + 0.5) * Math.log(t) - t + Math.log(series);
}

const MAX_ITERATIONS = 300;
const TOLERANCE = 1e-12;
const SMALLEST = 1e-300;

/** The continued fraction of the incomplete beta function, by Lentz's method. */
function betaCf(a: number, b: number, x: number): number {
  let c = 1;
  let d = 1 / awayFromZero(1 - ((a + b) * x) / (a + 1));
  let fraction = d;
  for (let m = 1; m <= MAX_ITERATIONS; m++) {
    const m2 = 2 * m;
    const even = (m * (b - m) * x) / ((a + m2 - 1) * (a + m2));
    d = 1 / awayFromZero(1 + even * d);
    c = awayFromZero(1 + even / c);
    fraction *= d * c;
    const odd = (-(a + m) * (a + b + m) * x) / ((a + m2) * (a + m2 + 1));
    d = 1 / awayFromZero(1 + odd * d);
    c = awayFromZero(1 + odd / c);
    fraction *= d * c;
    if (Math.abs(d * c - 1) < TOLERANCE) break;
  }
  return fraction;
}

function awayFromZero(value: number): number {
  return Math.abs(value) < SMALLEST ? SMALLEST : value;
}

/** The regularised incomplete beta function, 0 to 1. */
export function incompleteBeta(x: number, a: number, b: number): number {
  if (x <= 0) return 0;
  if (x >= 1) return 1;
  const logFactor = logGamma(a + b) - logGamma(a) - logGamma(b) + a * Math.log(x) + b * Math.log(1 - x);
  const factor = Math.exp(logFactor);
  // The fraction converges fast only on its own side of the middle.
  return x < (a + 1) / (a + b + 2) ? (factor * betaCf(a, b, x)) / a : 1 - (factor * betaCf(b, a, 1 - x)) / b;
}

/** How often chance alone gives a t at least this far from 0. */
export function tTestP(t: number, degreesOfFreedom: number): number {
  if (Number.isNaN(t)) return 1;
  if (!Number.isFinite(t)) return 0;
  if (degreesOfFreedom <= 0) return 1;
  return incompleteBeta(degreesOfFreedom / (degreesOfFreedom + t * t), degreesOfFreedom / 2, 0.5);
}

/** So many that Student's t is the normal distribution. */
const ENDLESS_FREEDOM = 1e7;

/** How often chance alone gives a standard normal value at least this far from 0. */
export function normalP(z: number): number {
  return tTestP(z, ENDLESS_FREEDOM);
}

const LARGEST_T = 1e6;
const BISECTIONS = 80;

/** The t whose two-sided p-value is `alpha`. */
export function tQuantile(alpha: number, degreesOfFreedom: number): number {
  if (!(degreesOfFreedom > 0)) return Infinity;
  const df = Math.min(degreesOfFreedom, ENDLESS_FREEDOM);
  let high = 1;
  while (tTestP(high, df) > alpha) {
    high *= 2;
    if (high > LARGEST_T) return Infinity;
  }
  let low = 0;
  for (let i = 0; i < BISECTIONS; i++) {
    const middle = (low + high) / 2;
    if (tTestP(middle, df) > alpha) low = middle;
    else high = middle;
  }
  return high;
}

/** The chance of at least `count` successes in so many trials. */
export function binomAtLeast(count: number, trials: number, chance: number): number {
  if (count <= 0) return 1;
  return count > trials ? 0 : incompleteBeta(chance, count, trials - count + 1);
}

/** The chance of at most `count` successes in so many trials. */
export function binomAtMost(count: number, trials: number, chance: number): number {
  return count >= trials ? 1 : 1 - incompleteBeta(chance, count + 1, trials - count);
}

// Acklam's approximation: a polynomial over another, one pair for the middle and one for the tails.
const MIDDLE = [
  ...[-39.69683028665376, 220.9460984245205, -275.9285104469687],
  ...[138.357751867269, -30.66479806614716, 2.506628277459239],
];
const MIDDLE_DIVISOR = [
  ...[-54.47609879822406, 161.5858368580409, -155.6989798598866],
  ...[66.80131188771972, -13.28068155288572, 1],
];
const TAIL = [
  ...[-0.007784894002430293, -0.3223964580411365, -2.400758277161838],
  ...[-2.549732539343734, 4.374664141464968, 2.938163982698783],
];
const TAIL_DIVISOR = [...[0.007784695709041462, 0.3224671290700398, 2.445134137142996, 3.754408661907416, 1]];
const TAIL_SHARE = 0.02425;

/** The standard normal value that a share `p` of all values lies below. */
export function inverseNormal(p: number): number {
  if (p <= 0) return -Infinity;
  if (p >= 1) return Infinity;
  if (p < TAIL_SHARE) return tailQuantile(p);
  if (p > 1 - TAIL_SHARE) return -tailQuantile(1 - p);
  const q = p - 0.5;
  const r = q * q;
  return (q * polynomial(MIDDLE, r)) / polynomial(MIDDLE_DIVISOR, r);
}

function tailQuantile(p: number): number {
  const q = Math.sqrt(-2 * Math.log(p));
  return polynomial(TAIL, q) / polynomial(TAIL_DIVISOR, q);
}

/** Coefficients from the highest power down. */
function polynomial(coefficients: readonly number[], x: number): number {
  return coefficients.reduce((sum, coefficient) => sum * x + coefficient, 0);
}
