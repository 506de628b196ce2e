/*
 * Lets a course stand for the activity in it. The title and the refresher both depend on the first
 * module of the first section, and both have a fallback for when no sections are passed or the
 * first one is empty. The other answers are the same for each course, and what isn't overridden
 * comes from the default format.
 */
import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreCourseFormatDefaultHandlerService } from '../../services/handlers/default-format';
import { CoreCourseModuleDelegate } from '../../services/course-module-delegate';
import type { CoreCourseAnyCourse, CoreCourseSection } from '../../types';

/** The format of courses that consist of a single activity. */
@Injectable({ providedIn: 'root' })
export class CoreCourseFormatSingleActivityHandlerService extends CoreCourseFormatDefaultHandlerService {
  override name = 'CoreCourseFormatSingleActivity';
  override format = 'singleactivity';

  override canViewAllSections(): boolean {
    // With this answer, the course page treats the course as one activity, and its contents get no
    // entry for all sections.
    return false;
  }

  override getCourseTitle(course: CoreCourseAnyCourse, sections?: CoreCourseSection[]): string {
    return sections?.[0]?.modules?.[0]?.name ?? super.getCourseTitle(course);
  }

  override displayCourseIndex(): boolean {
    return false;
  }

  override displayRefresher(_course?: CoreCourseAnyCourse, sections?: CoreCourseSection[]): boolean {
    const module = sections?.[0]?.modules?.[0];
    // The type of the activity decides only once there is a module. Until then, the refresher is
    // shown.
    return !module || CoreCourseModuleDelegate.displayRefresherInSingleActivity(module.modname);
  }

  async getCourseFormatComponent(): Promise<Type<unknown> | undefined> {
    return (await import('./singleactivity-component')).CoreCourseFormatSingleActivityComponent;
  }

  override async shouldRefreshWhenCompletionChanges(): Promise<boolean | undefined> {
    return false;
  }
}

export const CoreCourseFormatSingleActivityHandler = makeSingletonProxy(CoreCourseFormatSingleActivityHandlerService);
