/*
 * Turns the HTML that a site sends for tagged courses into plain items, and names the component
 * that displays them. The parser reads the id from an attribute of each course box and the names
 * from the links inside, and leaves out boxes that lack a usable id or a course name.
 */
import { Injectable, type Type } from '@angular/core';
import type { CoreTagAreaHandler } from '@/core/features/tag/services/tag-area-delegate';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { makeSingletonProxy } from '@/core/singletons';

/** A course that has a tag. */
export interface CoreCourseTagItem {
  courseId: number;
  courseName: string;
  categoryName?: string;
}

/** Shows the courses that have a tag. */
@Injectable({ providedIn: 'root' })
export class CoreCourseTagAreaHandlerService implements CoreTagAreaHandler {
  readonly name = 'CoreCourseTagAreaHandler';
  readonly type = 'core/course';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  parseContent(content: string): CoreCourseTagItem[] {
    const boxes = CoreDomUtils.convertToElement(content).querySelectorAll('div.coursebox');
    return Array.from(boxes).flatMap((box) => {
      // A missing attribute becomes an empty text, which parseInt turns into NaN.
      const courseId = parseInt(box.getAttribute('data-courseid') ?? '', 10);
      const name = box.querySelector('.coursename > a');
      // NaN > 0 is false, so the negated comparison rejects NaN as well as 0 and negative ids;
      // "courseId <= 0" would let NaN through.
      if (!name || !(courseId > 0)) return [];
      const category = box.querySelector('.coursecat > a');
      return [{ courseId, courseName: textOf(name), categoryName: category ? textOf(category) : undefined }];
    });
  }

  async getComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).CoreCourseTagAreaComponent;
  }
}

export const CoreCourseTagAreaHandler = makeSingletonProxy(CoreCourseTagAreaHandlerService);

function textOf(element: Element): string {
  return (element.textContent ?? '').trim();
}
