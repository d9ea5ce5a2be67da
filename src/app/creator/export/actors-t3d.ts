// The pieces of a design as actors, to be pasted into a level of UDK.
import type { DesignPiece, MapDesign } from '../design';
import { type Point, type Polygon, pieceSolids, type Solid, unit, withoutDust } from './solids';
import { indented, plainNumber, quoted, rotatorUnits, textOf, vector } from './t3d-text';
import { qualifiedName, UDK_NAMES, type UdkName } from './udk-names';

const DEFAULT_MATERIAL = 'EngineMaterials.DefaultMaterial';

/** The text piece by piece: a full design comes to tens of megabytes. */
export function* actorsT3d(design: MapDesign): Generator<string> {
  const names = actorNames(design);
  const stickyWalls = qualifiedName(UDK_NAMES.stickyWalls, design);
  yield textOf(['Begin Map', '   Begin Level NAME=PersistentLevel']);
  yield actor('Note', 'VeldaneDesignNote', 'Engine', [
    `Text=${quoted(`Veldane design: ${design.name}`)}`,
    'Location=(X=0,Y=0,Z=2000)',
    'Name="VeldaneDesignNote"',
  ]);
  let built = 0;
  for (const piece of design.pieces) {
    const { brushes, volume } = pieceSolids(piece, design.checkpoints.includes(piece.id));
    yield brushes.map(solid => brushActor(solid, ++built, piece, stickyWalls)).join('');
    const name = names.get(piece.id);
    if (!name) continue;
    if (piece.kind === 'carSpawn') yield spawnActor(UDK_NAMES.carSpawn, name, piece);
    else if (piece.kind === 'ballSpawn') yield spawnActor(UDK_NAMES.ballSpawn, name, piece);
    else if (volume) yield volumeActor(volume, name, piece);
  }
  yield textOf(['   End Level', 'End Map']);
}

/** By the ids of their pieces: all that the logic and the instructions speak of. */
export function actorNames(design: MapDesign): Map<string, string> {
  const { ballSpawn, carSpawns, checkpoints, pieces, resetZones } = design;
  const targets = pieces.filter(({ id, kind }) => kind === 'target' && !checkpoints.includes(id));
  const numbered = (ids: readonly string[], name: string) =>
    ids.map((id, index): [string, string] => [id, `${name}_${index + 1}`]);
  return new Map([
    ...numbered(checkpoints, 'CP'),
    ...numbered(resetZones, 'RESET'),
    ...numbered(
      targets.map(({ id }) => id),
      'TARGET',
    ),
    ...numbered(carSpawns, 'CARSPAWN'),
    ...numbered(ballSpawn === null ? [] : [ballSpawn], 'BALLSPAWN'),
  ]);
}

function actor(cls: string, name: string, pkg: string, properties: readonly string[]): string {
  return textOf(
    indented(6, [
      `Begin Actor Class=${cls} Name=${name} Archetype=${cls}'${pkg}.Default__${cls}'`,
      ...indented(3, properties),
      'End Actor',
    ]),
  );
}

function brushActor(solid: Solid, number: number, piece: DesignPiece, stickyWalls: string): string {
  const model = `VeldaneModel_${number}`;
  const name = `VeldaneBrush_${number}`;
  return actor('Brush', name, 'Engine', [
    ...component('Brush', [`PhysMaterialOverride=PhysicalMaterial'${stickyWalls}'`]),
    'CsgOper=CSG_Add',
    ...brushBody(model, solid, ` Texture=${DEFAULT_MATERIAL}`),
    `Brush=Model'${model}'`,
    "BrushComponent=BrushComponent'BrushComponent0'",
    "Components(0)=BrushComponent'BrushComponent0'",
    ...placement(piece),
    `Name="${name}"`,
  ]);
}

function volumeActor(solid: Solid, name: string, piece: DesignPiece): string {
  const model = `VeldaneModel_${name}`;
  return actor('TriggerVolume', name, 'Engine', [
    ...component('TriggerVolume', []),
    ...brushBody(model, solid, ''),
    `Brush=Model'${model}'`,
    "BrushComponent=BrushComponent'BrushComponent0'",
    "CollisionComponent=BrushComponent'BrushComponent0'",
    "Components(0)=BrushComponent'BrushComponent0'",
    ...placement(piece),
    `Tag="${name}"`,
    `Name="${name}"`,
  ]);
}

function spawnActor({ name: cls, pkg }: UdkName, name: string, piece: DesignPiece): string {
  return actor(cls, name, pkg, [...placement(piece), `Tag="${name}"`, `Name="${name}"`]);
}

function component(owner: string, properties: readonly string[]): string[] {
  return [
    `Begin Object Class=BrushComponent Name=BrushComponent0 Archetype=BrushComponent'Engine.Default__${owner}:BrushComponent0'`,
    ...indented(3, properties),
    'End Object',
  ];
}

function placement({ position, rotation }: DesignPiece): string[] {
  const [x, y, z] = [position.x, position.y, position.z].map(plainNumber);
  const [pitch, yaw, roll] = [rotation.pitch, rotation.yaw, rotation.roll].map(rotatorUnits);
  return [`Location=(X=${x},Y=${y},Z=${z})`, `Rotation=(Pitch=${pitch},Yaw=${yaw},Roll=${roll})`];
}

function brushBody(model: string, solid: Solid, texture: string): string[] {
  return [
    `Begin Brush Name=${model}`,
    '   Begin PolyList',
    ...indented(
      6,
      solid.flatMap(polygon => [
        `Begin Polygon${texture}`,
        ...indented(3, polygonLines(polygon)),
        'End Polygon',
      ]),
    ),
    '   End PolyList',
    'End Brush',
  ];
}

function polygonLines({ normal, vertices }: Polygon): string[] {
  const [u, v] = textureAxes(normal);
  return [
    `Origin   ${vector(vertices[0])}`,
    `Normal   ${vector(normal)}`,
    `TextureU ${vector(u)}`,
    `TextureV ${vector(v)}`,
    ...vertices.map(vertex => `Vertex   ${vector(vertex)}`),
  ];
}

/** The texture of a wall stands upright. */
function textureAxes(normal: Point): [u: Point, v: Point] {
  const u = unit(cross(Math.abs(normal[2]) < 0.9 ? [0, 0, 1] : [1, 0, 0], normal));
  return [u, withoutDust(cross(normal, u))];
}

function cross(a: Point, b: Point): Point {
  return [a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]];
}
