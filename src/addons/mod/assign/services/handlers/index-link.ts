/*
 * Ties links to a single assignment to the app's assignment module, with all of the matching and
 * opening left to the base class.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to assignments. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModAssignIndexLinkHandler';

  constructor() {
    // The same values as `name` and `modName` of the module handler; they have to stay equal.
    super('AddonModAssign', 'assign');
  }
}

export const AddonModAssignIndexLinkHandler = makeSingletonProxy(AddonModAssignIndexLinkHandlerService);
