import { Injectable } from '@angular/core';
import type { CoreContentLinksParams } from '@/core/features/contentlinks/types';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonCompetencyLinkHandlerBase, type AddonCompetencyLinkTarget, readId } from '../../classes/link-handler';
import { ADDON_COMPETENCY_LEARNING_PLANS_PAGE } from '../../constants';

/** Opens links to the learning plans of somebody. */
@Injectable({ providedIn: 'root' })
export class AddonCompetencyPlansLinkHandlerService extends AddonCompetencyLinkHandlerBase {
  override name = 'AddonCompetencyPlansLinkHandler';
  override pattern = /\/admin\/tool\/lp\/plans\.php/;

  protected override getTarget({ userid }: CoreContentLinksParams): AddonCompetencyLinkTarget {
    return { path: ADDON_COMPETENCY_LEARNING_PLANS_PAGE, userId: readId(userid) };
  }
}

export const AddonCompetencyPlansLinkHandler = makeSingletonProxy(AddonCompetencyPlansLinkHandlerService);
