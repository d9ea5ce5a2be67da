// The thresholds of good team play. Boost on the scale of a tank of 100, lengths in uu, speeds in uu/s; y as
// the player's team sees it, with its own goal at negative y.

export const COACH = {
  /** A support player doesn't spend boost below this. */
  lowSupportBoost: 20,
  /** A support player up the field holds at least this. */
  cheatBoost: 30,
  /** Below this the last man stays in the defensive third. */
  lastManBoost: 30,
  /** Deeper than this is in the goal or at its mouth. */
  tooDeepY: -4400,
  /** Faster than this towards the own goal is rotating back, towards the other it is committing. */
  rotatingSpeed: 300,
  /** A ball-side rotation has both ball and player this far out on the same side. */
  ballsideX: 1000,

  /** A car this near to the ball reaches it. */
  doubleCommitReach: 300,
  /** Seconds between two teammates who go for the same ball. */
  doubleCommitWindow: 0.5,
  /** Seconds: detections that follow sooner than this are the same double commit. */
  doubleCommitGap: 1.5,
  /** Seconds after which the opponents must not have the ball, for a scramble to have helped. */
  doubleCommitLossSeconds: 2,
  /** Seconds around a detection in which a save excuses it. */
  doubleCommitSaveWindow: [-1, 2],
  /** A clear takes the ball this far up the field within a second. */
  doubleCommitClearUu: 1000,

  /** Who doesn't take the kickoff stays behind this until the first touch. */
  hardCheatY: -1000,
  /** Seconds after its first touch at which a kickoff is judged by where the ball is. */
  kickoffOutcomeSeconds: 3,
  /** Seconds that the scoreboard may lag behind the touch that was a shot. */
  shotTouchLookbackSeconds: 3,
  /** Seconds before a conceded goal at which positions are judged. */
  concededLookbackSeconds: 3,
  /** A player demolished up the field with less than this had no business there. */
  demoLowBoost: 20,
  /** Seconds: teammates who take the same pad within this stack up on it. */
  doubleStackSeconds: 4,

  /** A shadow defender keeps at least this far from the ball. */
  shadowMin: 700,
  /** A shadow defender keeps at most this far from the ball. */
  shadowMax: 3200,
  /** An opponent below this is starved of boost. */
  starveBoost: 25,
} as const;
