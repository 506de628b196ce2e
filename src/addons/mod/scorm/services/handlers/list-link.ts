/*
 * Ties links to a course's list of packages to this feature; the base class gets the names and
 * does the rest.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of packages in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModScormListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModScormListLinkHandler';

  constructor() {
    super('AddonModScorm', 'scorm');
  }
}

export const AddonModScormListLinkHandler = makeSingletonProxy(AddonModScormListLinkHandlerService);
