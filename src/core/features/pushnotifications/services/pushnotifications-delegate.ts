import { Injectable } from '@angular/core';
import { type Observable, Subject } from 'rxjs';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import type { CorePushNotificationPayload } from '../types';

export type * from '../types';

/** Opens the page for a push notification. */
export interface CorePushNotificationsClickHandler {
  /** Unique. */
  name: string;
  /** If several handlers know a notification, the one with the highest priority opens it. */
  priority?: number;
  /** The name by which a site switches the feature off. */
  featureName?: string;
  handles(payload: CorePushNotificationPayload): Promise<boolean>;
  handleClick(payload: CorePushNotificationPayload): Promise<void>;
}

/** Passes push notifications on to the features. */
@Injectable({ providedIn: 'root' })
export class CorePushNotificationsDelegateService {
  private readonly clickHandlers = new Map<string, CorePushNotificationsClickHandler>();
  private readonly counterHandlers = new Set<string>();
  private readonly observables = { receive: new Subject<CorePushNotificationPayload>() };
  private readonly logger = CoreLogger.getInstance('CorePushNotificationsDelegate');

  /** Adds a handler. When several have the same name, the first one counts, and this answers false for the others. */
  registerClickHandler(handler: CorePushNotificationsClickHandler): boolean {
    if (this.clickHandlers.has(handler.name)) {
      this.logger.warn(`Handler '${handler.name}' is already registered`);
      return false;
    }
    this.clickHandlers.set(handler.name, handler);
    return true;
  }

  /** Opens the page for the notification that the user has tapped. */
  async clicked(payload: CorePushNotificationPayload): Promise<void> {
    // All handlers are called, as some also mark the notification as read.
    const handlers = [...this.clickHandlers.values()];
    const answers = await Promise.all(handlers.map((handler) => this.canHandle(handler, payload)));
    const [handler] = handlers
      .filter((_, index) => answers[index])
      .sort((a, b) => (b.priority ?? 0) - (a.priority ?? 0));
    await handler?.handleClick(payload);
  }

  /** Tells the features that a notification has arrived while the app is open. */
  received(payload: CorePushNotificationPayload): void {
    this.observables.receive.next(payload);
  }

  on(eventName: 'receive'): Observable<CorePushNotificationPayload> {
    return this.observables[eventName];
  }

  /** Adds a counter, whose number is part of the badge on the app's icon. */
  registerCounterHandler(name: string): void {
    this.counterHandlers.add(name);
  }

  isCounterHandlerRegistered(name: string): boolean {
    return this.counterHandlers.has(name);
  }

  getCounterHandlers(): Record<string, string> {
    return Object.fromEntries([...this.counterHandlers].map((name) => [name, name]));
  }

  private async canHandle(
    handler: CorePushNotificationsClickHandler,
    payload: CorePushNotificationPayload,
  ): Promise<boolean> {
    try {
      if (handler.featureName && (await CoreSites.isFeatureDisabled(handler.featureName, payload.site))) return false;
      return await handler.handles(payload);
    } catch (error) {
      // another handler may know the notification
      this.logger.error(`Error checking whether ${handler.name} opens a notification`, error);
      return false;
    }
  }
}

export const CorePushNotificationsDelegate = makeSingletonProxy(CorePushNotificationsDelegateService);
