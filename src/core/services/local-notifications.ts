import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreQueueRunner } from '@/core/classes/queue-runner';
import type { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreConstants } from '@/core/constants';
import { LocalNotifications, makeSingletonProxy, Translate, Zone } from '@/core/singletons';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import type { LocalNotification, LocalNotificationEvent } from '@/device';
import { CoreApp } from './app';
import { CoreConfig } from './config';
import { addAndroidPresentation } from './local-notifications/android';
import { CoreLocalNotificationsCodes } from './local-notifications/codes';
import {
  COMPONENTS_TABLE,
  LOCAL_NOTIFICATIONS_SCHEMA,
  SITES_TABLE,
  TRIGGERED_TABLE,
  type TriggeredRecord,
} from './local-notifications/database';
import type { CoreLocalNotification, CoreLocalNotificationData } from './local-notifications/types';
import { CorePlatform } from './platform';

export type { CoreLocalNotification, CoreLocalNotificationData } from './local-notifications/types';

const EVENTS: LocalNotificationEvent[] = ['trigger', 'click', 'clear', 'cancel', 'schedule', 'update'];
const DEFAULT_CHANNEL = 'default-channel-id';
const MAX_ID = 2147483647;
const MAX_JOBS = 10;

/** Schedules notifications on the device. All features use this service for that. */
@Injectable({ providedIn: 'root' })
export class CoreLocalNotificationsProvider {
  private readonly logger = CoreLogger.getInstance('CoreLocalNotificationsProvider');
  private readonly appDB = new CorePromisedValue<SQLiteDB>();
  private readonly codes = new CoreLocalNotificationsCodes(() => this.appDB);
  private readonly queueRunner = new CoreQueueRunner(MAX_JOBS);
  /** The listeners, by event and component. */
  private readonly observables = new Map<string, Subject<CoreLocalNotificationData>>();

  async initializeDatabase(): Promise<void> {
    try {
      await CoreApp.createTablesFromSchema(LOCAL_NOTIFICATIONS_SCHEMA);
    } catch (error) {
      this.logger.error('Error creating the tables', error); // functions that use the tables report the error
    }
    this.appDB.resolve(CoreApp.getDB());
  }

  /** Starts to listen for events of the device. Never rejects, as the app also works without notifications. */
  async initialize(): Promise<void> {
    try {
      await CorePlatform.ready();
      for (const event of EVENTS) {
        LocalNotifications.on(event).subscribe((notification) => {
          if (event === 'trigger') void this.trigger(notification);
          this.handleEvent(event, notification);
        });
      }
      void this.createDefaultChannel();
      CoreEvents.on(CoreEvents.LANGUAGE_CHANGED, () => this.createDefaultChannel());
      CoreEvents.on(CoreEvents.SITE_DELETED, (site) => {
        if (site.id)
          this.cancelSiteNotifications(site.id).catch((error) =>
            this.logger.error('Error cancelling notifications', error),
          );
      });
    } catch (error) {
      this.logger.error('Error initializing notifications', error);
    }
  }

  isAvailable(): boolean {
    return true;
  }

  /** Whether the device can show notifications. */
  isPluginAvailable(): boolean {
    return LocalNotifications.isAvailable;
  }

  /**
   * Whether the app can switch the sound of notifications off. Since Android 8, only the user can do that, for each
   * channel.
   */
  canDisableSound(): boolean {
    return CorePlatform.isAndroid() && CorePlatform.getPlatformMajorVersion() < 8;
  }

  /**
   * Shows a notification at its time. Without a time, shows it at once. Rejects when the device refuses it.
   *
   * @param alreadyUnique whether the notification's id is already unique on the device.
   */
  async schedule(
    notification: CoreLocalNotification,
    component: string,
    siteId: string,
    alreadyUnique = false,
  ): Promise<void> {
    if (!alreadyUnique) notification.id = await this.getUniqueNotificationId(notification.id || 0, component, siteId);
    notification.data = { ...notification.data, component, siteId };
    if (CorePlatform.isAndroid()) addAndroidPresentation(notification);

    await this.queueSchedule(notification);
  }

  async cancel(id: number, component: string, siteId: string): Promise<void> {
    const uniqueId = await this.getUniqueNotificationId(id, component, siteId);
    await this.queueRunner.run(`cancel-${uniqueId}`, () => LocalNotifications.cancel(uniqueId), {
      allowRepeated: true,
    });
  }

  async cancelSiteNotifications(siteId: string): Promise<void> {
    if (!siteId) throw new CoreError('No site ID supplied.');

    const ids = (await this.getAllScheduled())
      .filter(({ id, data }) => id && this.parseNotificationData(data)['siteId'] === siteId)
      .map(({ id }) => id);
    await this.queueRunner.run(`cancelSiteNotifications-${siteId}`, () => LocalNotifications.cancel(ids), {
      allowRepeated: true,
    });
  }

  /** Schedules all notifications again, after the settings have changed. */
  async rescheduleAll(): Promise<void> {
    const notifications = await this.getAllScheduled();
    await Promise.all(
      notifications.map((notification) =>
        this.queueSchedule({ ...notification, data: this.parseNotificationData(notification.data) }),
      ),
    );
  }

  /** Whether a notification was already shown for its current time. */
  async isTriggered(notification: LocalNotification, useQueue = true): Promise<boolean> {
    return this.hasFired(notification, await this.getTriggered(notification.id), useQueue);
  }

  getAllScheduled(): Promise<LocalNotification[]> {
    return this.queueRunner.run('allScheduled', () => LocalNotifications.getAllScheduled());
  }

  /** Notifications whose time has come, and that the user has not closed yet. */
  getAllTriggered(): Promise<LocalNotification[]> {
    return LocalNotifications.getAllTriggered();
  }

  /** Makes an id for the device from the id of a feature. It is unique among all features. */
  async getUniqueNotificationId(id: number, component: string, siteId: string): Promise<number> {
    if (!siteId || !component) throw new CoreError('Site ID or component not supplied.');
    const [siteCode, componentCode] = await Promise.all([this.getSiteCode(siteId), this.getComponentCode(component)]);

    return (siteCode * 100000000 + componentCode * 10000000 + id) % MAX_ID;
  }

  getSiteCode(siteId: string): Promise<number> {
    return this.codes.requestCode(SITES_TABLE, siteId);
  }

  getComponentCode(component: string): Promise<number> {
    return this.codes.requestCode(COMPONENTS_TABLE, component);
  }

  /** Changes the name of a component. Its notifications are kept. */
  async updateComponentName(oldName: string, newName: string): Promise<void> {
    await this.codes.rename(COMPONENTS_TABLE, oldName, newName);
  }

  /** Calls a function when the user taps a notification of this component. */
  registerClick<T extends object>(
    component: string,
    callback: (data: T & CoreLocalNotificationData) => void,
  ): CoreEventObserver {
    return this.registerObserver('click', component, callback);
  }

  registerObserver<T extends object>(
    eventName: LocalNotificationEvent,
    component: string,
    callback: (data: T & CoreLocalNotificationData) => void,
  ): CoreEventObserver {
    this.logger.debug(`Register observer '${component}' for event '${eventName}'.`);

    const key = getObservableKey(eventName, component);
    const observable = this.observables.get(key) ?? new Subject();
    this.observables.set(key, observable);
    const subscription = observable.subscribe((data) => callback(data as T & CoreLocalNotificationData));

    return { off: () => subscription.unsubscribe() };
  }

  /** Calls the listeners of a component for a tap that the device has not reported. */
  notifyClick(data: CoreLocalNotificationData): void {
    this.notifyEvent('click', data);
  }

  /** The data of a notification. The device may answer them as text. */
  parseNotificationData(data: unknown): Record<string, unknown> {
    if (typeof data !== 'string') return (data ?? {}) as Record<string, unknown>;
    try {
      return (JSON.parse(data) ?? {}) as Record<string, unknown>;
    } catch {
      return {};
    }
  }

  private queueSchedule(notification: CoreLocalNotification): Promise<void> {
    return this.queueRunner.run(`schedule-${notification.id}`, () => this.scheduleNotification(notification), {
      allowRepeated: true,
    });
  }

  private async scheduleNotification(notification: CoreLocalNotification): Promise<void> {
    const record = await this.getTriggered(notification.id);
    // not in the queue, as this code runs in it already
    const triggered = await this.hasFired(notification, record, false);
    await LocalNotifications.cancel(notification.id).catch(() => undefined); // there may be no such notification
    if (triggered) return;

    if (!this.canDisableSound() || (await CoreConfig.get(CoreConstants.SETTINGS_NOTIFICATION_SOUND, true)))
      delete notification.sound;
    else notification.sound = null;
    notification.foreground = true;

    // most notifications have no record, and each start of the app schedules all of them
    if (record) await this.removeTriggered(notification.id);
    await LocalNotifications.schedule(notification);
  }

  private async hasFired(
    notification: LocalNotification,
    record: TriggeredRecord | undefined,
    useQueue: boolean,
  ): Promise<boolean> {
    if (record) return record.at === (getTime(notification) ?? 0);

    const id = notification.id || 0;
    const ask = (): Promise<boolean> => LocalNotifications.isTriggered(id);
    return useQueue ? this.queueRunner.run(`isTriggered-${id}`, ask, { allowRepeated: true }) : ask();
  }

  private async getTriggered(id: number): Promise<TriggeredRecord | undefined> {
    return (await (await this.appDB).getRecords<TriggeredRecord>(TRIGGERED_TABLE, { id }))[0];
  }

  /** Stores that a notification was shown, so that it isn't shown again. */
  private async trigger(notification: LocalNotification): Promise<void> {
    const record: TriggeredRecord = { id: notification.id, at: getTime(notification) ?? Date.now() };
    await (await this.appDB).insertRecord(TRIGGERED_TABLE, record);
  }

  private async removeTriggered(id: number): Promise<void> {
    await (await this.appDB).deleteRecords(TRIGGERED_TABLE, { id });
  }

  private handleEvent(eventName: LocalNotificationEvent, notification: LocalNotification): void {
    if (!notification.data) return;
    this.logger.debug(`Notification event: ${eventName}. Data:`, notification.data);
    this.notifyEvent(eventName, this.parseNotificationData(notification.data));
  }

  private notifyEvent(eventName: LocalNotificationEvent, data: Partial<CoreLocalNotificationData>): void {
    const observable = data.component && this.observables.get(getObservableKey(eventName, data.component));
    if (observable) Zone.run(() => observable.next(data as CoreLocalNotificationData));
  }

  /** Creates the notification channel. Another call updates its name, after a change of the language. */
  private async createDefaultChannel(): Promise<void> {
    if (!CorePlatform.isAndroid()) return;
    try {
      await LocalNotifications.createChannel({
        id: DEFAULT_CHANNEL,
        description: Translate.instant('addon.calendar.calendarreminders'),
        importance: 4,
      });
    } catch (error) {
      this.logger.error('Error changing channel name', error);
    }
  }
}

function getObservableKey(eventName: LocalNotificationEvent, component: string): string {
  return `${eventName}#${component}`;
}

function getTime({ trigger }: LocalNotification): number | undefined {
  return trigger?.at === undefined ? undefined : new Date(trigger.at).getTime();
}

export const CoreLocalNotifications = makeSingletonProxy(CoreLocalNotificationsProvider);
