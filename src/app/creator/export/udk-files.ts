// The texts that a player takes to UDK to build a design.
import { inTurns } from '../../../shared/in-turns';
import type { MapDesign } from '../design';
import { validateDesign } from '../validate-design';
import { actorsT3d } from './actors-t3d';
import { buildText } from './build-text';
import { kismetT3d } from './kismet-t3d';
import { t3dProblems } from './t3d-check';

/** Each text in pieces, as one alone may have tens of megabytes. */
export interface UdkFiles {
  'actors.t3d': string[];
  /** An empty text when the design has no logic. */
  'kismet.t3d': string[];
  'BUILD.txt': string[];
}

const MOST_TOLD = 5;

/** Gives way to the event loop. Throws rather than hand out what UDK couldn't read. */
export async function udkFiles(saved: MapDesign): Promise<UdkFiles> {
  const checked = validateDesign(saved);
  if (!checked.ok) {
    const problems = checked.problems.map(({ code, path }) => `${code} at ${path}`);
    throw new Error(`The design is not valid: ${problems.join(', ')}`);
  }
  const { design } = checked;
  const actors: string[] = [];
  for await (const text of inTurns(actorsT3d(design))) actors.push(text);
  const kismet = kismetT3d(design);
  const problems = await t3dProblems(actors, kismet);
  if (problems.length > 0) {
    throw new Error(`The export failed its T3D check: ${problems.slice(0, MOST_TOLD).join('; ')}`);
  }
  return { 'actors.t3d': actors, 'kismet.t3d': [kismet], 'BUILD.txt': [buildText(design)] };
}
