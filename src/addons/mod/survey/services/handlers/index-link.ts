/*
 * Sets up the general handler for links to a single activity for surveys: the constructor hands
 * over the two names, and the base class does the rest.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to surveys. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveyIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModSurveyLinkHandler';

  constructor() {
    super('AddonModSurvey', 'survey');
  }
}

export const AddonModSurveyIndexLinkHandler = makeSingletonProxy(AddonModSurveyIndexLinkHandlerService);
