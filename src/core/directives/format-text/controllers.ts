import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreFrameElement } from '@/core/services/iframe-utils';
import { CoreEvents } from '@/core/singletons/events';
import { type MediaPlayer, VIDEO_JS_PLAYER_CREATED } from './media-player';

/** Keeps a part of a text quiet while the text is not on the screen. */
export interface ElementController {
  enable(): void;
  disable(): void;
  destroy(): void;
}

export class MediaElementController implements ElementController {
  private shouldResume = false;
  private player?: MediaPlayer;
  private readonly playerObserver = CoreEvents.on(VIDEO_JS_PLAYER_CREATED, ({ element, player }) => {
    if (element === this.media) this.player = player;
  });

  constructor(private readonly media: HTMLMediaElement, isEnabled: boolean) {
    if (!isEnabled) this.disable();
  }

  enable(): void {
    if (this.shouldResume) void Promise.resolve((this.player ?? this.media).play()).catch(() => undefined); // the user can start it by hand
    this.shouldResume = false;
  }

  disable(): void {
    const { media, player } = this;
    const isPlaying = player ? !player.paused() : !media.paused;
    this.shouldResume = isPlaying || media.autoplay && !media.played.length;
    media.autoplay = false;
    (player ?? media).pause();
  }

  destroy(): void {
    this.playerObserver.off();
    if (this.player) this.player.dispose();
    else this.media.pause();
  }
}

/** Takes a frame out of the text: nothing else stops what a foreign page does. */
export class FrameElementController implements ElementController {
  /** Resolved when the frame is wanted for the first time. */
  readonly firstEnabled = new CorePromisedValue<void>();
  private readonly placeholder = document.createComment('');

  constructor(private readonly frame: CoreFrameElement, isEnabled: boolean) {
    if (isEnabled) this.firstEnabled.resolve();
    else this.disable();
  }

  enable(): void {
    this.placeholder.replaceWith(this.frame);
    this.firstEnabled.resolve();
  }

  disable(): void {
    this.frame.replaceWith(this.placeholder);
  }

  destroy(): void {
    // it goes with the text
  }
}
