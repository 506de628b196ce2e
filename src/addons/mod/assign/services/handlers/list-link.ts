/*
 * Ties links to a course's list of assignments to the app's assignment module, with all of the
 * matching and opening left to the base class.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of assignments in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModAssignListLinkHandler';

  constructor() {
    // The same values as `name` and `modName` of the module handler; they have to stay equal.
    super('AddonModAssign', 'assign');
  }
}

export const AddonModAssignListLinkHandler = makeSingletonProxy(AddonModAssignListLinkHandlerService);
