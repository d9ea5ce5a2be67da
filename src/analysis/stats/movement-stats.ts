// How fast and how high a player drove in one match.

/** Speeds in uu/s, distances in uu, times in seconds, `pct` fields as fractions. */
export type MovementStats = {
  avgSpeed: number;
  totalDistance: number;
  timeSupersonic: number;
  timeBoostSpeed: number;
  timeSlowSpeed: number;
  timeGround: number;
  timeLowAir: number;
  timeHighAir: number;
  timePowerslide: number;
  countPowerslide: number;
  pctSupersonic: number;
  pctBoostSpeed: number;
  pctSlowSpeed: number;
  pctGround: number;
  pctLowAir: number;
  pctHighAir: number;
  /** `avgSpeed` as a share of a car's top speed. */
  avgSpeedPct: number;
  avgPowerslideDuration: number;
  countDodges: number;
};
