import { Injectable } from '@angular/core';
import { BehaviorSubject, type Observable, switchMap } from 'rxjs';
import { CoreDelegate, type CoreDelegateHandler } from '@/core/classes/delegate';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreUserProfile } from './user';

/** Where the handlers of a user are shown. */
export enum CoreUserHandlerContext {
  /** The profile outside of any course. */
  SITE = 'site',
  /** The profile in a course. */
  COURSE = 'course',
  /** The menu of the user who is logged in. */
  USER_MENU = 'user_menu',
}

/** A person of whom at least the name is known. */
export type CoreUserBasicData = Pick<CoreUserProfile, 'id' | 'fullname'> & Partial<CoreUserProfile>;

export interface CoreUserHandlerDisplayData {
  icon?: string;
  /** Key of a text. */
  title: string;
  class?: string;
  hidden?: boolean;
  /** Whether the handler is at work. */
  spinner?: boolean;
  showBadge?: boolean;
  badge?: number;
  /** Key of what screen readers get in place of the badge. */
  badgeA11yText?: string;
  /** Whether the badge is still being counted. */
  loading?: boolean;
  action(event: Event, user: CoreUserBasicData, context: CoreUserHandlerContext, courseId?: number): void;
}

/** Adds something to the profile of a user, or to the user menu. */
export interface CoreUserDelegateHandler extends CoreDelegateHandler {
  type: string;
  /** Whether an answer holds for the next time, too. */
  cacheEnabled?: boolean;
  isEnabledForContext?(
    context: CoreUserHandlerContext, courseId?: number, navOptions?: Record<string, boolean>, admOptions?: Record<string, boolean>,
  ): Promise<boolean>;
  isEnabledForUser?(user: CoreUserBasicData, context: CoreUserHandlerContext, courseId?: number): Promise<boolean>;
  getDisplayData(user: CoreUserBasicData, context: CoreUserHandlerContext): CoreUserHandlerDisplayData;
}

export interface CoreUserHandlerEntry {
  name: string;
  type: string;
  data: CoreUserHandlerDisplayData;
}

/** Features register here what they offer about a user. */
@Injectable({ providedIn: 'root' })
export class CoreUserDelegateService extends CoreDelegate<CoreUserDelegateHandler> {
  /** A way to contact the user. */
  static readonly TYPE_COMMUNICATION = 'communication';
  /** Opens a page about the user. */
  static readonly TYPE_NEW_PAGE = 'newpage';
  /** Does something in place. */
  static readonly TYPE_ACTION = 'action';

  protected override featurePrefix = 'CoreUserDelegate_';
  private readonly updates = new BehaviorSubject<void>(undefined);
  private readonly loaded = new Set<string>();

  constructor() {
    super('CoreUserDelegate');
  }

  /** What applies to a user, highest priority first: now, and whenever other handlers are enabled. */
  getProfileHandlersFor(user: CoreUserBasicData, context: CoreUserHandlerContext, courseId?: number): Observable<CoreUserHandlerEntry[]> {
    return this.updates.pipe(switchMap(async () => {
      const handlers = Object.values(this.enabledHandlers).sort((a, b) => (b.priority ?? 0) - (a.priority ?? 0));
      const applies = await Promise.all(handlers.map((handler) => this.appliesTo(handler, user, context, courseId)));
      this.loaded.add(toKey(user.id, context, courseId));
      return handlers.filter((_, index) => applies[index])
        .map((handler) => ({ name: handler.name, type: handler.type, data: handler.getDisplayData(user, context) }));
    }));
  }

  areHandlersLoaded(userId: number, context: CoreUserHandlerContext, courseId?: number): boolean {
    return this.loaded.has(toKey(userId, context, courseId));
  }

  protected override updateData(): void {
    this.loaded.clear();
    this.updates.next();
  }

  private async appliesTo(
    handler: CoreUserDelegateHandler, user: CoreUserBasicData, context: CoreUserHandlerContext, courseId?: number,
  ): Promise<boolean> {
    try {
      return await handler.isEnabledForContext?.(context, courseId) !== false && await handler.isEnabledForUser?.(user, context, courseId) !== false;
    } catch (error) {
      this.logger.error(`Error checking whether ${handler.name} applies to a user`, error); // the others are still shown
      return false;
    }
  }
}

export const CoreUserDelegate = makeSingletonProxy(CoreUserDelegateService);

const toKey = (userId: number, context: CoreUserHandlerContext, courseId = 0): string => `${userId}#${context}#${courseId}`;
