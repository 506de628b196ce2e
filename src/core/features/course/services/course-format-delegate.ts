import { Injectable, type Type } from '@angular/core';
import type { CoreDelegateHandler } from '@/core/classes/delegate';
import type { CoreNavigationOptions } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreDelegateWithDefaults } from '../classes/delegate-with-defaults';
import type { CoreCourseAnyCourse, CoreCourseSection } from '../types';
import { CoreCourseFormatDefaultHandler } from './handlers/default-format';

/** The section that is shown when a course opens. */
export interface CoreCourseFormatCurrentSection<T extends CoreCourseSection = CoreCourseSection> {
  section: T;
  /** Whether this section is shown even if the user has viewed another one last. */
  forceSelected: boolean;
}

/** Decides how the contents of courses with one format are shown. */
export interface CoreCourseFormatHandler extends CoreDelegateHandler {
  /** The name of the format on sites, such as "topics" or "weeks". */
  format: string;
  getCourseTitle?(course: CoreCourseAnyCourse, sections?: CoreCourseSection[]): string;
  /** Whether the course can show all its sections at once. */
  canViewAllSections?(course: CoreCourseAnyCourse): boolean;
  displayBlocks?(course: CoreCourseAnyCourse): boolean;
  displayCourseIndex?(course: CoreCourseAnyCourse): boolean | undefined;
  /** Handlers of site plugins have this method in place of `displayCourseIndex`. */
  displaySectionSelector?(course: CoreCourseAnyCourse): boolean;
  displayRefresher?(course: CoreCourseAnyCourse, sections: CoreCourseSection[]): boolean;
  getCurrentSection?<T extends CoreCourseSection>(
    course: CoreCourseAnyCourse,
    sections: T[],
  ): Promise<CoreCourseFormatCurrentSection<T> | T | undefined>;
  /** Text of the badge on the current section. The spelling has to stay, as handlers of site plugins use it. */
  getSectionHightlightedName?(): string;
  invalidateData?(course: CoreCourseAnyCourse, sections: CoreCourseSection[]): Promise<void>;
  openCourse?(course: CoreCourseAnyCourse, navOptions?: CoreNavigationOptions): Promise<void>;
  shouldRefreshWhenCompletionChanges?(course: CoreCourseAnyCourse): Promise<boolean | undefined>;
  /** A component that replaces all contents of the course. */
  getCourseFormatComponent?(course: CoreCourseAnyCourse): Promise<Type<unknown> | undefined>;
  getAllSectionsComponent?(course: CoreCourseAnyCourse): Promise<Type<unknown> | undefined>;
  getSingleSectionComponent?(course: CoreCourseAnyCourse): Promise<Type<unknown> | undefined>;
}

/** Calls the handler for the format of a course. */
@Injectable({ providedIn: 'root' })
export class CoreCourseFormatDelegateService extends CoreDelegateWithDefaults<CoreCourseFormatHandler> {
  protected override featurePrefix = 'CoreCourseFormatDelegate_';
  protected override handlerNameProperty = 'format';
  protected override defaultHandler: CoreCourseFormatHandler = CoreCourseFormatDefaultHandler;

  constructor() {
    super('CoreCoursesCourseFormatDelegate');
  }

  /** Name of the enabled handler for a format; empty when there is none. */
  getHandlerName(format: string): string {
    return this.getHandler(format, true)?.name ?? '';
  }

  canViewAllSections(course: CoreCourseAnyCourse): boolean {
    return !!this.ask(course, 'canViewAllSections', course);
  }

  displayBlocks(course: CoreCourseAnyCourse): boolean {
    return !!this.ask(course, 'displayBlocks', course);
  }

  displayRefresher(course: CoreCourseAnyCourse, sections: CoreCourseSection[]): boolean {
    return !!this.ask(course, 'displayRefresher', course, sections);
  }

  displayCourseIndex(course: CoreCourseAnyCourse): boolean {
    // If the handler has one of the two methods itself, it is preferred to those of the default handler.
    const handler = this.getHandler(course.format ?? '', true);
    const ownAnswer = handler?.displayCourseIndex?.(course) ?? handler?.displaySectionSelector?.(course);
    return !!(ownAnswer ?? this.ask(course, 'displayCourseIndex', course));
  }

  getCourseTitle(course: CoreCourseAnyCourse, sections?: CoreCourseSection[]): string {
    return this.ask<string>(course, 'getCourseTitle', course, sections) ?? '';
  }

  async getCurrentSection<T extends CoreCourseSection>(
    course: CoreCourseAnyCourse,
    sections: T[],
  ): Promise<CoreCourseFormatCurrentSection<T>> {
    const fallback = { section: sections[0], forceSelected: false };
    try {
      const answer = await this.ask<Promise<CoreCourseFormatCurrentSection<T> | T | undefined>>(
        course,
        'getCurrentSection',
        course,
        sections,
      );
      if (!answer) return fallback;
      return 'forceSelected' in answer ? answer : { section: answer, forceSelected: false };
    } catch (error) {
      this.logger.error('Error getting the current section', error);
      return fallback;
    }
  }

  getSectionHightlightedName(course: CoreCourseAnyCourse): string | undefined {
    return this.ask(course, 'getSectionHightlightedName');
  }

  async invalidateData(course: CoreCourseAnyCourse, sections: CoreCourseSection[]): Promise<void> {
    await this.ask<Promise<void>>(course, 'invalidateData', course, sections);
  }

  async openCourse(course: CoreCourseAnyCourse, navOptions?: CoreNavigationOptions): Promise<void> {
    await this.ask<Promise<void>>(course, 'openCourse', course, navOptions);
  }

  async shouldRefreshWhenCompletionChanges(course: CoreCourseAnyCourse): Promise<boolean | undefined> {
    return this.ask<Promise<boolean | undefined>>(course, 'shouldRefreshWhenCompletionChanges', course);
  }

  getCourseFormatComponent(course: CoreCourseAnyCourse): Promise<Type<unknown> | undefined> {
    return this.getComponent(course, 'getCourseFormatComponent', 'course format');
  }

  getAllSectionsComponent(course: CoreCourseAnyCourse): Promise<Type<unknown> | undefined> {
    return this.getComponent(course, 'getAllSectionsComponent', 'all sections');
  }

  getSingleSectionComponent(course: CoreCourseAnyCourse): Promise<Type<unknown> | undefined> {
    return this.getComponent(course, 'getSingleSectionComponent', 'single section');
  }

  private async getComponent(
    course: CoreCourseAnyCourse,
    functionName: keyof CoreCourseFormatHandler & string,
    what: string,
  ): Promise<Type<unknown> | undefined> {
    try {
      return await this.ask<Promise<Type<unknown> | undefined>>(course, functionName, course);
    } catch (error) {
      this.logger.error(`Error getting ${what} component`, error);
      return undefined;
    }
  }

  private ask<Result>(
    { format = '' }: CoreCourseAnyCourse,
    functionName: keyof CoreCourseFormatHandler & string,
    ...params: unknown[]
  ): Result | undefined {
    return this.executeFunctionOnEnabled<Result>(format, functionName, params);
  }
}

export const CoreCourseFormatDelegate = makeSingletonProxy(CoreCourseFormatDelegateService);
