// How many pictures a second the viewer manages. On a slow machine the shine of bright things goes, for good.

const MIN_FPS_FOR_BLOOM = 45;
/** Seconds below that before bloom is given up. */
const PATIENCE = 3;

export class FrameRate {
  fps = 0;
  bloom = true;
  private slowFor = 0;

  add(seconds: number): void {
    if (seconds > 0) this.fps = this.fps === 0 ? 1 / seconds : 0.93 * this.fps + 0.07 / seconds;
    this.slowFor = this.fps < MIN_FPS_FOR_BLOOM ? this.slowFor + seconds : 0;
    if (!this.bloom || this.slowFor <= PATIENCE) return;
    this.bloom = false;
    console.info(`3D replay: bloom off (${this.fps.toFixed(0)} fps)`);
  }
}
