/** What a chart shows, as text. */
export interface TextTable {
  caption?: string;
  head: string[];
  /** The first cell names its row. */
  rows: string[][];
}
