// What professionals do in their matches, measured as the player's own matches are.
import type { CardMeasures } from './card-parts';
import snapshot from './pro-card-snapshot.json';

export interface ProCardSnapshot {
  /** The engine and the card whose measures these are. */
  engine: string;
  cardVersion: number;
  /** Names the matches for the player, such as an event and its year. */
  source: string;
  rows: ProCardRow[];
}

/** One professional in one match. */
export interface ProCardRow {
  /** Team size. */
  mode: number;
  /** Stands for the same professional in every row, whose name nobody keeps. */
  player: number;
  measures: CardMeasures;
}

/** Made by scripts/pro-card-snapshot.ts. */
export const PRO_CARD_SNAPSHOT: ProCardSnapshot = snapshot;
