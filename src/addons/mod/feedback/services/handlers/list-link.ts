/*
 * Supplies a feedback version of the shared module list handler: its behaviour is inherited, and
 * the constructor passes the same two names as the handler for a single feedback does.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of feedbacks in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModFeedbackListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModFeedbackListLinkHandler';

  constructor() {
    super('AddonModFeedback', 'feedback');
  }
}

export const AddonModFeedbackListLinkHandler = makeSingletonProxy(AddonModFeedbackListLinkHandlerService);
