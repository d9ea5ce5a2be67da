// How many pictures a second the viewer manages. On a slow machine the shine of bright things goes, for good.

const MIN_FPS_FOR_BLOOM = 45;
/** Seconds below that before bloom is given up. */
const PATIENCE = 3;

export class FrameRate {
  bloom = true;
  /** Both of about the last second. */
  private pictures = 0;
  private seconds = 0;
  private slowFor = 0;

  get fps(): number {
    return this.seconds > 0 ? this.pictures / this.seconds : 0;
  }

  /** One more picture, so long after the last one. */
  add(seconds: number): void {
    const kept = Math.exp(-seconds);
    this.pictures = kept * this.pictures + 1;
    this.seconds = kept * this.seconds + seconds;
    this.slowFor = this.fps < MIN_FPS_FOR_BLOOM ? this.slowFor + seconds : 0;
    if (!this.bloom || this.slowFor <= PATIENCE) return;
    this.bloom = false;
    console.info(`3D replay: bloom off (${this.fps.toFixed(0)} fps)`);
  }
}
