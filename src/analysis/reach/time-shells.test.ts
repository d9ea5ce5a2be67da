import { expect, test } from 'vitest';
import { AIR_GRID, AIR_HEIGHTS, arrivalTimes } from './arrival-grid';
import type { ArrivalTime } from './arrival-time';
import { timeShells } from './time-shells';

function layersOf(timeTo: ArrivalTime): Float32Array[] {
  return AIR_HEIGHTS.map(z => arrivalTimes(AIR_GRID, z, timeTo));
}

/** How often each edge of the triangles occurs, whichever way round. */
function edgeCounts(positions: Float32Array): Map<string, number> {
  const corners = Array.from({ length: positions.length / 3 }, (_, corner) =>
    positions.subarray(3 * corner, 3 * corner + 3).join(' '),
  );
  const counts = new Map<string, number>();
  for (const [index, corner] of corners.entries()) {
    const next = corners[index % 3 === 2 ? index - 2 : index + 1];
    // A triangle that has shrunk to a line closes nothing.
    const edge = [corner, next].sort().join(' to ');
    if (corner !== next) counts.set(edge, (counts.get(edge) ?? 0) + 1);
  }
  return counts;
}

test('a shell has no hole but on the floor', () => {
  const layers = layersOf((x, y, z) => Math.hypot(x - 3500, y - 4000, z) / 1300);
  for (const { positions } of timeShells(layers)) {
    expect(positions.length).toBeGreaterThan(0);
    const open = [...edgeCounts(positions)].filter(([, count]) => count % 2 === 1);
    expect(open.length).toBeGreaterThan(0);
    for (const [edge] of open) expect(edge).toMatch(/ 0 to .* 0$/);
  }
});

test('a shell lies where the car is after its time, and faces away from where it started', () => {
  const shells = timeShells(layersOf((x, y, z) => Math.hypot(x, y, z) / 1000));
  const { normals, positions } = shells[2];
  for (let corner = 0; corner < positions.length; corner += 3) {
    const [x, y, z] = positions.subarray(corner);
    // The floor is as far away as the lowest layer.
    const radius = Math.hypot(x, y, Math.max(z, AIR_HEIGHTS[0]));
    expect(Math.abs(radius - 1000)).toBeLessThan(30);
    const [outX, outY, outZ] = normals.subarray(corner);
    expect(outX * x + outY * y + outZ * z).toBeGreaterThan(0.9 * Math.hypot(x, y, z));
  }
});

test('a car that reaches nothing has no shells', () => {
  for (const { positions } of timeShells(layersOf(() => Number.POSITIVE_INFINITY))) {
    expect(positions).toHaveLength(0);
  }
});
