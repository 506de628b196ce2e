/*
 * Supplies a feedback version of the shared module index handler: matching and opening are
 * inherited, and the constructor just tells the base class which add-on and module name to use.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to feedbacks. */
@Injectable({ providedIn: 'root' })
export class AddonModFeedbackIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModFeedbackLinkHandler';

  constructor() {
    super('AddonModFeedback', 'feedback');
  }
}

export const AddonModFeedbackIndexLinkHandler = makeSingletonProxy(AddonModFeedbackIndexLinkHandlerService);
