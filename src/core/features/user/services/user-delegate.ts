import { Injectable } from '@angular/core';
import { BehaviorSubject, type Observable, switchMap } from 'rxjs';
import { CoreDelegate, type CoreDelegateHandler } from '@/core/classes/delegate';
import type { CoreCourseOptions } from '@/core/features/course/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { PROFILE_REFRESHED } from '../constants';
import type { CoreUserProfile } from '../types';

/** The places where handlers can add entries. */
export enum CoreUserHandlerContext {
  /** The profile outside of any course. */
  SITE = 'site',
  /** The profile in a course. */
  COURSE = 'course',
  /** The menu of the user who is logged in. */
  USER_MENU = 'user_menu',
}

/** The data of a user, with at least the name. */
export type CoreUserBasicData = Pick<CoreUserProfile, 'id' | 'fullname'> & Partial<CoreUserProfile>;

export interface CoreUserHandlerDisplayData {
  icon?: string;
  /** Key of a text. */
  title: string;
  class?: string;
  hidden?: boolean;
  /** Whether the action of the entry is running. */
  spinner?: boolean;
  showBadge?: boolean;
  badge?: number;
  /** Key of a text that screen readers read in place of the badge. */
  badgeA11yText?: string;
  /** Whether the badge is still being counted. */
  loading?: boolean;
  action(event: Event, user: CoreUserBasicData, context: CoreUserHandlerContext, courseId?: number): void;
}

/** Adds something to the profile of a user, or to the user menu. */
export interface CoreUserDelegateHandler extends CoreDelegateHandler {
  type: string;
  /** Whether the answer of `isEnabledForUser` can be kept for the next time. */
  cacheEnabled?: boolean;
  isEnabledForContext?(
    context: CoreUserHandlerContext,
    courseId?: number,
    navOptions?: CoreCourseOptions,
    admOptions?: CoreCourseOptions,
  ): Promise<boolean>;
  isEnabledForUser?(user: CoreUserBasicData, context: CoreUserHandlerContext, courseId?: number): Promise<boolean>;
  getDisplayData(user: CoreUserBasicData, context: CoreUserHandlerContext): CoreUserHandlerDisplayData;
}

/** The options of the user in a course, as far as they are known. */
type CourseOptions = [navOptions?: CoreCourseOptions, admOptions?: CoreCourseOptions];

export interface CoreUserHandlerEntry {
  name: string;
  type: string;
  data: CoreUserHandlerDisplayData;
}

/** Features register here what they add to the profiles of users. */
@Injectable({ providedIn: 'root' })
export class CoreUserDelegateService extends CoreDelegate<CoreUserDelegateHandler> {
  /** A way to contact the user. */
  static readonly TYPE_COMMUNICATION = 'communication';
  /** Opens a page about the user. */
  static readonly TYPE_NEW_PAGE = 'newpage';
  /** Does something without opening a page. */
  static readonly TYPE_ACTION = 'action';

  protected override featurePrefix = 'CoreUserDelegate_';
  private readonly updates = new BehaviorSubject<void>(undefined);
  private readonly loaded = new Set<string>();
  /**
   * Handlers that are known to apply to a user, if their answer can be kept. Handlers that don't apply are asked again.
   */
  private readonly applicable = new Set<string>();

  constructor() {
    super('CoreUserDelegate');
    CoreEvents.on(PROFILE_REFRESHED, () => this.applicable.clear());
  }

  /**
   * The entries for a user, with the highest priority first. Emits again when other handlers are enabled. Never fails.
   */
  getProfileHandlersFor(
    user: CoreUserBasicData,
    context: CoreUserHandlerContext,
    courseId?: number,
  ): Observable<CoreUserHandlerEntry[]> {
    return this.updates.pipe(
      switchMap(async () => {
        await this.handlersInitPromise;
        const handlers = Object.values(this.enabledHandlers).sort((a, b) => (b.priority ?? 0) - (a.priority ?? 0));
        const options = await getCourseOptions(courseId);
        const entries = await Promise.all(
          handlers.map((handler) => this.getEntry(handler, user, context, courseId, options)),
        );
        this.loaded.add(toKey(user.id, context, courseId));
        return entries.filter((entry) => entry !== undefined);
      }),
    );
  }

  /** Whether all handlers have decided about a user. */
  areHandlersLoaded(userId: number, context: CoreUserHandlerContext, courseId?: number): boolean {
    return this.loaded.has(toKey(userId, context, courseId));
  }

  protected override updateData(): void {
    this.loaded.clear();
    this.applicable.clear();
    this.updates.next();
  }

  /** The entry of a handler. Answers nothing when the handler doesn't apply to the user. */
  private async getEntry(
    handler: CoreUserDelegateHandler,
    user: CoreUserBasicData,
    context: CoreUserHandlerContext,
    courseId: number | undefined,
    options: CourseOptions,
  ): Promise<CoreUserHandlerEntry | undefined> {
    try {
      const { name, type } = handler;
      const key = `${name}#${toKey(user.id, context, courseId)}`;
      if (!this.applicable.has(key)) {
        if ((await handler.isEnabledForContext?.(context, courseId, ...options)) === false) return undefined;
        if ((await handler.isEnabledForUser?.(user, context, courseId)) === false) return undefined;
        if (handler.cacheEnabled) this.applicable.add(key);
      }
      return { name, type, data: handler.getDisplayData(user, context) };
    } catch (error) {
      // the other entries are still shown
      this.logger.error(`Error checking whether ${handler.name} applies to a user`, error);
      return undefined;
    }
  }
}

export const CoreUserDelegate = makeSingletonProxy(CoreUserDelegateService);

const toKey = (userId: number, context: CoreUserHandlerContext, courseId = 0): string =>
  `${userId}#${context}#${courseId}`;

async function getCourseOptions(courseId?: number): Promise<CourseOptions> {
  if (!courseId) return [];
  try {
    const { navOptions, admOptions } = await CoreCourses.getCoursesAdminAndNavOptions([courseId]);
    return [navOptions[courseId], admOptions[courseId]];
  } catch {
    // the handlers then read the options themselves
    return [];
  }
}
