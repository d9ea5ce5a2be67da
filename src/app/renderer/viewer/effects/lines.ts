// Straight lines between two points that move.
import {
  BufferAttribute,
  BufferGeometry,
  type ColorRepresentation,
  Line,
  LineBasicMaterial,
  type Vector3,
} from 'three';

export function thinLine(color: ColorRepresentation, opacity: number): Line {
  const geometry = new BufferGeometry().setAttribute('position', new BufferAttribute(new Float32Array(6), 3));
  const line = new Line(geometry, new LineBasicMaterial({ color, transparent: true, opacity }));
  line.frustumCulled = false;
  return line;
}

export function stretchLine(line: Line, from: Vector3, to: Vector3): void {
  const { position } = line.geometry.attributes;
  position.setXYZ(0, from.x, from.y, from.z);
  position.setXYZ(1, to.x, to.y, to.z);
  position.needsUpdate = true;
}
