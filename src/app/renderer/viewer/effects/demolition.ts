// The burst where a car was demolished: a flash, a ring that runs over the floor, and sparks.
import {
  BufferAttribute,
  BufferGeometry,
  DoubleSide,
  Group,
  Mesh,
  Points,
  PointsMaterial,
  RingGeometry,
  Sprite,
  SpriteMaterial,
  type Texture,
  Vector3,
} from 'three';
import type { PlaybackChunk, PlaybackEvent } from '../../../../analysis/reach/playback';
import type { FieldView } from '../field-view';
import { additive, glow, lightMaterial } from '../models/materials';
import { emptyCarSample, sampleCar } from '../sampling';

const SECONDS = 1;
const FLASH_SECONDS = 0.3;
const SPARKS = 60;
/** Seconds before the demolition, when the car was still there. */
const BEFORE = 0.05;

export class Demolition {
  readonly group = new Group();
  private readonly sparks: Points<BufferGeometry, PointsMaterial>;
  private readonly ring = new Mesh(
    new RingGeometry(0.9, 1, 64).rotateX(-Math.PI / 2),
    lightMaterial('#ff9a40', 1.2, 0.9),
  );
  private readonly flash: Sprite;
  private readonly victim = emptyCarSample();
  private readonly place = new Vector3();

  constructor(dot: Texture) {
    const geometry = new BufferGeometry();
    geometry.setAttribute('position', new BufferAttribute(new Float32Array(3 * SPARKS), 3));
    this.sparks = new Points(
      geometry,
      new PointsMaterial({ ...additive(), ...glow('#ff9a40', 1.6), size: 34, map: dot }),
    );
    this.sparks.frustumCulled = false;
    this.flash = new Sprite(
      new SpriteMaterial({ ...additive(), ...glow('#ffb060', 0.8), map: dot, depthTest: false }),
    );
    this.ring.material.side = DoubleSide;
    this.group.add(this.sparks, this.ring, this.flash);
  }

  update(chunk: PlaybackChunk, t: number, view: FieldView): void {
    const demo = lastDemo(chunk, t);
    this.group.visible =
      demo?.victim !== undefined && sampleCar(chunk, demo.victim, demo.t - BEFORE, this.victim).isShown;
    if (!demo || !this.group.visible) return;
    const age = t - demo.t;
    const { x, y, z } = view.view3(this.victim.x, this.victim.y, this.victim.z, this.place);
    this.spread(x, y, z, age);
    this.ring.position.set(x, 20, z);
    this.ring.scale.setScalar(80 + 1400 * age);
    this.ring.material.opacity = Math.max(0, 0.9 - 1.6 * age);
    this.flash.visible = age < FLASH_SECONDS;
    this.flash.position.set(x, y + 30, z);
    this.flash.scale.setScalar(300 + 1500 * age);
    this.flash.material.opacity = Math.max(0, 1 - age / FLASH_SECONDS);
  }

  private spread(x: number, y: number, z: number, age: number): void {
    const { position } = this.sparks.geometry.attributes;
    for (let spark = 0; spark < SPARKS; spark++) {
      const angle = 2.399 * spark;
      const rise = ((7 * spark) % 13) / 13;
      const way = 60 + 1100 * age * (0.6 + ((3 * spark) % 5) / 10);
      const out = way * (1 - rise / 2);
      position.setXYZ(
        spark,
        x + Math.cos(angle) * out,
        y + 40 + 0.9 * rise * way - 600 * age * age,
        z + Math.sin(angle) * out,
      );
    }
    position.needsUpdate = true;
    this.sparks.material.opacity = Math.max(0, 1 - age);
  }
}

function lastDemo({ events }: PlaybackChunk, t: number): PlaybackEvent | undefined {
  for (let index = events.length - 1; index >= 0; index--) {
    const event = events[index];
    if (event.kind === 'demo' && event.t <= t) return t - event.t < SECONDS ? event : undefined;
  }
  return undefined;
}
