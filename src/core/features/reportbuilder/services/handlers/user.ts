/*
 * Adds an entry to the user menu that opens the list of reports. Two checks decide on it:
 * isEnabled asks the report service about the site, and isEnabledForContext limits the entry to
 * the menu. The action of the display data then navigates to the path under which the feature's
 * module is routed.
 */
import { Injectable } from '@angular/core';
import {
  type CoreUserDelegateHandler,
  CoreUserDelegateService,
  CoreUserHandlerContext,
  type CoreUserHandlerDisplayData,
} from '@/core/features/user/services/user-delegate';
import { CoreNavigator } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';
import { CORE_REPORTBUILDER_PAGE_NAME } from '../../constants';
import { CoreReportBuilder } from '../reportbuilder';

/** Adds the reports of the site to the user menu. */
@Injectable({ providedIn: 'root' })
export class CoreReportBuilderHandlerService implements CoreUserDelegateHandler {
  static readonly PAGE_NAME = CORE_REPORTBUILDER_PAGE_NAME;

  /**
   * The service passes the same text to isFeatureDisabled, so the two have to be changed together.
   */
  readonly name = 'CoreReportBuilderDelegate';
  readonly priority = 350;
  readonly type = CoreUserDelegateService.TYPE_NEW_PAGE;
  readonly cacheEnabled = true;

  async isEnabled(): Promise<boolean> {
    return CoreReportBuilder.isEnabled();
  }

  /** Not on profiles, as the reports aren't about one person. */
  async isEnabledForContext(context: CoreUserHandlerContext): Promise<boolean> {
    return context === CoreUserHandlerContext.USER_MENU;
  }

  getDisplayData(): CoreUserHandlerDisplayData {
    return {
      class: 'core-report-builder',
      icon: 'fas-rectangle-list',
      title: 'core.reportbuilder.reports',
      action: (event) => {
        // Keeps the click from also triggering the element's default action or handlers further
        // up, as the navigation below is all that should happen.
        event.preventDefault();
        event.stopPropagation();
        void CoreNavigator.navigateToSitePath(CORE_REPORTBUILDER_PAGE_NAME);
      },
    };
  }
}

export const CoreReportBuilderHandler = makeSingletonProxy(CoreReportBuilderHandlerService);
