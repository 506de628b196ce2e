/*
 * Opens a single entry from a link to a glossary page. The pattern is wide and also lets through
 * links without an entry, so isEnabled has the final word by way of getEntryId. The action uses
 * the same function again, then goes from the entry to its glossary and from there to the course
 * module, as each step needs an id from the one before.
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

/** Opens links to entries. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryEntryLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonModGlossaryEntryLinkHandler';
  override featureName = ADDON_MOD_GLOSSARY_FEATURE_NAME;
  override pattern = /\/mod\/glossary\/(showentry|view)\.php.*([&?](eid|g|mode|hook)=\d+)/;

  /** Other links of that kind lead to a whole glossary, or to a part of its list. */
  override isEnabled(_siteId: string, _url: string, params: Partial<CoreContentLinksParams>): boolean {
    // With mode=entry&hook=12 the id is 12, with eid=7 and no mode it is 7. With
    // mode=letter&hook=A there is no eid, so NaN becomes 0 and the link is refused.
    return getEntryId(params) > 0;
  }

  override getActions(
    _siteIds: string[],
    _url: string,
    params: Partial<CoreContentLinksParams>,
  ): CoreLinkHandlerAction[] {
    return [
      {
        action: async (siteId) => {
          const options = { siteId, readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE };
          await CoreDomUtils.showOperationModals(
            'core.loading',
            true,
            async () => {
              // The service is imported when the link is followed, not along with this handler.
              const { AddonModGlossary } = await import('../glossary');
              const { entry } = await AddonModGlossary.getEntry(getEntryId(params), options);
              // The entry knows its glossary by instance id, while the page is given the id of the
              // course module.
              const module = await CoreCourse.getModuleBasicInfoByInstance(entry.glossaryid, 'glossary', options);
              await CoreNavigator.navigateToSitePath(`${ADDON_MOD_GLOSSARY_PAGE_NAME}/entry/${entry.id}`, {
                siteId,
                params: { courseId: module.course, cmId: module.id },
              });
            },
            'addon.mod_glossary.errorloadingentry',
          );
        },
      },
    ];
  }
}

export const AddonModGlossaryEntryLinkHandler = makeSingletonProxy(AddonModGlossaryEntryLinkHandlerService);

/** 0 for a link that names no entry. */
const getEntryId = ({ mode, hook, eid }: Partial<CoreContentLinksParams>): number =>
  Number(mode === 'entry' ? hook : eid) || 0;
