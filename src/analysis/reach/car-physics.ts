// What the game's physics lets a car do, in uu and seconds.
import { GRAVITY } from '../../shared/field';

/** A car's position when it stands on the floor. */
export const CAR_REST_Z = 17;

// Driving. Full throttle gives less the faster a car is, and nothing above the last of these speeds.
export const THROTTLE_ACCEL_REST = 1600;
export const THROTTLE_ACCEL_KNEE = 160;
export const THROTTLE_KNEE_SPEED = 1400;
export const THROTTLE_MAX_SPEED = 1410;
export const BOOST_ACCEL_GROUND = 2975 / 3;
/** Also what the throttle does to a car that still rolls backwards. */
export const BRAKE_ACCEL = 3500;

// Jumping: an impulse, and a push for as long as the button is held. Whatever holds a car to the floor still
// pulls at first.
export const JUMP_IMPULSE = 875 / 3;
export const JUMP_HOLD_ACCEL = 4375 / 3;
export const JUMP_HOLD_TIME = 0.2;
export const JUMP_STICKY_ACCEL = GRAVITY / 2;
export const JUMP_STICKY_TIME = 3 / 120;

// Dodging. The impulse grows with the car's speed, sideways up to the one factor, backwards up to the other.
export const DODGE_IMPULSE = 500;
export const DODGE_SIDE_SCALE_MAX = 1.9;
export const DODGE_BACK_SCALE_MAX = 2.5;
export const DODGE_BACK_SCALE_X = 16 / 15;
/** A car that dodges soon stops rising, and falls only later. */
export const DODGE_RISE_TIME = 0.15;
export const DODGE_FLOAT_TIME = 0.65;
/** From a jump to the dodge, and from the dodge until the wheels are back on the floor. */
export const FLIP_JUMP_DELAY = 0.1;
export const FLIP_AIR = 0.9;

// Flying.
export const BOOST_ACCEL_AIR = 3175 / 3;
export const AIR_THROTTLE_ACCEL = 200 / 3;

/** uu between a car's position and the ball's centre at which the two touch. */
export const BALL_CONTACT = 140;
