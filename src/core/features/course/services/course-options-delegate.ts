import { Injectable } from '@angular/core';
import { CoreDelegate, type CoreDelegateHandler } from '@/core/classes/delegate';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { EVENT_MY_COURSES_REFRESHED } from '@/core/features/courses/constants';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreCourseAccessDataType } from '../constants';
import type { CoreCourseAnyCourse, CoreCourseOptions } from '../types';

/** How the user has got into a course. */
export interface CoreCourseAccessData {
  type: CoreCourseAccessDataType;
}

interface OptionsHandlerBase extends CoreDelegateHandler {
  /** Whether the option is available in a course, for users with this kind of access. */
  isEnabledForCourse(
    courseId: number,
    accessData: CoreCourseAccessData,
    navOptions?: CoreCourseOptions,
    admOptions?: CoreCourseOptions,
  ): boolean | Promise<boolean>;
  /** Makes the data old that `isEnabledForCourse` has read. */
  invalidateEnabledForCourse?(
    courseId: number,
    navOptions?: CoreCourseOptions,
    admOptions?: CoreCourseOptions,
  ): Promise<void>;
  /** Downloads the data of the option. */
  prefetch?(course: CoreCourseAnyCourse): Promise<void>;
}

/** Adds a tab to the pages of courses. */
export interface CoreCourseOptionsHandler extends OptionsHandlerBase {
  isMenuHandler?: false;
  getDisplayData?(course: CoreCourseAnyCourse): CoreCourseOptionsHandlerData | Promise<CoreCourseOptionsHandlerData>;
}

/** Adds an entry to the summaries of courses. */
export interface CoreCourseOptionsMenuHandler extends OptionsHandlerBase {
  isMenuHandler: true;
  getMenuDisplayData?(
    course: CoreCourseAnyCourse,
  ): CoreCourseOptionsMenuHandlerData | Promise<CoreCourseOptionsMenuHandlerData>;
}

export interface CoreCourseOptionsHandlerData {
  /** Key of the text. */
  title: string;
  class?: string;
  /** Path of the tab's page, relative to that of the course. */
  page: string;
  pageParams?: Record<string, unknown>;
}

export interface CoreCourseOptionsMenuHandlerData {
  /** Key of the text. */
  title: string;
  class?: string;
  icon: string;
  /** Path of the page within the site. */
  page: string;
  pageParams?: Record<string, unknown>;
}

/** A tab or a menu entry of a course, as pages get it. */
export interface CoreCourseOptionsHandlerToDisplay<Data = CoreCourseOptionsHandlerData> {
  name: string;
  data: Data;
  priority: number;
  prefetch(course: CoreCourseAnyCourse): Promise<void>;
}

export type CoreCourseOptionsMenuHandlerToDisplay = CoreCourseOptionsHandlerToDisplay<CoreCourseOptionsMenuHandlerData>;

/** The options that were found for one course. */
interface CourseEntry {
  access: CoreCourseAccessData;
  navOptions?: CoreCourseOptions;
  admOptions?: CoreCourseOptions;
  /** Resolved when the handlers are known. If they are being computed again, it is resolved after that. */
  ready: CorePromisedValue<void>;
  /** Number of the latest computation. Results of earlier ones are ignored. */
  update: number;
  handlers: CoreCourseOptionsHandler[];
  menuHandlers: CoreCourseOptionsMenuHandler[];
}

/** Finds the options of courses besides their contents, such as participants and grades. */
@Injectable({ providedIn: 'root' })
export class CoreCourseOptionsDelegateService extends CoreDelegate<
  CoreCourseOptionsHandler | CoreCourseOptionsMenuHandler
> {
  protected override featurePrefix = 'CoreCourseOptionsDelegate_';

  private readonly courses = new Map<number, CourseEntry>();
  /** Resolved when it is known which handlers work on the current site. */
  private siteHandlers = new CorePromisedValue<void>();

  constructor() {
    super('CoreCourseOptionsDelegate');

    CoreEvents.on(CoreEvents.LOGOUT, () => {
      const entries = [...this.courses.values()];
      // results that come later belong to the account that was left
      this.courses.clear();
      entries.forEach(({ ready }) => ready.resolve());
      this.siteHandlers.resolve();
      this.siteHandlers = new CorePromisedValue();
    });
  }

  areHandlersLoaded(courseId: number): boolean {
    return !!this.courses.get(courseId)?.ready.isResolved();
  }

  /** Deletes the stored options of one or all courses. Options that are just being computed stay. */
  clearCoursesHandlers(courseId?: number): void {
    for (const id of courseId === undefined ? [...this.courses.keys()] : [courseId]) {
      if (this.areHandlersLoaded(id)) this.courses.delete(id);
    }
  }

  /** Makes everything about the options of one or all courses old, so that the site is asked again. */
  async clearAndInvalidateCoursesOptions(courseId?: number): Promise<void> {
    CoreEvents.trigger(EVENT_MY_COURSES_REFRESHED);

    const invalidations =
      courseId === undefined
        ? [
            CoreCourses.invalidateUserNavigationOptions(),
            CoreCourses.invalidateUserAdministrationOptions(),
            ...[...this.courses.keys()].map((id) => this.invalidateCourseHandlers(id)),
          ]
        : [CoreCourses.invalidateCoursesAdminAndNavOptions([courseId]), this.invalidateCourseHandlers(courseId)];
    this.clearCoursesHandlers(courseId);
    await Promise.all(invalidations);
  }

  /** The tabs of a course, with the highest priority first. */
  async getHandlersToDisplay(
    course: CoreCourseAnyCourse,
    refresh = false,
    isGuest = false,
    navOptions?: CoreCourseOptions,
    admOptions?: CoreCourseOptions,
  ): Promise<CoreCourseOptionsHandlerToDisplay[]> {
    const { handlers } = await this.getEntryToDisplay(course, refresh, isGuest, navOptions, admOptions);
    return this.describe(handlers, course, (handler) => handler.getDisplayData?.(course));
  }

  /** The menu entries of a course, with the highest priority first. */
  async getMenuHandlersToDisplay(
    course: CoreCourseAnyCourse,
    refresh = false,
    isGuest = false,
    navOptions?: CoreCourseOptions,
    admOptions?: CoreCourseOptions,
  ): Promise<CoreCourseOptionsMenuHandlerToDisplay[]> {
    const { menuHandlers } = await this.getEntryToDisplay(course, refresh, isGuest, navOptions, admOptions);
    return this.describe(menuHandlers, course, (handler) => handler.getMenuDisplayData?.(course));
  }

  async hasHandlersForCourse(course: CoreCourseAnyCourse, refresh = false): Promise<boolean> {
    await this.loadCourseOptions(course, refresh);
    return this.hasHandlersForDefault(course.id, refresh, course.navOptions, course.admOptions);
  }

  async hasHandlersForDefault(
    courseId: number,
    refresh = false,
    navOptions?: CoreCourseOptions,
    admOptions?: CoreCourseOptions,
  ): Promise<boolean> {
    const access = { type: CoreCourseAccessDataType.ACCESS_DEFAULT };
    return !!(await this.getHandlersForAccess(courseId, refresh, access, navOptions, admOptions)).length;
  }

  async hasHandlersForGuest(
    courseId: number,
    refresh = false,
    navOptions?: CoreCourseOptions,
    admOptions?: CoreCourseOptions,
  ): Promise<boolean> {
    const access = { type: CoreCourseAccessDataType.ACCESS_GUEST };
    return !!(await this.getHandlersForAccess(courseId, refresh, access, navOptions, admOptions)).length;
  }

  async getHandlersForAccess(
    courseId: number,
    refresh: boolean,
    accessData: CoreCourseAccessData,
    navOptions?: CoreCourseOptions,
    admOptions?: CoreCourseOptions,
  ): Promise<CoreCourseOptionsHandler[]> {
    return (await this.getEntry(courseId, refresh, accessData, navOptions, admOptions)).handlers;
  }

  async invalidateCourseHandlers(courseId: number): Promise<void> {
    const { handlers = [], navOptions, admOptions } = this.courses.get(courseId) ?? {};
    await Promise.all(
      handlers.map((handler) => handler.invalidateEnabledForCourse?.(courseId, navOptions, admOptions)),
    );
  }

  /** Sets in the record of a course what the user can do there. */
  async loadCourseOptions(course: CoreCourseAnyCourse, refresh = false): Promise<void> {
    if (course.navOptions && course.admOptions && !refresh) return;

    const { navOptions, admOptions } = await CoreCourses.getCoursesAdminAndNavOptions([course.id]);
    course.navOptions = navOptions[course.id];
    course.admOptions = admOptions[course.id];
  }

  override updateData(): void {
    this.siteHandlers.resolve();
    for (const [courseId, { access, navOptions, admOptions }] of this.courses) {
      void this.updateHandlersForCourse(courseId, access, navOptions, admOptions);
    }
  }

  /** Finds out which options a course has. */
  async updateHandlersForCourse(
    courseId: number,
    accessData: CoreCourseAccessData,
    navOptions?: CoreCourseOptions,
    admOptions?: CoreCourseOptions,
  ): Promise<void> {
    const entry = this.courses.get(courseId);
    if (!entry) return;

    const update = ++entry.update;
    // right after the login, it isn't known yet which handlers work on the site
    if (Object.keys(this.handlers).length) await this.siteHandlers;
    const handlers = Object.values(this.enabledHandlers);
    const enabled = await Promise.all(
      handlers.map(async (handler) => {
        try {
          return await handler.isEnabledForCourse(courseId, accessData, navOptions, admOptions);
        } catch {
          // the other options are still shown
          return false;
        }
      }),
    );
    // a later computation has begun, and its result counts
    if (update !== entry.update) return;

    const applicable = handlers.filter((_, index) => enabled[index]);
    entry.handlers = applicable.filter((handler) => !handler.isMenuHandler);
    entry.menuHandlers = applicable.filter((handler) => handler.isMenuHandler === true);
    entry.ready.resolve();
  }

  private async getEntryToDisplay(
    course: CoreCourseAnyCourse,
    refresh: boolean,
    isGuest: boolean,
    navOptions?: CoreCourseOptions,
    admOptions?: CoreCourseOptions,
  ): Promise<CourseEntry> {
    if (navOptions) course.navOptions = navOptions;
    if (admOptions) course.admOptions = admOptions;
    await this.loadCourseOptions(course, refresh);

    const type = isGuest ? CoreCourseAccessDataType.ACCESS_GUEST : CoreCourseAccessDataType.ACCESS_DEFAULT;
    return this.getEntry(course.id, refresh, { type }, course.navOptions, course.admOptions);
  }

  private async getEntry(
    courseId: number,
    refresh: boolean,
    access: CoreCourseAccessData,
    navOptions?: CoreCourseOptions,
    admOptions?: CoreCourseOptions,
  ): Promise<CourseEntry> {
    const known = this.courses.get(courseId);
    const isLoaded = this.areHandlersLoaded(courseId);
    if (known && known.access.type === access.type && !(refresh && isLoaded)) {
      await known.ready;
      return known;
    }

    const ready = known && !isLoaded ? known.ready : new CorePromisedValue<void>();
    const entry = Object.assign(known ?? { update: 0, handlers: [], menuHandlers: [] }, {
      access,
      navOptions,
      admOptions,
      ready,
    });
    this.courses.set(courseId, entry);
    void this.updateHandlersForCourse(courseId, access, navOptions, admOptions);
    await entry.ready;
    return entry;
  }

  private async describe<Handler extends OptionsHandlerBase, Data>(
    handlers: Handler[],
    course: CoreCourseAnyCourse,
    getData: (handler: Handler) => Data | undefined | Promise<Data | undefined>,
  ): Promise<CoreCourseOptionsHandlerToDisplay<Data>[]> {
    const described: CoreCourseOptionsHandlerToDisplay<Data>[] = [];
    await Promise.all(
      handlers.map(async (handler) => {
        const { name, priority = 0 } = handler;
        try {
          const data = await getData(handler);
          if (data)
            described.push({ name, data, priority, prefetch: async (prefetched) => handler.prefetch?.(prefetched) });
        } catch (error) {
          this.logger.error(`Error getting data for handler ${name}`, error);
        }
      }),
    );
    return described.sort((a, b) => b.priority - a.priority);
  }
}

export const CoreCourseOptionsDelegate = makeSingletonProxy(CoreCourseOptionsDelegateService);
