/*
 * Turns the frames of interactive contents into players of the app, in two steps. First filter
 * works on the text and swaps each h5p-iframe frame for an empty placeholder that carries its
 * address. Once the text is in the page, handleHtml finds these placeholders and creates the
 * components. Frames of the class h5p-player remain frames and only get a changed address and a
 * minimum height.
 */
import { Injectable, type ViewContainerRef } from '@angular/core';
import { CoreFilterDefaultHandler } from '@/core/features/filter/services/handlers/default-filter';
import type { CoreFilterFormatTextOptions, CoreFilterRecord } from '@/core/features/filter/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { makeSingletonProxy } from '@/core/singletons';

/** In pixels: less hides the content's own controls. */
const MIN_HEIGHT = 400;
/**
 * The two steps share nothing but this class and the data attribute beside it, so both must use
 * the same ones.
 */
const PLACEHOLDER = 'core-h5p-tmp-placeholder';

/** Interactive content of the site, which comes in frames. */
@Injectable({ providedIn: 'root' })
export class AddonFilterDisplayH5PHandlerService extends CoreFilterDefaultHandler {
  override name = 'AddonFilterDisplayH5PHandler';
  override filterName = 'displayh5p';

  override filter(text: string): string {
    // A cheap test that spares most texts the parsing; the selectors below decide what really is a
    // frame.
    if (!text.includes('h5p-player') && !text.includes('h5p-iframe')) return text;

    const container = CoreDomUtils.convertToElement(text);
    container.querySelectorAll<HTMLIFrameElement>('iframe.h5p-iframe').forEach((frame) => {
      const placeholder = document.createElement('div');
      placeholder.className = PLACEHOLDER;
      placeholder.dataset['playerSrc'] = frame.getAttribute('src') ?? '';
      frame.replaceWith(placeholder);
    });
    const players = container.querySelectorAll<HTMLIFrameElement>('iframe.h5p-player');
    players.forEach((frame) => {
      // without this, the site may lead to its own page of the content, for which there is no room in a frame
      frame.setAttribute(
        'src',
        CoreUrlUtils.addParamsToUrl(frame.getAttribute('src') ?? '', { preventredirect: false }),
      );
      // parseInt drops the unit, and a missing height counts as 0. With the attribute "300" and
      // the style "350px", the larger one is 350, so the frame gets 400px; with "500" it is left
      // alone.
      const heights = [frame.getAttribute('height'), frame.style.height].map(
        (height) => parseInt(height ?? '', 10) || 0,
      );
      if (Math.max(...heights) < MIN_HEIGHT) frame.style.height = `${MIN_HEIGHT}px`;
    });
    // Not awaited: the filtered text is returned without waiting for the script.
    if (players.length)
      void import('@/core/features/h5p/classes/helper').then(({ CoreH5PHelper }) => CoreH5PHelper.addResizerScript());
    return container.innerHTML;
  }

  /** Puts a player in the place of each content. */
  override async handleHtml(
    container: HTMLElement,
    _filter: CoreFilterRecord,
    _options: CoreFilterFormatTextOptions,
    viewContainerRef: ViewContainerRef,
    component?: string,
    componentId?: string | number,
  ): Promise<void> {
    const placeholders = container.querySelectorAll<HTMLElement>(`div.${PLACEHOLDER}`);
    if (!placeholders.length) return;

    const { CoreH5PPlayerComponent } = await import('@/core/features/h5p/components/components.module');
    placeholders.forEach((placeholder) => {
      // the text was replaced while the player was being loaded
      if (!container.contains(placeholder)) return;
      // The container first adds the player at its own place; replaceWith then moves the element
      // into the text, while the container still destroys it with its view.
      const player = viewContainerRef.createComponent(CoreH5PPlayerComponent);
      Object.assign(player.instance, { src: placeholder.dataset['playerSrc'] ?? '', component, componentId });
      placeholder.replaceWith(player.instance.elementRef.nativeElement);
      // Values assigned directly to the instance don't tell Angular that there is something to
      // check.
      player.changeDetectorRef.markForCheck();
    });
  }
}

export const AddonFilterDisplayH5PHandler = makeSingletonProxy(AddonFilterDisplayH5PHandlerService);
