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
  COMPONENTS_TABLE, LOCAL_NOTIFICATIONS_SCHEMA, SITES_TABLE, TRIGGERED_TABLE, type TriggeredRecord,
} from './local-notifications/database';
import type { CoreLocalNotification, CoreLocalNotificationData } from './local-notifications/types';
import { CorePlatform } from './platform';

export type { CoreLocalNotification, CoreLocalNotificationData } from './local-notifications/types';

const EVENTS: LocalNotificationEvent[] = ['trigger', 'click', 'clear', 'cancel', 'schedule', 'update'];
const DEFAULT_CHANNEL = 'default-channel-id';
const MAX_ID = 2147483647;
const MAX_JOBS = 10;

/** The app's only way to the notifications that the device shows by itself. */
@Injectable({ providedIn: 'root' })
export class CoreLocalNotificationsProvider {
  private readonly logger = CoreLogger.getInstance('CoreLocalNotificationsProvider');
  private readonly appDB = new CorePromisedValue<SQLiteDB>();
  private readonly codes = new CoreLocalNotificationsCodes(() => this.appDB);
  private readonly queueRunner = new CoreQueueRunner(MAX_JOBS);
  /** Who listens, by event and component. */
  private readonly observables = new Map<string, Subject<CoreLocalNotificationData>>();

  async initializeDatabase(): Promise<void> {
    try {
      await CoreApp.createTablesFromSchema(LOCAL_NOTIFICATIONS_SCHEMA);
    } catch (error) {
      this.logger.error('Error creating the tables', error); // whoever needs them is told then
    }
    this.appDB.resolve(CoreApp.getDB());
  }

  /** Starts listening to the device. Never rejects, as the app starts without notifications too. */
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
        if (site.id) this.cancelSiteNotifications(site.id).catch((error) => this.logger.error('Error cancelling notifications', error));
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

  /** Whether the app decides about the sound; later versions leave it to the user's settings of each channel. */
  canDisableSound(): boolean {
    return CorePlatform.isAndroid() && CorePlatform.getPlatformMajorVersion() < 8;
  }

  /**
   * Shows a notification at its time, or at once without one. Rejects when the device refuses it.
   *
   * @param alreadyUnique whether the notification's id is already unique on the device.
   */
  async schedule(notification: CoreLocalNotification, component: string, siteId: string, alreadyUnique = false): Promise<void> {
    if (!alreadyUnique) notification.id = await this.getUniqueNotificationId(notification.id || 0, component, siteId);
    notification.data = { ...notification.data, component, siteId };
    if (CorePlatform.isAndroid()) addAndroidPresentation(notification);

    await this.queueSchedule(notification);
  }

  async cancel(id: number, component: string, siteId: string): Promise<void> {
    const uniqueId = await this.getUniqueNotificationId(id, component, siteId);
    await this.queueRunner.run(`cancel-${uniqueId}`, () => LocalNotifications.cancel(uniqueId), { allowRepeated: true });
  }

  async cancelSiteNotifications(siteId: string): Promise<void> {
    if (!siteId) throw new CoreError('No site ID supplied.');

    const ids = (await this.getAllScheduled())
      .filter(({ id, data }) => id && this.parseNotificationData(data)['siteId'] === siteId)
      .map(({ id }) => id);
    await this.queueRunner.run(`cancelSiteNotifications-${siteId}`, () => LocalNotifications.cancel(ids), { allowRepeated: true });
  }

  /** Applies changed settings to what is scheduled. */
  async rescheduleAll(): Promise<void> {
    const notifications = await this.getAllScheduled();
    await Promise.all(notifications.map((notification) =>
      this.queueSchedule({ ...notification, data: this.parseNotificationData(notification.data) })));
  }

  /** Whether a notification has already fired at the time that it has now. */
  async isTriggered(notification: LocalNotification, useQueue = true): Promise<boolean> {
    return this.hasFired(notification, await this.getTriggered(notification.id), useQueue);
  }

  getAllScheduled(): Promise<LocalNotification[]> {
    return this.queueRunner.run('allScheduled', () => LocalNotifications.getAllScheduled());
  }

  /** Makes a feature's own number unique on the device. */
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

  /** Lets a component keep its notifications under a new name. */
  async updateComponentName(oldName: string, newName: string): Promise<void> {
    await this.codes.rename(COMPONENTS_TABLE, oldName, newName);
  }

  /** Reacts to taps on the notifications of a component. */
  registerClick<T extends object>(component: string, callback: (data: T & CoreLocalNotificationData) => void): CoreEventObserver {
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

  /** Tells a component's observers of a tap that did not come from the device. */
  notifyClick(data: CoreLocalNotificationData): void {
    this.notifyEvent('click', data);
  }

  /** What a notification carries, whatever form the device gives it. */
  parseNotificationData(data: unknown): Record<string, unknown> {
    if (typeof data !== 'string') return (data ?? {}) as Record<string, unknown>;
    try {
      return (JSON.parse(data) ?? {}) as Record<string, unknown>;
    } catch {
      return {};
    }
  }

  private queueSchedule(notification: CoreLocalNotification): Promise<void> {
    return this.queueRunner.run(`schedule-${notification.id}`, () => this.scheduleNotification(notification), { allowRepeated: true });
  }

  private async scheduleNotification(notification: CoreLocalNotification): Promise<void> {
    const record = await this.getTriggered(notification.id);
    const triggered = await this.hasFired(notification, record, false); // it runs in the queue already
    await LocalNotifications.cancel(notification.id).catch(() => undefined); // there may be none
    if (triggered) return;

    if (!this.canDisableSound() || await CoreConfig.get(CoreConstants.SETTINGS_NOTIFICATION_SOUND, true)) delete notification.sound;
    else notification.sound = null;
    notification.foreground = true;

    if (record) await this.removeTriggered(notification.id); // most have none, and each start schedules all of them
    await LocalNotifications.schedule(notification);
  }

  private async hasFired(notification: LocalNotification, record: TriggeredRecord | undefined, useQueue: boolean): Promise<boolean> {
    if (record) return record.at === (getTime(notification) ?? 0);

    const id = notification.id || 0;
    const ask = (): Promise<boolean> => LocalNotifications.isTriggered(id);
    return useQueue ? this.queueRunner.run(`isTriggered-${id}`, ask, { allowRepeated: true }) : ask();
  }

  private async getTriggered(id: number): Promise<TriggeredRecord | undefined> {
    return (await (await this.appDB).getRecords<TriggeredRecord>(TRIGGERED_TABLE, { id }))[0];
  }

  /** Remembers that a notification has fired, so that it is not shown again. */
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

  /** A second time, the channel gets the name in the current language. */
  private async createDefaultChannel(): Promise<void> {
    if (!CorePlatform.isAndroid()) return;
    try {
      await LocalNotifications.createChannel({
        id: DEFAULT_CHANNEL, description: Translate.instant('addon.calendar.calendarreminders'), importance: 4,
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
