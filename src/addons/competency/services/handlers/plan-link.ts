import { Injectable } from '@angular/core';
import type { CoreContentLinksParams } from '@/core/features/contentlinks/types';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonCompetencyLinkHandlerBase, type AddonCompetencyLinkTarget, readId } from '../../classes/link-handler';
import { ADDON_COMPETENCY_COMPETENCIES_PAGE, ADDON_COMPETENCY_LEARNING_PLANS_PAGE } from '../../constants';

/** Opens links to a learning plan. */
@Injectable({ providedIn: 'root' })
export class AddonCompetencyPlanLinkHandlerService extends AddonCompetencyLinkHandlerBase {
  override name = 'AddonCompetencyPlanLinkHandler';
  override pattern = /\/admin\/tool\/lp\/plan\.php.*([?&]id=\d+)/;

  protected override getTarget({ id }: CoreContentLinksParams): AddonCompetencyLinkTarget {
    return { path: `${ADDON_COMPETENCY_LEARNING_PLANS_PAGE}/${readId(id)}/${ADDON_COMPETENCY_COMPETENCIES_PAGE}` };
  }
}

export const AddonCompetencyPlanLinkHandler = makeSingletonProxy(AddonCompetencyPlanLinkHandlerService);
