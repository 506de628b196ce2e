/*
 * Ties links to a quiz's main page to the shared index handler: the class only supplies names and
 * constructor arguments, the base class does the work, and callers use the exported proxy.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to quizzes. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModQuizIndexLinkHandler';

  constructor() {
    super('AddonModQuiz', 'quiz', 'q');
  }
}

export const AddonModQuizIndexLinkHandler = makeSingletonProxy(AddonModQuizIndexLinkHandlerService);
