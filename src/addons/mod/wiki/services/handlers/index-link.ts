/*
 * Ties the shared module index handler to wiki links and turns their group, user and title into
 * parameters for the page that opens.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import type { CoreContentLinksParams } from '@/core/features/contentlinks/types';
import type { CoreNavigationParams } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to wikis, at the subwiki that they name. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModWikiIndexLinkHandler';

  constructor() {
    super('AddonModWiki', 'wiki', 'wid');
  }

  /**
   * Empty or missing values are left out, since Number('') would give 0. A '0' in the link is text
   * and so truthy: group=4&uid=0 gives groupId 4 and userId 0.
   */
  override getPageParams(_url: string, { group, uid, title }: Partial<CoreContentLinksParams>): CoreNavigationParams {
    return {
      ...(group && { groupId: Number(group) }),
      ...(uid && { userId: Number(uid) }),
      ...(title && { pageTitle: title }),
    };
  }
}

export const AddonModWikiIndexLinkHandler = makeSingletonProxy(AddonModWikiIndexLinkHandlerService);
