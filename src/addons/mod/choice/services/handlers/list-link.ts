/*
 * Leaves the handling of links to a course's list of choices to the inherited class, and gives it
 * only the names of the add-on and the module, plus the handler's own name.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of choices in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModChoiceListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModChoiceListLinkHandler';

  constructor() {
    super('AddonModChoice', 'choice');
  }
}

export const AddonModChoiceListLinkHandler = makeSingletonProxy(AddonModChoiceListLinkHandlerService);
