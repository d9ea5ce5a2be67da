// The boost pads on the field: lit while they can be taken, with a ring that closes until they are back.
import {
  BufferGeometry,
  CircleGeometry,
  CylinderGeometry,
  DoubleSide,
  Group,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  RingGeometry,
  SphereGeometry,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { glow } from './materials';

/** Columns with an entry for each pad, in replay space. */
export interface PadPlaces {
  x: ArrayLike<number>;
  y: ArrayLike<number>;
  big: ArrayLike<number>;
}

const BIG_RADIUS = 150;
const SMALL_RADIUS = 100;
const RING_SEGMENTS = 32;
/** Indices that draw one segment of the ring. */
const SEGMENT_INDICES = 6;
const ORB_HEIGHT = 120;

interface Pad {
  disc: Mesh;
  orb?: Mesh;
  ring: Mesh;
}

export class BoostPads {
  readonly group = new Group();
  private readonly pads: Pad[];
  private readonly lit = new MeshBasicMaterial(glow('#FFA62B', 1.1));
  // More red than they look: light that is brighter than the screen turns yellow.
  private readonly orb = new MeshBasicMaterial(glow('#FF8210', 2.2));
  private readonly dim = new MeshLambertMaterial({ color: '#3A3226' });
  private readonly ringMaterial = new MeshBasicMaterial({ ...glow('#FFA030', 1.6), side: DoubleSide });

  constructor({ big, x, y }: PadPlaces) {
    const plates: BufferGeometry[] = [];
    this.pads = Array.from(x, (_, pad) => {
      const radius = big[pad] ? BIG_RADIUS : SMALL_RADIUS;
      const at = new Group();
      at.position.set(x[pad], 0, y[pad]);
      plates.push(new CylinderGeometry(radius, radius + 10, 8, 32).translate(x[pad], 4, y[pad]));
      const disc = new Mesh(new CircleGeometry(0.72 * radius, 32).rotateX(-Math.PI / 2), this.lit);
      disc.position.y = 10.5;
      const ring = new Mesh(
        new RingGeometry(0.8 * radius, radius, RING_SEGMENTS).rotateX(-Math.PI / 2),
        this.ringMaterial,
      );
      ring.position.y = 11;
      ring.visible = false;
      at.add(disc, ring);
      this.group.add(at);
      if (!big[pad]) return { disc, ring };
      const orb = new Mesh(new SphereGeometry(62, 24, 16), this.orb);
      at.add(orb);
      return { disc, orb, ring };
    });
    const metal = new MeshLambertMaterial({ color: '#20283c' });
    const plate = new Mesh(plates.length > 0 ? mergeGeometries(plates) : new BufferGeometry(), metal);
    plate.receiveShadow = true;
    this.group.add(plate);
  }

  /** `progress` tells how far a taken pad is on its way back, 0 to 1; 0 shows no ring. */
  setPad(index: number, isThere: boolean, progress: number, time: number): void {
    const pad = this.pads[index];
    if (!pad) return;
    const { disc, orb, ring } = pad;
    disc.material = isThere ? this.lit : this.dim;
    if (orb) {
      orb.visible = isThere;
      orb.position.y = ORB_HEIGHT + 10 * Math.sin(2 * time + index);
    }
    ring.visible = !isThere && progress > 0;
    if (ring.visible) {
      ring.geometry.setDrawRange(0, SEGMENT_INDICES * Math.max(1, Math.floor(RING_SEGMENTS * progress)));
    }
  }
}
