/*
 * Sends links to the grades overview to the app's own grades page, provided that the site uses
 * that report.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';
import { GRADES_PAGE_NAME } from '../../constants';

/** Opens links to the user's grades in all courses. */
@Injectable({ providedIn: 'root' })
export class CoreGradesOverviewLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'CoreGradesOverviewLinkHandler';
  /**
   * Not tied to the start or end of the address, so folders before it and parameters after it
   * don't matter.
   */
  override pattern = /\/grade\/report\/overview\/index.php/;

  override async isEnabled(siteId: string): Promise<boolean> {
    return (await import('../grades')).CoreGrades.isCourseGradesEnabled(siteId);
  }

  override getActions(): CoreLinkHandlerAction[] {
    // Takes the site id at the time of the click, so the page opens in the site that was chosen
    // for the link.
    return [{ action: (siteId) => CoreNavigator.navigateToSitePath(GRADES_PAGE_NAME, { siteId }) }];
  }
}

export const CoreGradesOverviewLinkHandler = makeSingletonProxy(CoreGradesOverviewLinkHandlerService);
