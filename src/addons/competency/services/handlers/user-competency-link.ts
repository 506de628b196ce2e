import { Injectable } from '@angular/core';
import type { CoreContentLinksParams } from '@/core/features/contentlinks/types';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonCompetencyLinkHandlerBase, type AddonCompetencyLinkTarget, readId } from '../../classes/link-handler';
import {
  ADDON_COMPETENCY_COMPETENCIES_PAGE,
  ADDON_COMPETENCY_LEARNING_PLANS_PAGE,
  ADDON_COMPETENCY_SUMMARY_PAGE,
} from '../../constants';

/** Opens links to a competency outside of any plan or course. Its page stands below a plan, but doesn't ask which. */
@Injectable({ providedIn: 'root' })
export class AddonCompetencyUserCompetencyLinkHandlerService extends AddonCompetencyLinkHandlerBase {
  override name = 'AddonCompetencyUserCompetencyLinkHandler';
  override pattern = /\/admin\/tool\/lp\/user_competency\.php.*([?&]id=\d+)/;

  protected override getTarget({ id }: CoreContentLinksParams): AddonCompetencyLinkTarget {
    return {
      path: `${ADDON_COMPETENCY_LEARNING_PLANS_PAGE}/0/${ADDON_COMPETENCY_COMPETENCIES_PAGE}/${readId(id)}/${ADDON_COMPETENCY_SUMMARY_PAGE}`,
    };
  }
}

export const AddonCompetencyUserCompetencyLinkHandler = makeSingletonProxy(
  AddonCompetencyUserCompetencyLinkHandlerService,
);
