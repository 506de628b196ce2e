/*
 * Sends links to the course index either to one category or to the full list, depending on the
 * "categoryid" parameter. The action navigates on whichever site it is given, not just the current
 * one.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of courses, or to one of its categories. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesIndexLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'CoreCoursesIndexLinkHandler';
  override featureName = 'CoreMainMenuDelegate_CoreCourses';
  /**
   * Anything may follow "index.php", so parameters pass, but the "$" keeps out other pages such as
   * "/course/view.php".
   */
  override pattern = /\/course\/?(index\.php.*)?$/;

  override getActions(siteIds: string[], url: string, { categoryid }: CoreContentLinksParams): CoreLinkHandlerAction[] {
    void [siteIds, url];
    // "4" leads to "courses/categories/4"; a missing value gives NaN, which like 0 leads to the
    // full list.
    const categoryId = parseInt(categoryid, 10);
    return [
      {
        action: (siteId) =>
          categoryId
            ? CoreNavigator.navigateToSitePath(`courses/categories/${categoryId}`, { siteId })
            : CoreNavigator.navigateToSitePath('courses/list', { params: { mode: 'all' }, siteId }),
      },
    ];
  }
}

export const CoreCoursesIndexLinkHandler = makeSingletonProxy(CoreCoursesIndexLinkHandlerService);
