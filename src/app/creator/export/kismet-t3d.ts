// The logic of a course as text, to be pasted into the main sequence of a level's Kismet.
import type { MapDesign } from '../design';
import { type KismetObject, kismetGraph } from './kismet-graph';
import { indented, quoted, textOf } from './t3d-text';

/** Empty when the course has neither checkpoints nor reset zones. */
export function kismetT3d(design: MapDesign): string {
  const objects = kismetGraph(design);
  const classes = new Map(objects.map(({ cls, name }) => [name, cls]));
  return textOf(objects.flatMap(object => objectLines(object, name => `${classes.get(name)}'${name}'`)));
}

function objectLines(object: KismetObject, reference: (name: string) => string): string[] {
  const { at, cls, comment, name, outputs = [], properties = [], variables = [] } = object;
  const links = outputs.map(slot =>
    slot.map(({ input, op }) => `(LinkedOp=${reference(op)}${input ? `,InputLinkIdx=${input}` : ''})`),
  );
  return [
    `Begin Object Class=${cls} Name=${name}`,
    ...indented(3, [
      ...links.flatMap((slot, i) => (slot.length > 0 ? `OutputLinks(${i})=(Links=(${slot}))` : [])),
      ...variables.map((slot, i) => `VariableLinks(${i})=(LinkedVariables=(${slot.map(reference)}))`),
      ...properties,
      ...(comment ? [`ObjComment=${quoted(comment)}`] : []),
      `ObjPosX=${at[0]}`,
      `ObjPosY=${at[1]}`,
      "ParentSequence=Sequence'Main_Sequence'",
      `Name="${name}"`,
      `ObjectArchetype=${cls}'Engine.Default__${cls}'`,
    ]),
    'End Object',
  ];
}
