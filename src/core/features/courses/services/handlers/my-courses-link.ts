/*
 * Opens the user's list of courses for links to "/my/courses.php". The action hands its site id to
 * actionOpen, which chooses the kind of navigation by whether that site is the current one.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the user's courses. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesMyCoursesLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'CoreCoursesMyCoursesLinkHandler';
  /**
   * There is no "$" at the end, so links with parameters such as "?a=1" match as well.
   */
  override pattern = /\/my\/courses\.php/;

  override getActions(): CoreLinkHandlerAction[] {
    return [{ action: (siteId) => this.actionOpen(siteId) }];
  }

  async actionOpen(siteId?: string): Promise<void> {
    // A missing site id is treated like the current site.
    if (!siteId || CoreSites.isCurrentSite(siteId)) await CoreNavigator.navigate('/main/courses/my');
    else await CoreNavigator.navigateToSitePath('courses/my', { siteId, preferCurrentTab: false });
  }
}

export const CoreCoursesMyCoursesLinkHandler = makeSingletonProxy(CoreCoursesMyCoursesLinkHandlerService);
