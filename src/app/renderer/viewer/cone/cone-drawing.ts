// Draws a car's cone: bands on the floor, and shells in the air.
import {
  BufferAttribute,
  BufferGeometry,
  Color,
  DataTexture,
  DoubleSide,
  FloatType,
  Group,
  Mesh,
  PlaneGeometry,
  RedFormat,
  ShaderMaterial,
  Vector3,
  Vector4,
} from 'three';
import { FLOOR_GRID } from '../../../../analysis/reach/arrival-grid';
import { CONE_SHELLS, type TimeShell } from '../../../../analysis/reach/time-shells';
import { FIELD_HALF_X, FIELD_HALF_Y } from '../../../../shared/field';
import type { FieldView } from '../field-view';
import type { Cone } from './cone-client';
import { FLOOR_FRAGMENT, FLOOR_VERTEX, SHELL_FRAGMENT, SHELL_VERTEX } from './cone-shaders';

/** Shell by shell, as in the legend. */
const SHELL_COLORS = ['#ffe066', '#6ee7a8', '#4cc9f0', '#a78bfa'].map(color => new Color(color));
/** Towards this colour leans the cone of the car that threatens most. */
const THREAT_COLOR = new Color('#ff4d6d');
const THREAT_SHARE = 0.25;
/** Seen face on; at its rim a shell hides more. */
const SHELL_ALPHA = [0.1, 0.08, 0.06, 0.05];
/** uu */
const ABOVE_FLOOR = 4;
/** After everything solid. */
const FLOOR_ORDER = 9;

const SEE_THROUGH = { transparent: true, depthWrite: false, side: DoubleSide };

export class ConeDrawing {
  /** In replay space. */
  readonly group = new Group();
  private readonly colors = SHELL_COLORS.map(color => color.clone());
  private readonly arrivals = new DataTexture(
    new Float32Array(FLOOR_GRID.columns * FLOOR_GRID.rows),
    FLOOR_GRID.columns,
    FLOOR_GRID.rows,
    RedFormat,
    FloatType,
  );
  private readonly shown = new Vector4(1, 1, 1, 1);
  private readonly shells: Mesh[];
  private drawn: Cone | undefined;

  constructor(view: FieldView) {
    const { arrivals, colors, group, shown } = this;
    const floor = new Mesh(
      new PlaneGeometry(2 * FIELD_HALF_X, 2 * FIELD_HALF_Y).translate(0, 0, ABOVE_FLOOR),
      new ShaderMaterial({
        ...SEE_THROUGH,
        vertexShader: FLOOR_VERTEX,
        fragmentShader: FLOOR_FRAGMENT,
        uniforms: {
          arrivals: { value: arrivals },
          colors: { value: colors },
          shells: { value: new Vector4(...CONE_SHELLS) },
          shown: { value: shown },
        },
      }),
    );
    floor.renderOrder = FLOOR_ORDER;
    this.shells = colors.map((color, shell) => {
      const mesh = new Mesh(
        new BufferGeometry(),
        new ShaderMaterial({
          ...SEE_THROUGH,
          vertexShader: SHELL_VERTEX,
          fragmentShader: SHELL_FRAGMENT,
          uniforms: { color: { value: color }, alpha: { value: SHELL_ALPHA[shell] } },
        }),
      );
      // The inner ones over the outer ones.
      mesh.renderOrder = FLOOR_ORDER + CONE_SHELLS.length - shell;
      mesh.frustumCulled = false;
      return mesh;
    });
    group.add(floor, ...this.shells);
    group.visible = false;
    group.matrixAutoUpdate = false;
    const axis = (x: number, y: number, z: number) => view.view3(x, y, z, new Vector3());
    group.matrix.makeBasis(axis(1, 0, 0), axis(0, 1, 0), axis(0, 0, 1));
  }

  /** Answers whether it had to give the graphics card anything new. */
  show(cone: Cone | undefined, isThreat: boolean): boolean {
    this.group.visible = cone !== undefined;
    for (const [shell, color] of this.colors.entries()) {
      color.copy(SHELL_COLORS[shell]);
      if (isThreat) color.lerp(THREAT_COLOR, THREAT_SHARE);
    }
    if (!cone || cone === this.drawn) return false;
    this.drawn = cone;
    this.arrivals.image.data?.set(cone.floor);
    this.arrivals.needsUpdate = true;
    for (const [index, shell] of this.shells.entries()) {
      shell.geometry.dispose();
      shell.geometry = geometryOf(cone.shells[index]);
    }
    return true;
  }

  /** `shells` are the times of those to draw. */
  choose(shells: readonly number[]): void {
    const isShown = CONE_SHELLS.map(time => shells.includes(time));
    this.shown.fromArray(isShown.map(Number));
    for (const [index, shell] of this.shells.entries()) shell.visible = isShown[index];
  }

  /** What isn't freed with the scene. */
  dispose(): void {
    this.arrivals.dispose();
  }
}

function geometryOf({ normals, positions }: TimeShell): BufferGeometry {
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(positions, 3));
  geometry.setAttribute('normal', new BufferAttribute(normals, 3));
  return geometry;
}
