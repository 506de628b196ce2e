import { Injectable } from '@angular/core';
import { CoreExternalContentDirective } from '@/core/directives/external-content';
import { type MediaPlayer, VIDEO_JS_PLAYER_CREATED } from '@/core/directives/format-text/media-player';
import { protectFromFrame } from '@/core/services/iframe-utils/frames';
import { CoreLang } from '@/core/services/lang';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { CoreEvents } from '@/core/singletons/events';
import { CoreMediaPlayerHelper } from '../classes/media-player-helper';

/** What a site says of a player in an attribute of the element. */
interface SetupData {
  techOrder?: string[];
  sources?: { src?: string }[];
  aspectRatio?: string;
}

/** A player, as far as its size is concerned. */
export interface SizedPlayer {
  videoWidth(): number;
  videoHeight(): number;
  currentWidth(): number;
  currentHeight(): number;
  height(pixels: number): void;
}

type PlayerFactory = typeof import('../classes/player').videojs;

/** Plays what the web view can't, with a player that comes with the app. */
@Injectable({ providedIn: 'root' })
export class AddonFilterMediaPluginVideoJSService {
  private factory?: Promise<PlayerFactory>;

  async createPlayer(element: HTMLMediaElement): Promise<void> {
    await Promise.all(
      [element, ...element.querySelectorAll('source')].map((part) =>
        CoreDirectivesRegistry.waitDirectivesReady(part, undefined, CoreExternalContentDirective),
      ),
    );

    const [videojs, language] = await Promise.all([this.getFactory(), CoreLang.getCurrentLanguage()]);
    const { aspectRatio } = readSetup(element);
    // The player writes its id into a style sheet for the whole app. Who has written the text could hide the app with it,
    // or read the user's token from the addresses of pictures.
    if (/[^\w-]/.test(element.id)) element.removeAttribute('id');
    element.removeAttribute('data-setup'); // it can name another id, and call the player's functions
    const player = videojs(element, {
      controls: true,
      techOrder: ['OgvJS'],
      sources: CoreMediaPlayerHelper.getSources(element),
      language,
      audioOnlyMode: element instanceof HTMLAudioElement,
      controlBar: { pictureInPictureToggle: false },
      aspectRatio,
    });
    // before this event, the player doesn't know the size of the video
    if (element instanceof HTMLVideoElement) player.on('loadedmetadata', () => this.fixVideoJSPlayerSize(player));
    CoreEvents.trigger(VIDEO_JS_PLAYER_CREATED, { element, player });
  }

  /** The player that was made of an element. */
  async findPlayer(element: HTMLMediaElement): Promise<MediaPlayer | undefined> {
    return this.factory && (await this.factory).getPlayer(element);
  }

  /** Puts a frame in the place of a video that the site's player would have shown from YouTube. */
  treatYoutubeVideos(element: HTMLElement): void {
    if (!element.classList.contains('video-js')) return;
    const { techOrder, sources } = readSetup(element);
    const url = techOrder?.[0] === 'youtube' ? CoreUrlUtils.getYoutubeEmbedUrl(sources?.[0]?.src) : undefined;
    if (!url) return;

    const frame = document.createElement('iframe');
    if (element.id) frame.id = element.id;
    const attributes = { src: url, frameborder: '0', allowfullscreen: '1', width: '100%', height: '300' };
    protectFromFrame(frame, url);
    Object.entries(attributes).forEach(([name, value]) => frame.setAttribute(name, value));
    element.replaceWith(frame);
  }

  /** Gives a player the proportions of its video. */
  fixVideoJSPlayerSize(player: SizedPlayer): void {
    const videoWidth = player.videoWidth();
    const videoHeight = player.videoHeight();
    const width = player.currentWidth();
    const height = player.currentHeight();
    if (!videoWidth || !videoHeight || !width || videoWidth === width) return;
    const expected = (width * videoHeight) / videoWidth;
    if (!height || Math.abs(height - expected) > 1) player.height(expected);
  }

  private getFactory(): Promise<PlayerFactory> {
    return (this.factory ??= this.loadFactory());
  }

  private async loadFactory(): Promise<PlayerFactory> {
    const styles = document.createElement('link');
    styles.rel = 'stylesheet';
    styles.href = 'assets/lib/video.js/video-js.min.css';
    document.head.append(styles);
    try {
      return (await import('../classes/player')).videojs;
    } catch (error) {
      // the next text with media tries to load it again
      this.factory = undefined;
      styles.remove();
      throw error;
    }
  }
}

function readSetup(element: HTMLElement): SetupData {
  const setup = element.getAttribute('data-setup') || element.getAttribute('data-setup-lazy') || '{}';
  return CoreTextUtils.parseJSON<SetupData>(setup, {});
}

export const AddonFilterMediaPluginVideoJS = makeSingletonProxy(AddonFilterMediaPluginVideoJSService);
