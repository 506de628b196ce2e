/*
 * Lets links to a report on the site open that report in the app. The pattern picks the addresses,
 * isEnabled asks the report service whether the site offers the feature, and the action leads to
 * the route of the report page.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';
import { CORE_REPORTBUILDER_PAGE_NAME } from '../../constants';
import { CoreReportBuilder } from '../reportbuilder';

/** Opens links to a report. */
@Injectable({ providedIn: 'root' })
export class CoreReportBuilderLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'CoreReportBuilderLinkHandler';
  /**
   * The character before id must be ? or &, which rules out courseid=5, and at least one digit has
   * to follow.
   */
  override pattern = /\/reportbuilder\/view\.php.*[?&]id=\d+/;

  override isEnabled(): Promise<boolean> {
    return CoreReportBuilder.isEnabled();
  }

  override getActions(siteIds: string[], url: string, { id = '' }: CoreContentLinksParams): CoreLinkHandlerAction[] {
    void [siteIds, url];
    // For view.php?id=12 the path is reportbuilder/12. The site is the one that the caller passes
    // to the action, not necessarily the current one.
    return [
      { action: (siteId) => CoreNavigator.navigateToSitePath(`${CORE_REPORTBUILDER_PAGE_NAME}/${id}`, { siteId }) },
    ];
  }
}

export const CoreReportBuilderLinkHandler = makeSingletonProxy(CoreReportBuilderLinkHandlerService);
