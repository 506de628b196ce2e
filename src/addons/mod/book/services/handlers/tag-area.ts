/*
 * Turns the site's list of tagged book chapters into items whose links the app can follow, by
 * looking up the course module of each book that a link names only by b.
 */
import { Injectable } from '@angular/core';
import { canDownloadFiles } from '@/core/features/course/classes/resource-features';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreTagFeedAreaHandler } from '@/core/features/tag/classes/feed-area-handler';
import type { CoreTagFeedItem } from '@/core/features/tag/types';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { makeSingletonProxy } from '@/core/singletons';

/** Lists the chapters that carry a tag. */
@Injectable({ providedIn: 'root' })
export class AddonModBookTagAreaHandlerService extends CoreTagFeedAreaHandler {
  name = 'AddonModBookTagAreaHandler';
  type = 'mod_book/book_chapters';

  override isEnabled(): Promise<boolean> {
    return canDownloadFiles();
  }

  /** The links name the book. The app also wants to know its course module. */
  override async parseContent(content: string): Promise<CoreTagFeedItem[]> {
    return Promise.all(
      (await super.parseContent(content)).map(async (item) => {
        const { b, id } = CoreUrlUtils.extractUrlParams(item.url);
        // Without b there is nothing to look up, and a link that has an id already needs no second
        // one.
        if (!b || id) return item;
        // This runs for each such item, so an answer from the cache is preferred to asking the
        // site again.
        const module = await CoreCourse.getModuleBasicInfoByInstance(parseInt(b, 10), 'book', {
          readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
        });
        // If b=5 belongs to module 93, "&id=93" is appended. The item is copied, so the parsed one
        // stays as it was.
        return { ...item, url: `${item.url}&id=${module.id}` };
      }),
    );
  }
}

export const AddonModBookTagAreaHandler = makeSingletonProxy(AddonModBookTagAreaHandlerService);
