import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { ADDON_MOD_WIKI_FEATURE_NAME } from '../../constants';

/** Base of the handlers of links into wikis. Their work is loaded when somebody follows such a link. */
export abstract class AddonModWikiPageLinkHandlerBase extends CoreContentLinksHandlerBase {
  override featureName = ADDON_MOD_WIKI_FEATURE_NAME;

  override getActions(_siteIds: string[], url: string, params: CoreContentLinksParams, courseId?: number): CoreLinkHandlerAction[] {
    return [{
      action: async (siteId) => {
        const modal = await CoreDomUtils.showModalLoading();
        try {
          await this.open(siteId, url, params, courseId);
        } catch (error) {
          void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_wiki.errorloadingpage', true);
        } finally {
          void modal.dismiss();
        }
      },
    }];
  }

  protected abstract open(siteId: string, url: string, params: CoreContentLinksParams, courseId?: number): Promise<void>;
}
