// The thresholds that the descriptions of the mechanics tell the player. Times in seconds, lengths in uu, speeds
// in uu/s.

// Whom an attempt beat.
/** The play must pay off this soon after the attempt. */
export const OUTCOME_WINDOW = 2.5;
/** A defender this far behind the ball is beaten. */
export const PASSED_BEHIND = 700;
/** A defender who gets between ball and goal this much too late is beaten. */
export const OUT_MARGIN = 0.75;

// Shots
/** From the flip to its touch. */
export const POWER_DODGE_WINDOW = 0.5;
export const POWER_SHOT_SPEED = 2500;
/** A shot's flight reaches the goal line this soon. */
export const SHOT_HORIZON = OUTCOME_WINDOW;

// Defence
/** No goal may follow a save this soon. */
export const SAVE_GOAL_WINDOW = 3;
/** No shot of the opponents may follow a clear this soon. */
export const CLEAR_RELIEF = 3;

// Aerials
export const AERIAL_CAR_Z = 450;
export const AERIAL_BALL_Z = 500;
/** A car this near to a high ball went for it, touched or not. */
export const AERIAL_REACH = 450;

// Air dribbles
export const AIR_DRIBBLE_MIN_Z = 300;
/** At most this long from touch to touch. */
export const AIR_DRIBBLE_GAP = 1.2;
export const AIR_DRIBBLE_NEAR = 300;
/** Two touches alone must be this far apart. */
export const AIR_DRIBBLE_MIN_SPAN = 0.3;

// Flip resets
/** A flip after a reset reaches the ball this soon, or missed it. */
export const FLIP_CONTACT = 0.6;
/** A flip this far from the ball isn't meant for it. */
export const FLIP_AWAY_DIST = 700;

// Speed flips
/** From the flip to being back on the wheels. */
export const SPEEDFLIP_RECOVERY = 1.15;
/**
 * How high the nose may come after a flip that is cancelled, as a part of what lies between the flip's direction
 * and a flip to the side: the more it leads forward, the higher the nose of the whole flip comes.
 */
export const K3_CANCEL_NOSE = 0.43;

// On the ground
export const BOOST_WASTE_SPEED = 2280;
export const WAVEDASH_MIN_AIRTIME = 0.2;
export const WAVEDASH_MAX_Z = 150;
/** The wheels are down this soon after the flip. */
export const WAVEDASH_LAND = 0.25;
export const WAVEDASH_GAIN = 300;

// What a good measure is, as shares.
export const SHADOW_GOOD = 0.3;
export const BOOST_WASTE_GOOD = 0.1;
export const FAST_GOOD = 0.6;
