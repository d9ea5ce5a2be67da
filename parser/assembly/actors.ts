// The living actors of a match and their classes.

import { ActorClass } from './classes';
import { fail } from './failure';
import { isGuessing } from './guesses';

/** By actor id. */
let classes: StaticArray<ActorClass | null> = [];
/** The same at the last keyframe, for frames that are read again. */
let classesBefore: StaticArray<ActorClass | null> = [];

export function prepareActors(channels: i32): void {
  classes = new StaticArray<ActorClass | null>(channels);
  classesBefore = new StaticArray<ActorClass | null>(channels);
}

export function forgetActors(): void {
  classes.fill(null);
}

export function rememberActors(): void {
  for (let i = 0; i < classes.length; i++) classesBefore[i] = classes[i];
}

export function returnToRememberedActors(): void {
  for (let i = 0; i < classes.length; i++) classes[i] = classesBefore[i];
}

export function classOfActor(actor: i32): ActorClass | null {
  return classes[actor];
}

// Misread frames may end in the right place as well. But what they tell of the actors makes no sense.

/** Keyframes announce living actors again, with the class that they have. */
export function beginActor(actor: i32, actorClass: ActorClass): void {
  if (isGuessing() && classes[actor] && classes[actor] !== actorClass) fail('an actor changes its class');
  classes[actor] = actorClass;
}

export function endActor(actor: i32): void {
  if (isGuessing() && !classes[actor]) fail('an unknown actor ends');
  classes[actor] = null;
}
