/** In a name they would turn around the sentence that the name stands in. */
export function withoutDirectionMarks(name: string): string {
  return name.replace(/\p{Bidi_Control}/gu, '');
}
