/*
 * Ties quiz grade links to the shared module handler: the class only supplies its names and turns
 * canReview off, the base class does the work, and callers use the exported proxy.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleGradeHandler } from '@/core/features/contentlinks/classes/module-grade-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the grade for a quiz. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizGradeLinkHandlerService extends CoreContentLinksModuleGradeHandler {
  override name = 'AddonModQuizGradeLinkHandler';
  override canReview = false;

  constructor() {
    super('AddonModQuiz', 'quiz');
  }
}

export const AddonModQuizGradeLinkHandler = makeSingletonProxy(AddonModQuizGradeLinkHandlerService);
