/*
 * Turns the HTML that lists a tag's users into feed elements, and loads the component for them on
 * demand.
 */
import { Injectable, type Type } from '@angular/core';
import type { CoreTagAreaHandler } from '@/core/features/tag/services/tag-area-delegate';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreUserTagFeedElement } from '../../types';

/**
 * The id has to be the first parameter: /user/view.php?id=12&course=3 gives 12, but
 * ?course=3&id=12 doesn't match.
 */
const PROFILE_URL = /\/user\/(?:profile|view)\.php\?id=(\d+)/;

/** Lists the users who have a tag among their interests. */
@Injectable({ providedIn: 'root' })
export class CoreUserTagAreaHandlerService implements CoreTagAreaHandler {
  readonly name = 'CoreUserTagAreaHandler';
  readonly type = 'core/user';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  parseContent(content: string): CoreUserTagFeedElement[] {
    const boxes = CoreDomUtils.convertToElement(content).querySelectorAll('div.user-box');
    return Array.from(boxes).flatMap((box) => {
      const link = box.querySelector('a:first-child');
      const url = link?.getAttribute('href') ?? '';
      const id = PROFILE_URL.exec(url)?.[1];
      // Without a link or a user id in its address, a box gives an empty list, which flatMap
      // drops.
      if (!link || !id) return [];

      const avatarUrl = link.querySelector('img.userpicture')?.getAttribute('src') ?? '';
      // The text of the whole box serves as heading and as full name.
      const heading = box.textContent?.trim() ?? '';
      return [
        {
          avatarUrl,
          heading,
          details: [],
          url,
          user: { id: Number(id), profileimageurl: avatarUrl, fullname: heading },
        },
      ];
    });
  }

  async getComponent(): Promise<Type<unknown>> {
    // The dynamic import loads the components module only when this is called.
    return (await import('../../components/components.module')).CoreUserTagAreaComponent;
  }
}

export const CoreUserTagAreaHandler = makeSingletonProxy(CoreUserTagAreaHandlerService);
