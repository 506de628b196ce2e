/*
 * Ties links to a course's quiz list to the shared list handler: the class only supplies its
 * names, the base class does the work, and callers use the exported proxy.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of quizzes in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModQuizListLinkHandler';

  constructor() {
    super('AddonModQuiz', 'quiz');
  }
}

export const AddonModQuizListLinkHandler = makeSingletonProxy(AddonModQuizListLinkHandlerService);
