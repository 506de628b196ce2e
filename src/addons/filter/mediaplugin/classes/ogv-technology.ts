// eslint-disable-next-line @typescript-eslint/triple-slash-reference -- the package has no types
/// <reference path="./ogv.d.ts" />
import { OGVLoader, OGVPlayer } from 'ogv';
import videojs from 'video.js';

/** What a player asks its technology for, and what it sets. They are properties of the element. */
const WRITTEN = [
  'autoplay',
  'currentTime',
  'defaultMuted',
  'defaultPlaybackRate',
  'loop',
  'muted',
  'playbackRate',
  'poster',
  'preload',
  'volume',
] as const;
const READ = [
  ...WRITTEN,
  'buffered',
  'currentSrc',
  'duration',
  'ended',
  'error',
  'networkState',
  'paused',
  'played',
  'readyState',
  'seekable',
  'seeking',
  'videoHeight',
  'videoWidth',
] as const;
const EVENTS = [
  'loadstart',
  'suspend',
  'abort',
  'error',
  'emptied',
  'stalled',
  'loadedmetadata',
  'loadeddata',
  'canplay',
  'canplaythrough',
  'playing',
  'waiting',
  'seeking',
  'seeked',
  'ended',
  'durationchange',
  'timeupdate',
  'progress',
  'play',
  'pause',
  'ratechange',
  'resize',
  'volumechange',
];

interface TechnologyOptions {
  source?: { src: string };
  autoplay?: boolean;
  loop?: boolean;
  preload?: HTMLMediaElement['preload'];
}

/** The part of a technology's base class that is used here. */
interface TechnologyBase {
  options_: TechnologyOptions;
  el_: HTMLVideoElement;
  trigger(event: string | { type: string }): void;
  triggerReady(): void;
  dispose(): void;
}

const Technology = videojs.getComponent('Tech') as unknown as new (
  options: TechnologyOptions,
  ready?: () => void,
) => TechnologyBase;

/** Lets the script player show what only the decoders in the page can play. */
class OgvTechnology extends Technology {
  constructor(options: TechnologyOptions, ready?: () => void) {
    super(options, ready);
    const { source, autoplay = false, loop = false, preload = 'metadata' } = options;
    Object.assign(this.el_, { autoplay, loop, preload });
    if (source) this.src(source.src);
    this.triggerReady();
  }

  static isSupported(): boolean {
    return typeof WebAssembly === 'object';
  }

  static canPlayType(type: string): string {
    return /^(?:video|audio|application)\/(?:ogg|webm)/i.test(type) ? 'maybe' : '';
  }

  static canPlaySource({ type }: { type: string }): string {
    return this.canPlayType(type);
  }

  createEl(): HTMLVideoElement {
    const element = new OGVPlayer();
    element.className = 'vjs-tech';
    EVENTS.forEach((name) => element.addEventListener(name, () => this.trigger({ type: name })));
    return element;
  }

  override dispose(): void {
    this.el_.pause();
    super.dispose();
  }

  src(url?: string): string | undefined {
    if (url) this.el_.src = url;
    return this.el_.src;
  }

  setSrc(url: string): void {
    this.src(url);
  }

  load(): void {
    this.el_.load();
  }

  play(): Promise<void> {
    return this.el_.play();
  }

  pause(): void {
    this.el_.pause();
  }

  controls(): boolean {
    // the player has its own controls
    return false;
  }

  setControls(): void {
    // the player has its own controls
  }

  supportsFullScreen(): boolean {
    // the player itself takes the full screen
    return false;
  }
}

const methods = OgvTechnology.prototype as unknown as Record<string, (this: TechnologyBase, value?: never) => unknown>;
for (const name of READ)
  methods[name] = function () {
    return this.el_[name];
  };
for (const name of WRITTEN)
  methods[`set${name[0].toUpperCase()}${name.slice(1)}`] = function (value) {
    this.el_[name] = value!;
  };
Object.assign(methods, { featuresVolumeControl: true, featuresTimeupdateEvents: true, featuresProgressEvents: true });

/** Lets the player know of the decoders. */
export function registerOgvTechnology(): void {
  OGVLoader.base = new URL('assets/lib/ogv', document.baseURI).href;
  videojs.registerTech('OgvJS', OgvTechnology);
}
