/*
 * Sets up the shared handler for module lists with the names that belong to lessons; the matching
 * of links and the navigation are left to the base class.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of lessons in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModLessonListLinkHandler';

  constructor() {
    super('AddonModLesson', 'lesson');
  }
}

export const AddonModLessonListLinkHandler = makeSingletonProxy(AddonModLessonListLinkHandlerService);
