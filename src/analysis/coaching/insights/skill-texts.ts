// How a player's skill statistics are put into words, beside those of a rank.
import { roundTo } from '../../../shared/round';
import { numberText, percent } from '../../../shared/wording';

export interface SkillText {
  write: (value: number) => string;
  you: string;
  they: string;
  tip: string;
}

const whole = (value: number) => numberText(Math.round(value));
const oneDecimal = (value: number) => String(roundTo(value, 1));

/** One for each of the `SKILL_STATS`. */
export const SKILL_TEXTS: Readonly<Record<string, SkillText>> = {
  'boost.bpm': {
    write: whole,
    you: 'You use <value> boost per minute',
    they: 'use about <value>',
    tip: 'Keep boost flowing: use it to arrive first and rotate faster instead of saving it.',
  },
  'boost.bcpm': {
    write: whole,
    you: 'You collect <value> boost per minute',
    they: 'collect about <value>',
    tip: 'Collect more: chain small pads on every rotation so you always have boost to spend.',
  },
  'movement.avgSpeed': {
    write: whole,
    you: 'Your average speed is <value> uu/s',
    they: 'average <value> uu/s',
    tip: 'Play faster: flip out of landings, carry speed through rotations and avoid stopping.',
  },
  'movement.pctSlowSpeed': {
    write: percent,
    you: 'You spend <value> of the game at slow speed',
    they: 'spend about <value>',
    tip: 'Spend less time slow: wavedash/flip to regain speed and avoid braking or reversing.',
  },
  'movement.pctSupersonic': {
    write: percent,
    you: 'You are supersonic <value> of the time',
    they: 'are supersonic about <value> of the time',
    tip: 'Reach supersonic more often on rotations and challenges (boost briefly, then feather).',
  },
  'movement.powerslidesPerMin': {
    write: oneDecimal,
    you: 'You powerslide <value> times a minute',
    they: 'powerslide about <value> times a minute',
    tip: 'Use powerslide turns to change direction without losing speed.',
  },
  'movement.pctGround': {
    write: percent,
    you: 'You are on the ground <value> of the time',
    they: 'are on the ground about <value> of the time',
    tip: 'Get off the ground more: jump earlier for bouncing balls and use the walls.',
  },
  'core.shots': {
    write: oneDecimal,
    you: 'You take <value> shots a game',
    they: 'take about <value>',
    tip: 'Take more shots: pressure the ball in the offensive third and shoot when the net is open.',
  },
  'core.saves': {
    write: oneDecimal,
    you: 'You make <value> saves a game',
    they: 'make about <value>',
    tip: 'Be in position for more saves: rotate back post and face the play when defending.',
  },
};
