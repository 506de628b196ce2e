/*
 * Prepares audio and video in two ways. `filter` works on the text and lets the service put frames
 * in the place of YouTube videos; `handleHtml` works on elements and either hands each one to the
 * app's player or strips it down to a plain media element.
 */
import { Injectable } from '@angular/core';
import { CoreFilterDefaultHandler } from '@/core/features/filter/services/handlers/default-filter';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreMediaPlayerHelper } from '../../classes/media-player-helper';
import { AddonFilterMediaPluginVideoJS } from '../videojs';

/** Audio and video, which sites prepare for a player of their own. */
@Injectable({ providedIn: 'root' })
export class AddonFilterMediaPluginHandlerService extends CoreFilterDefaultHandler {
  override name = 'AddonFilterMediaPluginHandler';
  override filterName = 'mediaplugin';

  override filter(text: string): string {
    // Spares the parsing of texts without a video. Audio doesn't matter here, as only videos can
    // become frames.
    if (!text.includes('<video')) return text;

    const container = CoreDomUtils.convertToElement(text);
    container.querySelectorAll('video').forEach((video) => AddonFilterMediaPluginVideoJS.treatYoutubeVideos(video));
    return container.innerHTML;
  }

  override handleHtml(container: HTMLElement): void {
    for (const media of container.querySelectorAll<HTMLMediaElement>('video, audio')) {
      if (CoreMediaPlayerHelper.mediaUsesJavascriptPlayer(media)) {
        void AddonFilterMediaPluginVideoJS.createPlayer(media);
      } else {
        // Without the class and the setup, nothing marks the element for a script player any more,
        // and the web view plays it.
        media.classList.remove('video-js');
        ['data-setup', 'data-setup-lazy'].forEach((name) => media.removeAttribute(name));
      }
    }
  }
}

export const AddonFilterMediaPluginHandler = makeSingletonProxy(AddonFilterMediaPluginHandlerService);
