/*
 * Sets up the shared handler for links to an activity's page with the names that belong to URL
 * activities; the exported proxy stands for the single instance in Angular's root injector.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to URL activities. */
@Injectable({ providedIn: 'root' })
export class AddonModUrlIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModUrlLinkHandler';
  override useModNameToGetModule = true;

  constructor() {
    super('AddonModUrl', 'url', 'u');
  }
}

export const AddonModUrlIndexLinkHandler = makeSingletonProxy(AddonModUrlIndexLinkHandlerService);
