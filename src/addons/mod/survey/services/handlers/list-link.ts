/*
 * Sets up the general handler for links to a list of activities for surveys. Its name must differ
 * from that of the handler for single surveys, to keep the two apart.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of surveys in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveyListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModSurveyListLinkHandler';

  constructor() {
    super('AddonModSurvey', 'survey');
  }
}

export const AddonModSurveyListLinkHandler = makeSingletonProxy(AddonModSurveyListLinkHandlerService);
