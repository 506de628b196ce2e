/*
 * Only supplies names, as the handler for single workshops does, but without a parameter for an
 * id, since these links lead to a whole course's list.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of workshops in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModWorkshopListLinkHandler';

  constructor() {
    super('AddonModWorkshop', 'workshop');
  }
}

export const AddonModWorkshopListLinkHandler = makeSingletonProxy(AddonModWorkshopListLinkHandlerService);
