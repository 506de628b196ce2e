import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { ADDON_MOD_DATA_FEATURE_NAME } from '../../constants';

/**
 * Handles links that approve an entry or take the approval back. Asks the user first, as anybody can write such a link
 * and make a teacher tap it.
 */
@Injectable({ providedIn: 'root' })
export class AddonModDataApproveLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonModDataApproveLinkHandler';
  override featureName = ADDON_MOD_DATA_FEATURE_NAME;
  override pattern = /\/mod\/data\/view\.php.*([?&](d|approve|disapprove)=\d+)/;
  override priority = 50;

  override getActions(
    _siteIds: string[],
    _url: string,
    { d, approve, disapprove }: Partial<CoreContentLinksParams>,
    courseId?: number,
  ): CoreLinkHandlerAction[] {
    return [
      {
        action: async (siteId) => {
          const approved = parseInt(approve ?? '', 10);
          const label = Translate.instant(approved ? 'addon.mod_data.approve' : 'addon.mod_data.disapprove');
          if (
            await CoreUtils.promiseFails(CoreDomUtils.showConfirm(Translate.instant('core.areyousure'), label, label))
          )
            return;

          const { AddonModDataHelper } = await import('../data-helper');
          await AddonModDataHelper.approveOrDisapproveEntry(
            parseInt(d ?? '', 10),
            approved || parseInt(disapprove ?? '', 10),
            !!approved,
            courseId,
            siteId,
          );
        },
      },
    ];
  }

  override isEnabled(
    _siteId: string,
    _url: string,
    { d, approve, disapprove }: Partial<CoreContentLinksParams>,
  ): boolean {
    return d !== undefined && (approve !== undefined || disapprove !== undefined);
  }
}

export const AddonModDataApproveLinkHandler = makeSingletonProxy(AddonModDataApproveLinkHandlerService);
