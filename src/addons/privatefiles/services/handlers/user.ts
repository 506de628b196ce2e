/*
 * Puts an entry in the user menu that leads to the files page of the current site. Separate checks
 * cover the site's features, the menu with its own switch, and the user shown, who must be the one
 * logged in.
 */
import { Injectable } from '@angular/core';
import {
  type CoreUserBasicData,
  type CoreUserDelegateHandler,
  CoreUserDelegateService,
  CoreUserHandlerContext,
  type CoreUserHandlerDisplayData,
} from '@/core/features/user/services/user-delegate';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_PRIVATEFILES_PAGE_NAME } from '../../constants';
import { isDisabledInSite, isPluginEnabled, MENU_FEATURE } from '../access';

/** Opens the files from the user's own menu. */
@Injectable({ providedIn: 'root' })
export class AddonPrivateFilesUserHandlerService implements CoreUserDelegateHandler {
  static readonly PAGE_NAME = ADDON_PRIVATEFILES_PAGE_NAME;

  readonly name = 'AddonPrivateFiles';
  readonly priority = 400;
  readonly type = CoreUserDelegateService.TYPE_NEW_PAGE;
  readonly cacheEnabled = true;

  async isEnabled(): Promise<boolean> {
    // One usable part is enough: with private files and uploads switched off, site files alone
    // still give true.
    return isPluginEnabled();
  }

  async isEnabledForContext(context: CoreUserHandlerContext): Promise<boolean> {
    // Without a site no feature counts as disabled, so the login check has to stand beside the
    // switch.
    return context === CoreUserHandlerContext.USER_MENU && CoreSites.isLoggedIn() && !isDisabledInSite(MENU_FEATURE);
  }

  async isEnabledForUser({ id }: CoreUserBasicData, context: CoreUserHandlerContext): Promise<boolean> {
    // Strict comparison needs a number on both sides: an id of "12" becomes 12 first.
    return context === CoreUserHandlerContext.USER_MENU && Number(id) === CoreSites.getCurrentSiteUserId();
  }

  getDisplayData(): CoreUserHandlerDisplayData {
    return {
      icon: 'fas-folder',
      title: 'addon.privatefiles.files',
      class: 'addon-privatefiles-handler',
      action: (event) => {
        // Keeps the click from also reaching enclosing elements or doing its default action.
        event.preventDefault();
        event.stopPropagation();
        void CoreNavigator.navigateToSitePath(ADDON_PRIVATEFILES_PAGE_NAME);
      },
    };
  }
}

export const AddonPrivateFilesUserHandler = makeSingletonProxy(AddonPrivateFilesUserHandlerService);
