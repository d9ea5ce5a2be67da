// Looks for faults in exported text that UDK would silently paste as half a map.
import { inTurns } from '../../../shared/in-turns';
import { EOL } from './t3d-text';

const BLOCK = /^(Begin|End) (\w+)/;
const NAMED = /^Begin (Actor|Object|Brush) (?:Class=\w+ )?Name=(\w+)/;
const MODEL = /^Brush=Model'(\w+)'$/;
const COMPONENT = /^(?:BrushComponent|CollisionComponent|Components\(\d+\))=BrushComponent'(\w+)'$/;
const REFERENCE = /[A-Za-z_]\w*'([\w.:]+)'/g;

/** `actors` comes in pieces of whole lines. */
export async function t3dProblems(actors: readonly string[], kismet: string): Promise<string[]> {
  const actorLines = new BlockCheck('actors.t3d');
  const names = { Actor: new Set<string>(), Object: new Set<string>(), Brush: new Set<string>() };
  const dangling: string[] = [];
  for await (const text of inTurns(actors)) {
    for (const line of linesOf(text)) {
      const where = actorLines.read(line);
      const [, block, name] = NAMED.exec(line) ?? [];
      // Components are known within their actor alone.
      if (block === 'Actor') names.Object.clear();
      if (block) names[block as keyof typeof names].add(name);
      const model = MODEL.exec(line)?.[1];
      if (model && !names.Brush.has(model)) dangling.push(`${where}: model ${model} is not defined`);
      const component = COMPONENT.exec(line)?.[1];
      if (component && !names.Object.has(component)) {
        dangling.push(`${where}: component ${component} is not defined in its actor`);
      }
    }
  }

  const kismetLines = new BlockCheck('kismet.t3d');
  const lines = linesOf(kismet);
  const objects = new Set(lines.map(line => NAMED.exec(line)?.[2]));
  for (const line of lines) {
    const where = kismetLines.read(line);
    const [field] = /^(?:OutputLinks|VariableLinks|Originator|ObjValue)/.exec(line) ?? [];
    if (!field) continue;
    const known = field === 'Originator' || field === 'ObjValue' ? names.Actor : objects;
    for (const [reference, name] of line.matchAll(REFERENCE)) {
      if (!known.has(name)) dangling.push(`${where}: ${reference} is not defined`);
    }
  }
  return [...actorLines.end(), ...kismetLines.end(), ...dangling];
}

function linesOf(text: string): string[] {
  return text
    .split(EOL)
    .slice(0, -1)
    .map(line => line.trim());
}

/** Every block that begins must end, and so must every quoted text. */
class BlockCheck {
  private readonly problems: string[] = [];
  private readonly open: string[] = [];
  private line = 0;

  constructor(private readonly file: string) {}

  /** Answers where the line is. */
  read(line: string): string {
    const where = `${this.file}:${++this.line}`;
    const [, edge, word] = BLOCK.exec(line) ?? [];
    if (edge === 'Begin') this.open.push(word);
    if (edge === 'End') {
      const closed = this.open.pop() ?? 'nothing';
      if (closed !== word) this.problems.push(`${where}: End ${word} closes ${closed}`);
    }
    const quotes = line.replace(/\\[\\"]/g, '').split('"').length - 1;
    if (quotes % 2 === 1) this.problems.push(`${where}: a quoted value doesn't close`);
    return where;
  }

  end(): string[] {
    return [...this.problems, ...this.open.map(word => `${this.file}: Begin ${word} is never closed`)];
  }
}
