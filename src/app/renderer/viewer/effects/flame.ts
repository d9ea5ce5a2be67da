// The flame of a boosting car: grains of light that leave the exhaust, spread and cool.
import { BufferAttribute, BufferGeometry, Points, PointsMaterial, type Texture } from 'three';
import { additive } from '../models/materials';

const PARTICLES = 28;
/** Turns of the circle between two grains, in radians: no two ever line up. */
const GOLDEN_ANGLE = 2.399;
const LENGTH = 120;
/** Lives of a grain in a second. */
const PACE = 3.2;

export class Flame {
  readonly points: Points;

  constructor(dot: Texture) {
    const geometry = new BufferGeometry();
    for (const name of ['position', 'color']) {
      geometry.setAttribute(name, new BufferAttribute(new Float32Array(3 * PARTICLES), 3));
    }
    const material = new PointsMaterial({ ...additive(0.75), size: 22, map: dot, vertexColors: true });
    this.points = new Points(geometry, material);
    this.points.frustumCulled = false;
  }

  /** At replay time, so that the flame stands still with everything else. */
  update(isBurning: boolean, t: number): void {
    this.points.visible = isBurning;
    if (!isBurning) return;
    const { color, position } = this.points.geometry.attributes;
    for (let grain = 0; grain < PARTICLES; grain++) {
      const age = (PACE * t + grain / PARTICLES) % 1;
      const spread = 4 + 20 * age;
      const angle = GOLDEN_ANGLE * grain;
      position.setXYZ(grain, -LENGTH * age, Math.sin(angle) * spread, Math.cos(angle) * spread);
      const heat = 1 - age;
      color.setXYZ(grain, 1.25 * heat, 0.8 * heat ** 1.5, 0.25 * heat ** 3);
    }
    color.needsUpdate = true;
    position.needsUpdate = true;
  }
}
