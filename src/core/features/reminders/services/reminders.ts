import { Injectable, type OnDestroy } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreConfig } from '@/core/services/config';
import { CoreLang } from '@/core/services/lang';
import { CoreLocalNotifications } from '@/core/services/local-notifications';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { ApplicationInit, makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents, type CoreEventSiteData } from '@/core/singletons/events';
import { afterFirstContent } from '@/core/singletons/first-content';
import { CoreLogger } from '@/core/singletons/logger';
import type { LocalNotification } from '@/device';
import {
  CoreRemindersUnits,
  DEFAULT_NOTIFICATION_TIME_CHANGED,
  DEFAULT_NOTIFICATION_TIME_SETTING,
  DEFAULT_REMINDER_TIMEBEFORE,
  REMINDERS_DISABLED,
  REMINDERS_TABLE_NAME,
} from '../constants';
import type {
  CoreReminderData,
  CoreReminderNotificationData,
  CoreReminderRecord,
  CoreReminderValueAndUnit,
} from '../types';

export { CoreRemindersUnits } from '../constants';
export type * from '../types';

const UNIT_NAMES: Record<CoreRemindersUnits, [one: string, several: string]> = {
  [CoreRemindersUnits.MINUTE]: ['core.minute', 'core.minutes'],
  [CoreRemindersUnits.HOUR]: ['core.hour', 'core.hours'],
  [CoreRemindersUnits.DAY]: ['core.day', 'core.days'],
  [CoreRemindersUnits.WEEK]: ['core.week', 'core.weeks'],
};

type Conditions = Partial<CoreReminderRecord>;

/**
 * After the start, reminders are only scheduled after this time, so that the first page loads faster. In milliseconds.
 */
const START_DELAY = 3000;

/** Reminds the user of dates with notifications of the device. The reminders are stored in the site's database. */
@Injectable({ providedIn: 'root' })
export class CoreRemindersService implements OnDestroy {
  static readonly DEFAULT_REMINDER_TIMEBEFORE = DEFAULT_REMINDER_TIMEBEFORE;
  static readonly DISABLED = REMINDERS_DISABLED;
  static readonly DEFAULT_NOTIFICATION_TIME_SETTING = DEFAULT_NOTIFICATION_TIME_SETTING;
  static readonly DEFAULT_NOTIFICATION_TIME_CHANGED = DEFAULT_NOTIFICATION_TIME_CHANGED;

  private readonly logger = CoreLogger.getInstance('CoreRemindersService');
  private readonly adding = new Map<string, Promise<void>>();
  private isDestroyed = false;

  ngOnDestroy(): void {
    this.isDestroyed = true;
  }

  async initialize(): Promise<void> {
    if (!this.isEnabled()) return;

    this.scheduleAfterStart().catch((error) => this.logger.error('Error scheduling reminders', error));
    CoreEvents.on(DEFAULT_NOTIFICATION_TIME_CHANGED, ({ siteId }) => {
      this.rescheduleDefaults(siteId).catch((error) => this.logger.error('Error applying the new default time', error));
    });
  }

  isEnabled(): boolean {
    return true;
  }

  /** Adds a reminder. It replaces one that only differs in its title and date. */
  async addReminder(reminder: CoreReminderData, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const { component, instanceId, type, timebefore } = reminder;
    const key = [site.getId(), component, instanceId, type, timebefore].join('#');
    // One after the other: if two equal reminders were added at once, only one would be stored, and the notification of
    // the other could not be cancelled.
    const add = (this.adding.get(key) ?? Promise.resolve())
      .catch(() => undefined)
      .then(async () => {
        // this also cancels the notification
        await this.removeReminders({ component, instanceId, type, timebefore }, site.getId());
        const id = await site.getDb().insertRecord(REMINDERS_TABLE_NAME, reminder);
        await this.scheduleNotification(Object.assign(reminder, { id: Number(id) }), site.getId());
      });
    this.adding.set(key, add);
    await add.finally(() => {
      if (this.adding.get(key) === add) this.adding.delete(key);
    });
  }

  async updateReminder(reminder: CoreReminderRecord, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const { id, ...data } = reminder;
    await site.getDb().updateRecords(REMINDERS_TABLE_NAME, data, { id });
    await this.scheduleNotification(reminder, site.getId());
  }

  async updateReminders(values: Partial<CoreReminderData>, conditions: Conditions, siteId?: string): Promise<void> {
    const reminders = await this.getReminders(conditions, siteId);
    await Promise.all(reminders.map((reminder) => this.updateReminder({ ...reminder, ...values }, siteId)));
  }

  /** All reminders, sorted by their dates, as in all lists here. */
  getAllReminders(siteId?: string): Promise<CoreReminderRecord[]> {
    return this.getReminders({}, siteId);
  }

  async getReminders(conditions: Conditions, siteId?: string): Promise<CoreReminderRecord[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return db.getRecords<CoreReminderRecord>(REMINDERS_TABLE_NAME, conditions, 'time ASC');
  }

  /** The reminders of many items of a feature, read with a single query. */
  async getRemindersOfInstances(
    component: string,
    instanceIds: number[],
    siteId?: string,
  ): Promise<CoreReminderRecord[]> {
    const db = await CoreSites.getSiteDb(siteId);
    const reminders = await db.getRecordsList<CoreReminderRecord>(
      REMINDERS_TABLE_NAME,
      'instanceId',
      instanceIds,
      'time ASC',
    );
    return reminders.filter((reminder) => reminder.component === component);
  }

  getRemindersWithDefaultTime(siteId?: string): Promise<CoreReminderRecord[]> {
    return this.getReminders({ timebefore: DEFAULT_REMINDER_TIMEBEFORE }, siteId);
  }

  /** Rejects when there is no such reminder. */
  async removeReminder(id: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const db = site.getDb();
    const { component } = await db.getRecord<CoreReminderRecord>(REMINDERS_TABLE_NAME, { id });
    this.cancelInBackground(id, component, site.getId());
    await db.deleteRecords(REMINDERS_TABLE_NAME, { id });
  }

  async removeReminders(conditions: Conditions, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const reminders = await this.getReminders(conditions, site.getId());
    for (const { id, component } of reminders) this.cancelInBackground(id, component, site.getId());
    await site.getDb().deleteRecords(REMINDERS_TABLE_NAME, conditions);
  }

  async cancelReminder(reminderId: number, component: string, siteId?: string): Promise<void> {
    await CoreLocalNotifications.cancel(reminderId, component, siteId ?? CoreSites.getCurrentSiteId());
  }

  /** Takes reminders that are due off the screen. To be called when the user opens what they remind of. */
  clearDue(conditions: Conditions): void {
    this.takeAway(conditions).catch((error) => this.logger.error('Error clearing due reminders', error));
  }

  /** Schedules the notification of a reminder. Does nothing if its time is over, or if the user has logged out. */
  async scheduleNotification(reminder: CoreReminderRecord, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    if (!this.isEnabled()) return;

    const { id, component, instanceId, time, title } = reminder;
    const timebefore =
      reminder.timebefore === DEFAULT_REMINDER_TIMEBEFORE
        ? await this.getDefaultNotificationTime(siteId)
        : reminder.timebefore;
    const at = (time - timebefore) * 1000;
    const isWanted = timebefore !== REMINDERS_DISABLED && !(await CoreSites.getSite(siteId)).isLoggedOut();
    if (!isWanted || at <= Date.now()) {
      // one that has just become due stays until the user has seen it
      const isDue = isWanted && Number((await this.findDue(reminder, siteId))?.trigger?.at) === at;
      return isDue ? undefined : this.cancelReminder(id, component, siteId);
    }

    const data: CoreReminderNotificationData & { siteId: string } = { reminderId: id, instanceId, siteId };
    await CoreLocalNotifications.schedule(
      {
        id,
        title: CoreTextUtils.cleanTags(title, { singleLine: true }), // names come from the site as HTML
        text: CoreTimeUtils.userDate(time * 1000, 'core.strftimedaydatetime'),
        icon: 'file://assets/img/icons/calendar.png',
        trigger: { at: new Date(at) },
        data,
      },
      component,
      siteId,
    );
  }

  /** Schedules all notifications again, as devices may lose them, for example when they are switched off. */
  async scheduleAllNotifications(): Promise<void> {
    await CorePlatform.ready();
    if (!CoreLocalNotifications.isPluginAvailable()) return;

    const siteIds = await CoreSites.getSitesIds();
    await Promise.all(siteIds.map((siteId) => this.rescheduleAll(siteId)));
  }

  /** How long before a date the site reminds by default, in seconds. `DISABLED` if it doesn't. */
  getDefaultNotificationTime(siteId = CoreSites.getCurrentSiteId()): Promise<number> {
    return CoreConfig.get(
      settingOf(siteId),
      CoreConstants.CONFIG.calendarreminderdefaultvalue || CoreConstants.SECONDS_HOUR,
    );
  }

  async setDefaultNotificationTime(time: number, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    await CoreConfig.set(settingOf(siteId), time);
    CoreEvents.trigger(DEFAULT_NOTIFICATION_TIME_CHANGED, { time }, siteId);
  }

  /** A time before a date as text. */
  getUnitValueLabel(value: number, unit: CoreRemindersUnits, addDefaultLabel = false): string {
    if (value === REMINDERS_DISABLED) return Translate.instant('core.settings.disabled');
    if (value === 0) return Translate.instant('core.reminders.atthetime');

    const [one, several] = UNIT_NAMES[unit];
    const units = CoreLang.translateCount(value === 1 ? one : several, value);
    const label = Translate.instant('core.reminders.timebefore', { units, value });
    return addDefaultLabel ? Translate.instant('core.defaultvalue', { $a: label }) : label;
  }

  /** Converts a time to the largest unit that gives a whole number. */
  static convertSecondsToValueAndUnit(seconds?: number): CoreReminderValueAndUnit {
    if (seconds === undefined || seconds < 0) return { value: REMINDERS_DISABLED, unit: CoreRemindersUnits.MINUTE };

    const units = [CoreRemindersUnits.WEEK, CoreRemindersUnits.DAY, CoreRemindersUnits.HOUR];
    const unit = (seconds && units.find((candidate) => seconds % candidate === 0)) || CoreRemindersUnits.MINUTE;
    return { value: seconds / unit, unit };
  }

  private async takeAway(conditions: Conditions): Promise<void> {
    // Nearly always, there is none. Then the page costs no look-up in the database.
    if (!(await CoreLocalNotifications.getAllTriggered()).length) return;
    const siteId = CoreSites.getCurrentSiteId();
    for (const reminder of await this.getReminders(conditions, siteId)) {
      if (await this.findDue(reminder, siteId)) await this.cancelReminder(reminder.id, reminder.component, siteId);
    }
  }

  /** The notification of a reminder, if it is due and the user has not closed it yet. */
  private async findDue({ id, component }: CoreReminderRecord, siteId: string): Promise<LocalNotification | undefined> {
    const due = await CoreLocalNotifications.getAllTriggered();
    if (!due.length) return undefined;
    const notificationId = await CoreLocalNotifications.getUniqueNotificationId(id, component, siteId);
    return due.find((notification) => notification.id === notificationId);
  }

  private async scheduleAfterStart(): Promise<void> {
    await ApplicationInit.donePromise;
    await CoreUtils.wait(START_DELAY);
    await afterFirstContent();
    if (this.isDestroyed) return;

    // Not sooner: the restored session is a login, too, and what happens until now is in the schedule of all accounts.
    CoreEvents.onMultiple<string, CoreEventSiteData>([CoreEvents.LOGIN, CoreEvents.LOGOUT], ({ siteId }) => {
      // fails if the account was deleted meanwhile
      if (siteId) void CoreUtils.ignoreErrors(afterFirstContent().then(() => this.rescheduleAll(siteId)));
    });
    await this.scheduleAllNotifications();
  }

  private async rescheduleAll(siteId: string): Promise<void> {
    await this.scheduleReminders(await this.getAllReminders(siteId), siteId);
  }

  private async rescheduleDefaults(siteId: string): Promise<void> {
    await this.scheduleReminders(await this.getRemindersWithDefaultTime(siteId), siteId);
  }

  /**
   * Leaves out what is over, unless the device still has a notification of it. After some months, that is nearly
   * everything, and would slow down each start.
   */
  private async scheduleReminders(reminders: CoreReminderRecord[], siteId: string): Promise<void> {
    const notifications = await Promise.all([
      CoreLocalNotifications.getAllScheduled(),
      CoreLocalNotifications.getAllTriggered(),
    ]);
    const onDevice = new Set(
      notifications.flat().map(({ data }) => CoreLocalNotifications.parseNotificationData(data)['reminderId']),
    );
    const now = CoreTimeUtils.timestamp();
    await Promise.all(
      reminders
        .filter(({ id, time }) => time > now || onDevice.has(id))
        .map((reminder) => this.scheduleNotification(reminder, siteId)),
    );
  }

  private cancelInBackground(id: number, component: string, siteId: string): void {
    this.cancelReminder(id, component, siteId).catch((error) =>
      this.logger.error('Error cancelling a reminder', error),
    );
  }
}

export const CoreReminders = makeSingletonProxy(CoreRemindersService);

function settingOf(siteId: string): string {
  return `${DEFAULT_NOTIFICATION_TIME_SETTING}#${siteId}`;
}
