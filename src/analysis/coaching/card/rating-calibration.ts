// What ranked players do, as far as the player card rates dimensions by rank instead of by lobby.
import type { DimensionId } from './card-parts';
import type { ScoreReference } from './card-scores';
import calibration from './rating-calibration.json';

/** The scores of typical matches, rising. */
export interface RankAnchors {
  /** Gold. */
  G: number;
  /** About Diamond: half-way between Gold and Grand Champion. */
  mid: number;
  /** Grand Champion. */
  C: number;
  /** Supersonic Legend. */
  S: number;
}

export interface CalibrationMode extends ScoreReference {
  /** Of the dimensions that are rated by rank. */
  anchors: Partial<Record<DimensionId, RankAnchors>>;
}

export interface RatingCalibration {
  /** The engine and the card whose measures these are. */
  engine: string;
  cardVersion: number;
  source: string;
  /** By team size. */
  modes: { readonly [mode: number]: CalibrationMode | undefined };
}

/** Made by scripts/rating-calibration.ts. */
export const RATING_CALIBRATION: RatingCalibration = calibration;
