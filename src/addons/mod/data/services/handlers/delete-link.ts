import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_DATA_FEATURE_NAME } from '../../constants';

/** Handles links that delete an entry. Asks the user first. */
@Injectable({ providedIn: 'root' })
export class AddonModDataDeleteLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonModDataDeleteLinkHandler';
  override featureName = ADDON_MOD_DATA_FEATURE_NAME;
  override pattern = /\/mod\/data\/view\.php.*([?&](d|delete)=\d+)/;

  override getActions(
    _siteIds: string[],
    _url: string,
    { d, delete: entryId }: Partial<CoreContentLinksParams>,
    courseId?: number,
  ): CoreLinkHandlerAction[] {
    return [
      {
        action: async (siteId) => {
          const { AddonModDataHelper } = await import('../data-helper');
          await AddonModDataHelper.showDeleteEntryModal(
            parseInt(d ?? '', 10),
            parseInt(entryId ?? '', 10),
            courseId,
            siteId,
          );
        },
      },
    ];
  }

  override isEnabled(_siteId: string, _url: string, { d, delete: entryId }: Partial<CoreContentLinksParams>): boolean {
    return d !== undefined && entryId !== undefined;
  }
}

export const AddonModDataDeleteLinkHandler = makeSingletonProxy(AddonModDataDeleteLinkHandlerService);
