/*
 * Ties grade links to packages by giving the shared base class the feature's and the module's
 * name; the handling itself is inherited, and `scorm.module.ts` registers the singleton with the
 * links delegate.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleGradeHandler } from '@/core/features/contentlinks/classes/module-grade-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the grade for a package. */
@Injectable({ providedIn: 'root' })
export class AddonModScormGradeLinkHandlerService extends CoreContentLinksModuleGradeHandler {
  override name = 'AddonModScormGradeLinkHandler';
  override canReview = false;

  constructor() {
    super('AddonModScorm', 'scorm');
  }
}

export const AddonModScormGradeLinkHandler = makeSingletonProxy(AddonModScormGradeLinkHandlerService);
