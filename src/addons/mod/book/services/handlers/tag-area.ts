import { Injectable, type Type } from '@angular/core';
import { canDownloadFiles } from '@/core/features/course/classes/resource-features';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreTagAreaHandler } from '@/core/features/tag/services/tag-area-delegate';
import type { CoreTagFeedItem } from '@/core/features/tag/types';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { makeSingletonProxy } from '@/core/singletons';

/** Lists the chapters that carry a tag. */
@Injectable({ providedIn: 'root' })
export class AddonModBookTagAreaHandlerService implements CoreTagAreaHandler {
  name = 'AddonModBookTagAreaHandler';
  type = 'mod_book/book_chapters';

  isEnabled(): Promise<boolean> {
    return canDownloadFiles();
  }

  /** The links name the book. The app also wants to know its course module. */
  async parseContent(content: string): Promise<CoreTagFeedItem[]> {
    const { CoreTagHelper } = await import('@/core/features/tag/services/tag-helper');
    return Promise.all(CoreTagHelper.parseFeedContent(content).map(async (item) => {
      const { b, id } = CoreUrlUtils.extractUrlParams(item.url);
      if (!b || id) return item;
      const module = await CoreCourse.getModuleBasicInfoByInstance(parseInt(b, 10), 'book', {
        readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
      });
      return { ...item, url: `${item.url}&id=${module.id}` };
    }));
  }

  async getComponent(): Promise<Type<unknown>> {
    return (await import('@/core/features/tag/components/components.module')).CoreTagFeedComponent;
  }
}

export const AddonModBookTagAreaHandler = makeSingletonProxy(AddonModBookTagAreaHandlerService);
