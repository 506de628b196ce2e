/*
 * Offers one action for a matching link: it runs the subclass's open behind a loading modal, with
 * a wiki message for failures. The url, parameters and course are fixed when getActions is called,
 * but the site id arrives with the action, so open has to work on that site.
 */
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { ADDON_MOD_WIKI_FEATURE_NAME } from '../../constants';

/** Base of the handlers of links into wikis. Their work is loaded when somebody follows such a link. */
export abstract class AddonModWikiPageLinkHandlerBase extends CoreContentLinksHandlerBase {
  override featureName = ADDON_MOD_WIKI_FEATURE_NAME;

  override getActions(
    _siteIds: string[],
    url: string,
    params: CoreContentLinksParams,
    courseId?: number,
  ): CoreLinkHandlerAction[] {
    return [
      {
        action: async (siteId) => {
          // Passed on unstarted, so that showOperationModals decides when the work begins.
          const open = (): Promise<void> => this.open(siteId, url, params, courseId);
          await CoreDomUtils.showOperationModals('core.loading', true, open, 'addon.mod_wiki.errorloadingpage');
        },
      },
    ];
  }

  protected abstract open(
    siteId: string,
    url: string,
    params: CoreContentLinksParams,
    courseId?: number,
  ): Promise<void>;
}
