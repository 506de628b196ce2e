import { Injectable } from '@angular/core';
import { type Observable, Subject } from 'rxjs';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import type { CorePushNotificationPayload } from '../types';

export type * from '../types';

/** Opens what a pushed notification is about. */
export interface CorePushNotificationsClickHandler {
  /** Unique. */
  name: string;
  /** Of several handlers that could open a notification, the highest does. */
  priority?: number;
  /** The name by which a site switches the feature off. */
  featureName?: string;
  handles(payload: CorePushNotificationPayload): Promise<boolean>;
  handleClick(payload: CorePushNotificationPayload): Promise<void>;
}

/** Hands what sites push to the device over to the features. */
@Injectable({ providedIn: 'root' })
export class CorePushNotificationsDelegateService {
  private readonly clickHandlers = new Map<string, CorePushNotificationsClickHandler>();
  private readonly counterHandlers = new Set<string>();
  private readonly observables = { receive: new Subject<CorePushNotificationPayload>() };
  private readonly logger = CoreLogger.getInstance('CorePushNotificationsDelegate');

  /** The first one with a name keeps it; false for any other. */
  registerClickHandler(handler: CorePushNotificationsClickHandler): boolean {
    if (this.clickHandlers.has(handler.name)) {
      this.logger.warn(`Handler '${handler.name}' is already registered`);
      return false;
    }
    this.clickHandlers.set(handler.name, handler);
    return true;
  }

  /** Opens what the user has tapped. */
  async clicked(payload: CorePushNotificationPayload): Promise<void> {
    // all of them are asked, as some also note that the user has seen the notification
    const handlers = [...this.clickHandlers.values()];
    const answers = await Promise.all(handlers.map((handler) => this.canHandle(handler, payload)));
    const [handler] = handlers.filter((_, index) => answers[index]).sort((a, b) => (b.priority ?? 0) - (a.priority ?? 0));
    await handler?.handleClick(payload);
  }

  /** Tells the features of what has come while the app is open. */
  received(payload: CorePushNotificationPayload): void {
    this.observables.receive.next(payload);
  }

  on(eventName: 'receive'): Observable<CorePushNotificationPayload> {
    return this.observables[eventName];
  }

  /** Adds a number that counts for the badge of the app's icon. */
  registerCounterHandler(name: string): void {
    this.counterHandlers.add(name);
  }

  isCounterHandlerRegistered(name: string): boolean {
    return this.counterHandlers.has(name);
  }

  getCounterHandlers(): Record<string, string> {
    return Object.fromEntries([...this.counterHandlers].map((name) => [name, name]));
  }

  private async canHandle(handler: CorePushNotificationsClickHandler, payload: CorePushNotificationPayload): Promise<boolean> {
    try {
      if (handler.featureName && await CoreSites.isFeatureDisabled(handler.featureName, payload.site)) return false;
      return await handler.handles(payload);
    } catch (error) {
      this.logger.error(`Error checking whether ${handler.name} opens a notification`, error); // another one may
      return false;
    }
  }
}

export const CorePushNotificationsDelegate = makeSingletonProxy(CorePushNotificationsDelegateService);
