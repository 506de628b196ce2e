import { Injectable } from '@angular/core';
import { CoreFilterDefaultHandler } from '@/core/features/filter/services/handlers/default-filter';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { makeSingletonProxy } from '@/core/singletons';

/** In pixels: less hides the content's own controls. */
const MIN_HEIGHT = 400;

/** Interactive content of the site, which comes in frames. */
@Injectable({ providedIn: 'root' })
export class AddonFilterDisplayH5PHandlerService extends CoreFilterDefaultHandler {
  override name = 'AddonFilterDisplayH5PHandler';
  override filterName = 'displayh5p';

  override filter(text: string): string {
    if (!text.includes('h5p-player')) return text;

    const container = CoreDomUtils.convertToElement(text);
    container.querySelectorAll<HTMLIFrameElement>('iframe.h5p-player').forEach((frame) => {
      // the page that the site would lead to otherwise has no room in a frame
      frame.setAttribute('src', CoreUrlUtils.addParamsToUrl(frame.getAttribute('src') ?? '', { preventredirect: false }));
      const heights = [frame.getAttribute('height'), frame.style.height].map((height) => parseInt(height ?? '', 10) || 0);
      if (Math.max(...heights) < MIN_HEIGHT) frame.style.height = `${MIN_HEIGHT}px`;
    });
    return container.innerHTML;
  }
}

export const AddonFilterDisplayH5PHandler = makeSingletonProxy(AddonFilterDisplayH5PHandlerService);
