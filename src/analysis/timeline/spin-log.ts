// The angular velocities of one car, as often as the replay tells them.
import type { Vector } from '../parser/parsed-replay';

const FIRST_CAPACITY = 256;

/** Typed arrays that grow: a match has tens of thousands of these, which plain objects would make slow. */
export class SpinLog {
  count = 0;
  frames = new Int32Array(FIRST_CAPACITY);
  /** x, y and z of each entry in rad/s. */
  velocities = new Float32Array(3 * FIRST_CAPACITY);

  add(frame: number, velocity: Vector | null | undefined): void {
    if (this.count === this.frames.length) {
      this.frames = grown(this.frames, Int32Array);
      this.velocities = grown(this.velocities, Float32Array);
    }
    this.frames[this.count] = frame;
    if (velocity) {
      // Replicated in hundredths.
      this.velocities[3 * this.count] = velocity.x / 100;
      this.velocities[3 * this.count + 1] = velocity.y / 100;
      this.velocities[3 * this.count + 2] = velocity.z / 100;
    }
    this.count++;
  }
}

function grown<A extends Int32Array | Float32Array>(array: A, Longer: new (length: number) => A): A {
  const longer = new Longer(2 * array.length);
  longer.set(array);
  return longer;
}
