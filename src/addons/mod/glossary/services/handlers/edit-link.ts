/*
 * Turns a link to a glossary's edit page into a jump to the app's entry form. The pattern picks
 * the links out, isEnabled then insists on a course module id, and getActions gives back an action
 * that does nothing until it is called with a site. That action looks up the module first, since
 * the path of the form needs its course, which is not read from the link.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_GLOSSARY_FEATURE_NAME, ADDON_MOD_GLOSSARY_PAGE_NAME } from '../../constants';

/** Opens links to the form of an entry. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryEditLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonModGlossaryEditLinkHandler';
  override featureName = ADDON_MOD_GLOSSARY_FEATURE_NAME;
  /**
   * The cmid may stand anywhere in the query: both edit.php?cmid=5 and edit.php?id=3&cmid=5 match.
   */
  override pattern = /\/mod\/glossary\/edit\.php.*([?&](cmid)=\d+)/;

  override isEnabled(_siteId: string, _url: string, { cmid }: Partial<CoreContentLinksParams>): boolean {
    return cmid !== undefined;
  }

  override getActions(
    _siteIds: string[],
    _url: string,
    { cmid, id }: Partial<CoreContentLinksParams>,
  ): CoreLinkHandlerAction[] {
    return [
      {
        action: async (siteId) => {
          await CoreDomUtils.showOperationModals(
            'core.loading',
            true,
            async () => {
              const module = await CoreCourse.getModuleBasicInfo(Number(cmid), {
                siteId,
                readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
              });
              // An id that is missing, zero or no number gives the form for a new entry. With
              // module 5 in course 2, id=3 leads to 2/5/entry/3/edit and no id to 2/5/entry/new.
              const entry = Number(id) ? `${Number(id)}/edit` : 'new';
              await CoreNavigator.navigateToSitePath(
                `${ADDON_MOD_GLOSSARY_PAGE_NAME}/${module.course}/${module.id}/entry/${entry}`,
                { siteId },
              );
            },
            'addon.mod_glossary.errorloadingglossary',
          );
        },
      },
    ];
  }
}

export const AddonModGlossaryEditLinkHandler = makeSingletonProxy(AddonModGlossaryEditLinkHandlerService);
