// The 3D replay viewer: a match, or one moment of it, played like a video.
import { CONE_PRESETS } from '../../../analysis/library/settings/viewer-settings';
import type { PlaybackChunk, PlaybackPlayer, PlaybackSummary } from '../../../analysis/reach/playback';
import type { PageBridge } from '../../ipc/page-bridge';
import { h } from '../dom';
import { closePopovers } from '../shell/popovers';
import { PlaybackCamera } from './cameras';
import { ConeMode } from './cone/cone-mode';
import { ControlBar } from './control-bar';
import type { MomentGeometry } from './effects/moment-overlay';
import { FrameRate } from './frame-rate';
import { BoostPanel, Scoreboard } from './hud';
import { CAMERAS, type CameraId } from './keys';
import { MatchChunks } from './match-chunks';
import { MatchPlayer } from './match-player';
import { MatchScene } from './match-scene';
import { NameTags } from './name-tags';
import { Stage } from './stage';
import type { TimeMark } from './time-line';
import { watchClicks } from './view-clicks';
import { ViewerChoices } from './viewer-choices';
import { ViewerFrame } from './viewer-frame';
import { type KeyActions, listenToKeys } from './viewer-keys';

/** A stretch of a match that is worth a look. Times in seconds of the replay. */
export interface ViewedMoment {
  title: string;
  caption: string;
  startT: number;
  endT: number;
  geometry?: MomentGeometry;
}

export interface ViewerOptions {
  matchId: string;
  /** Starts with this moment and plays it again and again. */
  moment?: ViewedMoment;
  /** More marks for the time line. */
  markers?: readonly TimeMark[];
  on2D?: () => void;
  /** With it, the viewer has a "Close". Called once, whoever closes the viewer. */
  onClose?: () => void;
}

type ViewerBridge = Pick<PageBridge, 'playback' | 'coneStates' | 'viewerSettings' | 'setViewerSettings'>;

/** What is there once the match is known. */
interface OpenMatch {
  summary: PlaybackSummary;
  players: readonly PlaybackPlayer[];
  scene: MatchScene;
  tags: NameTags;
  boost: BoostPanel;
}

/** Seconds: after a longer pause between two pictures, no more than this is played at once. */
const MAX_STEP = 0.1;
const KEYS =
  'Keys: Space or K play · J/L 10 s · ←/→ 5 s · , . frame (paused) · 0-9 jump · Shift+, Shift+. speed · F fullscreen · Home/End start/end · Shift+1-5 or C camera · Tab player · [ ] loop · O loop on/off · B boost panel';

export class ReplayViewer extends MatchPlayer implements KeyActions {
  protected readonly bar: ControlBar;
  private readonly frame: ViewerFrame;
  private readonly score = new Scoreboard();
  private readonly stage: Stage;
  private readonly camera: PlaybackCamera;
  protected readonly chunks: MatchChunks<PlaybackChunk>;
  private readonly choices: ViewerChoices;
  private readonly frameRate = new FrameRate();
  private readonly forgetClick: () => void;
  private match: OpenMatch | undefined;
  private cone: ConeMode | undefined;
  private followed = 0;
  private picture = 0;
  private lastPictureAt = 0;
  private isClosed = false;
  private isSuspended = false;

  constructor(
    private readonly bridge: ViewerBridge,
    private readonly options: ViewerOptions,
  ) {
    const { matchId, moment, on2D, onClose } = options;
    super(moment && { from: moment.startT, to: moment.endT });
    const playback = async (startT: number, endT: number) => {
      const answer = await bridge.playback({ matchId, startT, endT });
      return 'playback' in answer ? answer.playback : answer;
    };
    // Asked for first: the replay is read while the scene is built.
    this.chunks = new MatchChunks('replay', playback, {
      onChunk: chunk => this.take(chunk),
      onTrouble: text => this.frame.say(text),
    });
    const first = this.chunks.loadFirst(this.t);
    this.choices = new ViewerChoices(bridge);
    const choices = this.choices.read();

    this.bar = new ControlBar(this, this.line.clock);
    this.showLoop();
    const keys = `${KEYS}${on2D ? ' · T 2D view' : ''}${onClose ? ' · Esc close' : ''}`;
    const name = moment ? `3D replay: ${moment.title}` : '3D replay viewer';
    this.frame = new ViewerFrame(name, keys, this.line.element, this.bar.element);
    this.frame.lay(this.score.element, ...(moment ? [captionOf(moment)] : []));
    this.stage = new Stage(this.frame.view);
    this.camera = new PlaybackCamera(this.stage.camera, this.stage.orbit);
    listenToKeys(this.element, this.stage.canvas, this);
    this.forgetClick = watchClicks(
      this.stage.canvas,
      () => this.togglePlaying(),
      () => this.toggleFullscreen(),
    );
    void this.open(first, choices);
  }

  get element(): HTMLElement {
    return this.frame.element;
  }

  get show2D(): (() => void) | undefined {
    return this.options.on2D;
  }

  get leave(): (() => void) | undefined {
    return this.options.onClose && (() => this.close());
  }

  get escape(): (() => void) | undefined {
    if (this.bar.isMenuOpen) return closePopovers;
    return this.frame.isFullscreen ? () => this.toggleFullscreen() : this.leave;
  }

  // ---------- opening and closing ----------

  private async open(first: Promise<unknown>, choices: Promise<void>): Promise<void> {
    await choices;
    await first;
    if (this.isClosed || !this.match) return;
    const { moment } = this.options;
    const isSaved = this.choices.wasRead || !moment;
    this.turnCamera(isSaved ? this.choices.settings.playbackCamera : 'ball');
    this.addCone(this.match);
    await this.seek(moment?.startT ?? this.match.summary.firstT);
    if (this.isClosed) return;
    this.showLoop();
    this.setPlaying(moment !== undefined);
    this.picture = requestAnimationFrame(now => this.animate(now));
  }

  /** The first chunk tells who played, on which pads, and how long. */
  private take(chunk: PlaybackChunk): void {
    if (!this.match && chunk.frameCount > 0) this.setMatch(chunk);
    this.frame.say('');
    this.line.showBuffered(this.chunks.windows);
  }

  private setMatch(chunk: PlaybackChunk): void {
    const { markers = [], moment } = this.options;
    const { match: summary, players } = chunk;
    const scene = new MatchScene(this.stage, chunk, moment);
    const tags = new NameTags(players);
    const boost = new BoostPanel(players);
    this.summary = summary;
    this.match = { summary, players, scene, tags, boost };
    this.frame.lay(tags.element, boost.element);
    this.line.setMatch(summary, players, markers);
    this.bar.setPlayers(players);
    this.follow(
      Math.max(
        0,
        players.findIndex(({ isMe }) => isMe),
      ),
    );
  }

  private addCone({ players, scene, summary }: OpenMatch): void {
    const { bridge, choices, element, frame, options, stage } = this;
    const { matchId } = options;
    this.cone = new ConeMode({
      ...{ stage, scene, players, choices, bounds: summary },
      carStates: async (startT, endT) => {
        const answer = await bridge.coneStates({ matchId, startT, endT });
        return 'cone' in answer ? answer.cone : answer;
      },
      onSwitch: isOn => {
        element.classList.toggle('v3d-cone-mode', isOn);
        if (!isOn) this.turnCamera(choices.settings.playbackCamera);
      },
    });
    frame.top.append(this.cone.buttons);
    frame.lay(this.cone.panel.element);
  }

  close(): void {
    if (this.isClosed) return;
    this.isClosed = true;
    cancelAnimationFrame(this.picture);
    this.forgetClick();
    this.chunks.close();
    this.cone?.close();
    this.match?.scene.dispose();
    this.stage.dispose();
    this.element.remove();
    this.options.onClose?.();
  }

  /** While something covers the viewer, it stands still. */
  setSuspended(isSuspended: boolean): void {
    this.isSuspended = isSuspended;
  }

  // ---------- pictures ----------

  private animate(now: number): void {
    const seconds = Math.min(MAX_STEP, (now - this.lastPictureAt) / 1000);
    this.lastPictureAt = now;
    this.picture = requestAnimationFrame(next => this.animate(next));
    if (this.isSuspended || !this.match || this.frame.view.offsetParent === null) return;
    this.frameRate.add(seconds);
    if (this.frame.isStatsShown) this.showStats();
    this.frame.update(now, !this.isPlaying || this.line.isDragging || this.bar.isMenuOpen);
    if (this.isPlaying) this.play(seconds, this.match.summary);
    this.draw(seconds);
  }

  private draw(seconds: number): void {
    const { followed, match, stage, t } = this;
    if (!match) return;
    const chunk = this.chunks.at(t, match.summary);
    if (!chunk || chunk.frameCount === 0) {
      void this.chunks.load(t, match.summary);
      return;
    }
    const { boost, scene, summary, tags } = match;
    const cone = this.cone?.isOn ? this.cone : undefined;
    const { mode } = this.camera;
    const inFront = !cone && (mode === 'chase' || mode === 'ball') ? followed : -1;
    const rate = this.isPlaying ? this.rate : 0;
    scene.show(chunk, t, { eye: stage.camera.position, followed: inFront, played: seconds * rate });
    if (cone) {
      cone.draw({ followed, rate, seconds, t });
    } else {
      this.camera.update(scene.carBody(followed), scene.ballPosition, seconds);
      scene.openSide(this.camera.isBeside);
    }
    stage.render(!cone && this.frameRate.bloom);
    tags.show(scene, stage, inFront);
    boost.show(scene);
    this.score.show(summary.events, t, scene.sample.clock);
    this.line.showTime(t);
  }

  private showStats(): void {
    const { bloom, fps } = this.frameRate;
    const { height, width } = this.stage.canvas;
    const more = this.cone?.isOn ? this.cone.stats : bloom ? ' · bloom' : '';
    this.frame.showStats(`${fps.toFixed(0)} fps · ${width}×${height}${more}`);
  }

  protected jumped(): void {
    if (this.isClosed) return;
    this.match?.scene.cut();
    this.camera.cut();
    this.cone?.camera.cut();
    this.draw(0);
  }

  // ---------- what is seen ----------

  setCamera(id: CameraId): void {
    if (this.cone?.isOn) {
      const preset = CONE_PRESETS[CAMERAS.findIndex(camera => camera.id === id)];
      if (preset) this.cone.choosePreset(preset);
      return;
    }
    if (id !== this.choices.settings.playbackCamera) {
      this.choices.change(settings => ({ ...settings, playbackCamera: id }));
    }
    this.turnCamera(id);
    this.draw(0);
  }

  private turnCamera(id: CameraId): void {
    this.camera.use(id);
    this.bar.showCamera(id);
  }

  nextCamera(): void {
    if (this.cone?.isOn) {
      this.cone.nextPreset();
      return;
    }
    const index = CAMERAS.findIndex(({ id }) => id === this.camera.mode);
    this.setCamera(CAMERAS[(index + 1) % CAMERAS.length].id);
  }

  follow(player: number): void {
    this.followed = player;
    this.bar.showFollowed(player);
    this.camera.cut();
    this.cone?.camera.cut();
  }

  followNext(step: 1 | -1): void {
    const count = this.match?.players.length;
    if (count) this.follow((this.followed + step + count) % count);
  }

  toggleBoost(): void {
    const panel = this.match?.boost.element;
    if (!panel) return;
    panel.hidden = !panel.hidden;
    this.bar.showBoost(!panel.hidden);
  }

  toggleStats(): void {
    this.frame.toggleStats();
    this.bar.showStats(this.frame.isStatsShown);
  }

  toggleFullscreen(): void {
    this.frame.setFullscreen(!this.frame.isFullscreen);
    this.bar.showFullscreen(this.frame.isFullscreen);
  }

  stir(): void {
    this.frame.stir();
  }
}

function captionOf({ caption, title }: ViewedMoment): HTMLElement {
  const box = h('div', 'v3d-caption');
  box.append(h('b', undefined, title));
  if (caption) box.append(h('p', undefined, caption));
  return box;
}
