// How a player collected, kept and spent boost in one match.

/** Amounts and levels on the scale of a tank of 100, times in seconds, `pct` fields as fractions. */
export type BoostStats = {
  /** Boost used per minute. */
  bpm: number;
  /** Boost collected per minute. */
  bcpm: number;
  /** Mean level in live play. */
  avgBoost: number;
  amountCollected: number;
  amountCollectedBig: number;
  amountCollectedSmall: number;
  countCollectedBig: number;
  countCollectedSmall: number;
  /** Stolen: taken from pads in the opponents' half. */
  amountStolen: number;
  countStolenBig: number;
  countStolenSmall: number;
  /** Overfill: what pads offered beyond a full tank. */
  amountOverfill: number;
  amountOverfillStolen: number;
  amountUsed: number;
  amountUsedWhileSupersonic: number;
  timeZeroBoost: number;
  timeFullBoost: number;
  timeBoost0To25: number;
  timeBoost25To50: number;
  timeBoost50To75: number;
  timeBoost75To100: number;
  pctZeroBoost: number;
  pctFullBoost: number;
  pctBoost0To25: number;
  pctBoost25To50: number;
  pctBoost50To75: number;
  pctBoost75To100: number;
  amountStolenBig: number;
  amountStolenSmall: number;
  /** Pickups that overfilled the tank. */
  countOverfill: number;
  countOverfillStolen: number;
};
