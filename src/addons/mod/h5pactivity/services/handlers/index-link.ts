/*
 * Ties links to H5P activities to their module by giving the base class the two names it works
 * with, that of the module handler and that of the module; the rest is inherited.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to H5P activities. */
@Injectable({ providedIn: 'root' })
export class AddonModH5PActivityIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModH5PActivityIndexLinkHandler';

  constructor() {
    super('AddonModH5PActivity', 'h5pactivity');
  }
}

export const AddonModH5PActivityIndexLinkHandler = makeSingletonProxy(AddonModH5PActivityIndexLinkHandlerService);
