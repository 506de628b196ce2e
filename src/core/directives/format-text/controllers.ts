import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreFrameElement } from '@/core/services/iframe-utils';
import { CoreEvents } from '@/core/singletons/events';
import { type MediaPlayer, VIDEO_JS_PLAYER_CREATED } from './media-player';

/** Stops a part of a text while the text can't be seen. */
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

  constructor(
    private readonly media: HTMLMediaElement,
    isEnabled: boolean,
  ) {
    if (!isEnabled) this.disable();
  }

  enable(): void {
    // if the browser doesn't allow it, the user can start the player
    if (this.shouldResume) void Promise.resolve((this.player ?? this.media).play()).catch(() => undefined);
    this.shouldResume = false;
  }

  disable(): void {
    const { media, player } = this;
    const isPlaying = player ? !player.paused() : !media.paused;
    this.shouldResume = isPlaying || (media.autoplay && !media.played.length);
    media.autoplay = false;
    (player ?? media).pause();
  }

  destroy(): void {
    this.playerObserver.off();
    if (this.player) this.player.dispose();
    else this.media.pause();
  }
}

/** Removes a frame from the text while it can't be seen. That is the only way to stop a page of another site. */
export class FrameElementController implements ElementController {
  /** Resolved when the frame is shown for the first time. */
  readonly firstEnabled = new CorePromisedValue<void>();
  private readonly placeholder = document.createComment('');

  constructor(
    private readonly frame: CoreFrameElement,
    isEnabled: boolean,
  ) {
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
    // the frame is removed together with the text
  }
}
