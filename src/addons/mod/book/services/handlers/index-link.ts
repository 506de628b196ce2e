/*
 * Turns a web link to a book into navigation inside the app: the base class is given the module
 * name and b, and getModNavOptions adds a second step to the contents page, with the chapter from
 * the link if there is one.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { canDownloadFiles } from '@/core/features/course/classes/resource-features';
import type { CoreContentLinksParams } from '@/core/features/contentlinks/types';
import type { CoreSiteNavigationOptions } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to books. */
@Injectable({ providedIn: 'root' })
export class AddonModBookIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModBookLinkHandler';

  constructor() {
    super('AddonModBook', 'book', 'b');
  }

  /** Opens the book at the chapter, or where the user has put it down. */
  override getModNavOptions(_url: string, { chapterid }: CoreContentLinksParams): CoreSiteNavigationOptions {
    // A link with chapterid=12 gives the number 12. Without it, undefined goes along and no
    // chapter is named.
    const chapterId = chapterid ? parseInt(chapterid, 10) : undefined;
    return { nextNavigation: { path: 'contents', options: { params: { chapterId } } } };
  }

  override isEnabled(siteId: string): Promise<boolean> {
    return canDownloadFiles(siteId);
  }
}

export const AddonModBookIndexLinkHandler = makeSingletonProxy(AddonModBookIndexLinkHandlerService);
