import { Injectable } from '@angular/core';
import moment from 'moment';
import { askSite, getSent, hasSameLine, withSent } from '@/core/classes/arrived';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { sendOrStore, trySending } from '@/core/classes/send-or-store';
import { updateStored } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import { toWaitingRow } from '@/core/classes/waiting-row';
import { CoreConstants } from '@/core/constants';
import { DEFAULT_REMINDER_TIMEBEFORE, REMINDERS_TABLE_NAME } from '@/core/features/reminders/constants';
import { CoreReminders, CoreRemindersService } from '@/core/features/reminders/services/reminders';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { INVALID_RESPONSE_CODE } from '@/protocol';
import * as constants from '../constants';
import type { AddonCalendarEvent, AddonCalendarFormData, AddonCalendarNewReminder } from '../types';
import { AddonCalendarOffline, type AddonCalendarSentEvent, getStarts, toSentEvent } from './calendar-offline';
import { toReminder } from './calendar/local-events';
import { AddonCalendarReads } from './calendar/reads';
import { replaceInStoredLists } from './calendar/stored-lists';
import {
  type AddonCalendarTimeTextOptions,
  formatEventTime,
  getDayRepresentation,
  getViewUrl,
} from './calendar/time-text';
import type { AddonCalendarOfflineEvent } from './database';

const { ADDON_CALENDAR_COMPONENT: component } = constants;
const EDITING_RELEASE = '3.7.1';

/** An event that was made on the device. */
type WaitingEvent = Omit<AddonCalendarOfflineEvent, 'description'>;

const WEEK_DAYS = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'].map((name) => ({
  shortname: `addon.calendar.${name.slice(0, 3)}`,
  fullname: `addon.calendar.${name}`,
}));

export interface AddonCalendarSubmitOptions {
  reminders?: AddonCalendarNewReminder[];
  /** Whether not to ask the site at all. */
  forceOffline?: boolean;
  siteId?: string;
}

/** The events of a site. */
@Injectable({ providedIn: 'root' })
export class AddonCalendarProvider extends AddonCalendarReads {
  static readonly COMPONENT = component;
  static readonly DAYS_INTERVAL = 30;
  static readonly STARTING_WEEK_DAY = constants.ADDON_CALENDAR_STARTING_WEEK_DAY;
  static readonly NEW_EVENT_EVENT = constants.ADDON_CALENDAR_NEW_EVENT_EVENT;
  static readonly NEW_EVENT_DISCARDED_EVENT = constants.ADDON_CALENDAR_NEW_EVENT_DISCARDED_EVENT;
  static readonly EDIT_EVENT_EVENT = constants.ADDON_CALENDAR_EDIT_EVENT_EVENT;
  static readonly DELETED_EVENT_EVENT = constants.ADDON_CALENDAR_DELETED_EVENT_EVENT;
  static readonly UNDELETED_EVENT_EVENT = constants.ADDON_CALENDAR_UNDELETED_EVENT_EVENT;
  static readonly FILTER_CHANGED_EVENT = constants.ADDON_CALENDAR_FILTER_CHANGED_EVENT;
  static readonly CALENDAR_TF_24 = '%H:%M';
  static readonly CALENDAR_TF_12 = '%I:%M %p';
  static readonly convertSecondsToValueAndUnit = CoreRemindersService.convertSecondsToValueAndUnit;

  readonly weekDays = WEEK_DAYS;
  readonly getDayRepresentation = getDayRepresentation;
  readonly getViewUrl = getViewUrl;
  readonly scheduleEventsNotifications = this.updateEventsReminders.bind(this);

  // What a site allows.

  canEditEventsInSite(site: CoreSite = CoreSites.getRequiredCurrentSite()): boolean {
    return site.isVersionGreaterEqualThan(EDITING_RELEASE);
  }

  async canEditEvents(siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId).catch(() => undefined);
    return !!site && this.canEditEventsInSite(site);
  }

  isCalendarDisabledInSite(site: CoreSite = CoreSites.getRequiredCurrentSite()): boolean {
    return site.isFeatureDisabled(constants.ADDON_CALENDAR_FEATURE_NAME);
  }

  async isDisabled(siteId?: string): Promise<boolean> {
    return this.isCalendarDisabledInSite(await CoreSites.getSite(siteId));
  }

  // How the user wants to see dates.

  /** How many days the list of what comes next covers. */
  async getCalendarLookAhead(siteId?: string): Promise<number> {
    const value = await CoreUser.getUserPreference('calendar_lookahead', siteId).catch(() => null);
    return parseInt(value ?? (await CoreSites.getSite(siteId)).getStoredConfig('calendar_lookahead') ?? '', 10);
  }

  /** Answers a format for `CoreTimeUtils.userDate`. */
  async getCalendarTimeFormat(siteId?: string): Promise<string> {
    let format = await CoreUser.getUserPreference('calendar_timeformat', siteId).catch(() => null);
    if (!format || format === '0')
      format = (await CoreSites.getSite(siteId)).getStoredConfig('calendar_site_timeformat') ?? null;
    if (format === AddonCalendarProvider.CALENDAR_TF_12) format = Translate.instant('core.strftimetime12');
    else if (format === AddonCalendarProvider.CALENDAR_TF_24) format = Translate.instant('core.strftimetime24');
    return format && format !== '0' ? format : Translate.instant('core.strftimetime');
  }

  formatEventTime(
    event: Pick<AddonCalendarEvent, 'timestart' | 'timeduration'>,
    format: string,
    useCommonWords = true,
    seenDay?: number,
    showTime = false,
    siteId?: string,
  ): Promise<string> {
    const options: AddonCalendarTimeTextOptions = { useCommonWords, seenDay, showTime };
    return formatEventTime(event, format, options, siteId);
  }

  /** @param startingDay The weekday with which weeks begin, from 0 for Sunday. */
  getWeekDays(startingDay = 0): typeof WEEK_DAYS {
    return [...WEEK_DAYS.slice(startingDay), ...WEEK_DAYS.slice(0, startingDay)];
  }

  // Changes.

  /** Saves an event: on the site, or on the device when the site can't be reached. */
  async submitEvent(
    eventId: number | undefined,
    formData: AddonCalendarFormData,
    { reminders = [], forceOffline = false, siteId = CoreSites.getCurrentSiteId() }: AddonCalendarSubmitOptions = {},
  ): Promise<{ sent: boolean; event: AddonCalendarEvent | AddonCalendarOfflineEvent }> {
    const addReminders = (event: AddonCalendarEvent | AddonCalendarOfflineEvent): Promise<void> =>
      CoreUtils.allPromisesIgnoringErrors(reminders.map(({ time }) => this.addEventReminder(event, time, siteId)));
    if (eventId && eventId > 0)
      await CoreUtils.ignoreErrors(this.forgetWaitingCopy(eventId, !!formData.repeateditall, siteId));
    let waiting: AddonCalendarOfflineEvent | undefined;
    const saved = await sendOrStore({
      siteId,
      version: toSentEvent(formData),
      mustWait:
        forceOffline || (await this.isBehindSeries(eventId, formData.repeatid, !!formData.repeateditall, siteId)),
      send: async () => {
        const older =
          eventId && eventId < 0
            ? await AddonCalendarOffline.getEvent(eventId, siteId).catch(() => undefined)
            : undefined;
        return older
          ? this.submitWaitingEvent(older, formData, siteId)
          : this.submitEventOnline(eventId, formData, siteId);
      },
      rows: async (sent) => {
        const row = await AddonCalendarOffline.toEventRow(eventId, formData, siteId);
        waiting = row.record;
        const { id, repeatid, repeateditall, timestart } = waiting;
        if (repeatid && repeateditall)
          waiting.starts = JSON.stringify(await this.getStartsAfter({ id, repeatid, timestart }, siteId));
        if (id > 0) return row;
        const site = await CoreSites.getSite(siteId);
        return [
          withSent(row, sent),
          ...reminders.map(({ time }) => toWaitingRow(site, REMINDERS_TABLE_NAME, toReminder(row.record, time))),
        ];
      },
      forget: async () => {
        if (eventId) await AddonCalendarOffline.deleteEvent(eventId, siteId);
      },
    });
    const event = saved || waiting!;
    if (!saved && event.id < 0) {
      // also schedules those that were stored with the event; the user may have moved it to another time
      const { timestart: time, name: title } = event;
      await CoreUtils.ignoreErrors(
        CoreReminders.updateReminders({ time, title }, { instanceId: event.id, component }, siteId),
      );
    }
    await addReminders(event);
    return { sent: !!saved, event };
  }

  /**
   * Whether changes of other events in its series wait, or a change of all of them. These have to arrive first, or they
   * would undo what is done now. A deletion that arrives after a change of all would pass for older than the site's event.
   *
   * @param isForAll Whether the whole series is changed now, which builds upon every change before.
   */
  private async isBehindSeries(
    id: number | undefined,
    repeatId: number | null | undefined,
    isForAll: boolean,
    siteId: string,
  ): Promise<boolean> {
    if (!repeatId) return false;
    const waiting = await AddonCalendarOffline.getChangesOfSeries(repeatId, siteId);
    if (waiting.some((event) => isForAll || event.id !== id || event.repeateditall)) return true;
    if (!isForAll) return false;
    const deletedIds = await AddonCalendarOffline.getAllDeletedEventsIds(siteId);
    const series = await this.getLocalEventsByRepeatIdFromLocalDb(repeatId, siteId);
    return series.some((event) => deletedIds.includes(event.id));
  }

  /**
   * An event of the site as it will be once the site has got what waits on the device, which may be a change of its whole
   * series. Answers nothing when it stays as it is.
   */
  async getWaitingVersion(event: AddonCalendarEvent, siteId?: string): Promise<AddonCalendarOfflineEvent | undefined> {
    const { id, repeatid } = event;
    const copy = await this.findWaitingCopy(event, siteId);
    if (copy) return { ...copy, id, repeatid, repeateditall: repeatid ? 1 : 0 };
    if (!repeatid) return AddonCalendarOffline.getEvent(id, siteId).catch(() => undefined);
    const changes = await AddonCalendarOffline.getChangesOfSeries(repeatid, siteId);
    const change = changes.findLast((other) => other.id === id || other.repeateditall);
    if (!change) return undefined;
    const moveUnseen = async (): Promise<number> => {
      const changed = await this.getEventFromLocalDb(change.id, siteId).catch(() => change);
      return event.timestart + change.timestart - changed.timestart;
    };
    const timestart = change.id === id ? change.timestart : (getStarts(change)?.[id] ?? (await moveUnseen()));
    const { timedurationuntil: until } = change;
    return { ...change, id, timestart, timedurationuntil: until && until + timestart - change.timestart };
  }

  /** When the events of a series begin, by id, once all of them are moved by as much as this one. */
  private async getStartsAfter(
    { id, repeatid, timestart }: { id: number; repeatid: number; timestart: number },
    siteId?: string,
  ): Promise<Record<number, number>> {
    const series = await this.getLocalEventsByRepeatIdFromLocalDb(repeatid, siteId);
    const starts = new Map(series.map((event) => [event.id, event.timestart]));
    for (const change of await AddonCalendarOffline.getChangesOfSeries(repeatid, siteId)) {
      for (const [other, start] of Object.entries(getStarts(change) ?? {})) starts.set(Number(other), start);
      starts.set(change.id, change.timestart);
    }
    const moved = timestart - (starts.get(id) ?? timestart);
    return Object.fromEntries(Array.from(starts, ([other, start]) => [other, start + moved]));
  }

  /**
   * @param eventId Negative for an event that was made on the device.
   * @param starts When the events of its series begin after this, if all are changed and that is known.
   */
  async submitEventOnline(
    eventId = 0,
    formData: AddonCalendarFormData | object,
    siteId?: string,
    starts?: Record<number, number>,
  ): Promise<AddonCalendarEvent> {
    const site = await CoreSites.getSite(siteId);
    const id = Math.max(eventId, 0);
    const { event, validationerror } = await site.write<{ event?: AddonCalendarEvent; validationerror?: boolean }>(
      'core_calendar_submit_create_update_form',
      {
        formdata: CoreUtils.objectToGetParams(
          toFormFields({
            ...formData,
            id,
            userid: site.getUserId(),
            visible: 1,
            instance: 0,
            [`_qf__core_calendar_local_event_forms_${id ? 'update' : 'create'}`]: 1,
          }),
        ),
      },
    );
    if (!event) {
      // An answer without an event and without a mistake doesn't come from the site, but from something in between,
      // such as the log-in page of a wireless network.
      const errorcode = validationerror ? 'validationerror' : INVALID_RESPONSE_CODE;
      throw new CoreWSError({ message: Translate.instant('core.invalidformdata'), errorcode });
    }
    if (eventId < 0) {
      await CoreUtils.ignoreErrors(
        CoreReminders.updateReminders({ instanceId: event.id }, { instanceId: eventId, component }, siteId),
      );
    }
    const isForSeries = 'repeateditall' in formData && !!formData.repeateditall;
    await CoreUtils.ignoreErrors(this.keepSaved(event, isForSeries, starts, siteId));
    return event;
  }

  /** The next form begins with what was saved, also when the site can't be asked again. */
  private async keepSaved(
    event: AddonCalendarEvent,
    isForSeries: boolean,
    knownStarts?: Record<number, number>,
    siteId?: string,
  ): Promise<void> {
    const { id, repeatid, timestart } = event;
    const others = isForSeries && repeatid ? await this.getLocalEventsByRepeatIdFromLocalDb(repeatid, siteId) : [];
    const starts = knownStarts ?? (repeatid ? await this.getStartsAfter({ id, repeatid, timestart }, siteId) : {});
    const changed = others
      .filter((other) => other.id !== id)
      .map((other) => {
        const { url, viewurl, editurl, deleteurl } = other;
        const start = starts[other.id] ?? other.timestart;
        return { ...event, id: other.id, timestart: start, timesort: start, url, viewurl, editurl, deleteurl };
      });
    const saved = [event, ...changed];
    const ids = new Set(saved.map((one) => one.id));
    await CoreUtils.allPromisesIgnoringErrors([
      ...saved.flatMap((one) => [
        this.storeEventInLocalDb({ ...one, timesaved: one.timemodified }, { addDefaultReminder: false, siteId }),
        updateStored<{ event?: AddonCalendarEvent }>(
          this.getEventCacheKey(one.id),
          (answer) => void (answer.event &&= one),
          siteId,
        ),
      ]),
      replaceInStoredLists(this, (old) => ids.has(old.id), saved, siteId),
    ]);
  }

  /**
   * Sends an event that was made on the device. The site may have got it before, though its answer was lost. Then this
   * changes the event on the site, as it must not be there twice, and the user may have changed it since.
   *
   * @param waiting As it is stored.
   */
  async submitWaitingEvent(
    waiting: WaitingEvent,
    formData: AddonCalendarFormData | object,
    siteId: string,
  ): Promise<AddonCalendarEvent> {
    const arrived = await this.findArrivedEvent(waiting, siteId);
    if (!arrived) return this.submitEventOnline(waiting.id, formData, siteId);
    const { id, repeatid } = arrived;
    return this.submitEventOnline(id, { ...formData, ...(repeatid && { repeatid, repeateditall: 1 }) }, siteId);
  }

  private async findArrivedEvent(waiting: WaitingEvent, siteId: string): Promise<AddonCalendarEvent | undefined> {
    const { id } = waiting;
    const sent = getSent<AddonCalendarSentEvent>(waiting);
    if (!sent) return undefined;
    const wanted = [toSentEvent(waiting), ...sent.versions];
    const days = new Set(
      wanted.flatMap(({ timestart }) =>
        // in the site's time zone, the event may be on the day before or after
        [-1, 0, 1].map((offset) =>
          moment(timestart * 1000)
            .startOf('day')
            .add(offset, 'days')
            .valueOf(),
        ),
      ),
    );
    const events = await askSite(async () =>
      (
        await Promise.all(
          [...days]
            .map((time) => moment(time))
            .map((day) => this.getWrittenDayEvents(day.year(), day.month() + 1, day.date(), siteId)),
        )
      ).flatMap((day) => day.events),
    );
    const event = events.find((other) => hasBecome(waiting, other));
    if (event) await CoreUtils.ignoreErrors(this.moveReminders(id, event, siteId));
    return event;
  }

  /**
   * To be called before an event of the site is changed or deleted. It may still wait here, if it has arrived without an
   * answer. A sync would not find it as it was, and make it again.
   *
   * @param isForAll Whether its whole series is changed or deleted. If not, the other events still get what waits.
   */
  private async forgetWaitingCopy(id: number, isForAll: boolean, siteId: string): Promise<void> {
    const event = await this.getEventFromLocalDb(id, siteId);
    const waiting = await this.findWaitingCopy(event, siteId);
    if (!waiting) return;
    const { repeatid } = event;
    if (repeatid && !isForAll) {
      const description = { text: waiting.description ?? '', format: 1, itemid: 0 };
      const change = { ...waiting, description, repeat: false, repeatid, repeateditall: true };
      await AddonCalendarOffline.saveEvent(id, change as AddonCalendarFormData, siteId);
    }
    await this.moveReminders(waiting.id, event, siteId);
    await AddonCalendarOffline.deleteEvent(waiting.id, siteId);
  }

  /** What waits here of an event that the site has got without an answer. The event may be a later one of its series. */
  private async findWaitingCopy(
    shown: AddonCalendarEvent,
    siteId?: string,
  ): Promise<AddonCalendarOfflineEvent | undefined> {
    const edited = await AddonCalendarOffline.getAllEditedEvents(siteId);
    const unsure = edited.filter((waiting) => mayHaveBecome(waiting, shown));
    if (!unsure.length) return undefined;
    const event = await this.getWrittenEvent(shown.id, siteId).catch(() => shown);
    for (const waiting of unsure) {
      for (let weeks = 0; weeks < (waiting.repeats || 1); weeks++) {
        const move = (time: number, count: number): number => moment.unix(time).add(count, 'weeks').unix();
        if (!hasBecome(waiting, { ...event, timestart: move(event.timestart, -weeks) })) continue;
        const { timestart, timedurationuntil: until } = waiting;
        return { ...waiting, timestart: move(timestart, weeks), timedurationuntil: until && move(until, weeks) };
      }
    }
    return undefined;
  }

  /**
   * Gives an event the reminders that the user has chosen when it was made, and not the one that events get when they
   * are seen first.
   */
  private async moveReminders(fromId: number, event: AddonCalendarEvent, siteId: string): Promise<void> {
    const { id: instanceId } = event;
    await this.storeEventInLocalDb(event, { addDefaultReminder: false, siteId });
    await CoreReminders.removeReminders({ instanceId, component, timebefore: DEFAULT_REMINDER_TIMEBEFORE }, siteId);
    await CoreReminders.updateReminders({ instanceId }, { instanceId: fromId, component }, siteId);
  }

  /** Answers whether the event was deleted on the site. If not, the deletion waits on the device. */
  async deleteEvent(
    eventId: number,
    name: string,
    deleteAll = false,
    forceOffline = false,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    if (eventId > 0) await CoreUtils.ignoreErrors(this.forgetWaitingCopy(eventId, deleteAll, siteId));
    const event = await this.getEventFromLocalDb(eventId, siteId).catch(() => undefined);
    return trySending({
      siteId,
      mustWait: forceOffline || (!deleteAll && (await this.isBehindSeries(eventId, event?.repeatid, false, siteId))),
      dropsOlderIfRefused: true,
      send: () => this.deleteEventOnline(eventId, deleteAll, siteId),
      rows: () => AddonCalendarOffline.toDeletionRow(eventId, name, deleteAll, siteId),
      forget: () => AddonCalendarOffline.unmarkDeleted(eventId, siteId),
    });
  }

  /**
   * @param eventId Negative for an event that was made on the device.
   * @param known What the device had of it. By default, what it has now.
   */
  async deleteEventOnline(
    eventId: number,
    deleteAll = false,
    siteId?: string,
    known?: AddonCalendarEvent,
  ): Promise<void> {
    if (eventId < 0) return this.deleteArrivedEvent(eventId, siteId);
    const site = await CoreSites.getSite(siteId);
    const event = known ?? (await this.getEventFromLocalDb(eventId, siteId).catch(() => undefined));
    try {
      await site.write(
        'core_calendar_delete_calendar_events',
        { events: [{ eventid: eventId, repeat: deleteAll }] },
        { typeExpected: 'any' },
      );
    } catch (error) {
      // the event is deleted already: an earlier call has worked, but its answer was lost
      if (getErrorCode(error) !== constants.ADDON_CALENDAR_GONE_CODE) throw error;
    }
    const series = deleteAll ? event?.repeatid : undefined;
    // The site would refuse them, also if the app ends now. The event is deleted even if the device can't forget them.
    const forgetting = series
      ? AddonCalendarOffline.deleteChangesOfSeries(series, siteId)
      : AddonCalendarOffline.deleteEvent(eventId, siteId);
    await CoreUtils.ignoreErrors<unknown>(forgetting);
    const isGone = ({ id, repeatid }: AddonCalendarEvent): boolean =>
      id === eventId || (!!series && repeatid === series);
    await CoreUtils.ignoreErrors(replaceInStoredLists(this, isGone, [], siteId));
  }

  /** Deletes what an event that waits on the device has become, if the site has got it and only its answer was lost. */
  private async deleteArrivedEvent(id: number, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    const waiting = await AddonCalendarOffline.getEvent(id, siteId).catch(() => undefined);
    const arrived = waiting && (await this.findArrivedEvent(waiting, siteId));
    if (arrived) {
      await this.deleteEventOnline(arrived.id, !!arrived.repeatid, siteId);
      await CoreUtils.ignoreErrors(this.deleteLocalEvent(arrived.id, siteId));
    }
    // if the app ends now, no sync may make it again
    await AddonCalendarOffline.deleteEvent(id, siteId);
  }

  // Reminders.

  /** Opens what a reminder is about. */
  async notificationClicked({ siteId, instanceId }: { siteId: string; instanceId: number }): Promise<void> {
    if (await this.isDisabled(siteId)) return;
    await CoreNavigator.navigateToSitePath(constants.ADDON_CALENDAR_PAGE_NAME, {
      siteId,
      preferCurrentTab: false,
      nextNavigation: { path: `calendar/event/${instanceId}`, isSitePath: true },
    });
  }

  getDefaultNotificationTime(siteId?: string): Promise<number> {
    return CoreReminders.getDefaultNotificationTime(siteId);
  }

  setDefaultNotificationTime(time: number, siteId?: string): Promise<void> {
    return CoreReminders.setDefaultNotificationTime(time, siteId);
  }

  getUnitValueLabel(...params: Parameters<typeof CoreReminders.getUnitValueLabel>): string {
    return CoreReminders.getUnitValueLabel(...params);
  }

  /** Reads what comes next on a site, so that the device reminds of it. */
  async updateSiteEventReminders(siteId: string): Promise<void> {
    if (await this.isDisabled(siteId)) return;
    const events = await this.getEventsList(undefined, undefined, undefined, siteId);
    await this.forgetCancelledEvents(events, siteId);
  }

  /**
   * Asks the site for each event of which the device would remind, but which is no longer in the list. If the site
   * doesn't have it any more, the device forgets it, too.
   */
  private async forgetCancelledEvents(listed: AddonCalendarEvent[], siteId: string): Promise<void> {
    const ids = new Set(listed.map(({ id }) => id));
    const now = Date.now() / 1000;
    const end = now + AddonCalendarProvider.DAYS_INTERVAL * CoreConstants.SECONDS_DAY;
    const reminders = await CoreReminders.getReminders({ component }, siteId);
    const missing = new Set(
      reminders
        .filter(({ instanceId: id, time }) => id > 0 && !ids.has(id) && time > now && time < end)
        .map(({ instanceId }) => instanceId),
    );
    await CoreUtils.allPromisesIgnoringErrors(
      [...missing].map(async (id) => {
        await this.invalidateEvent(id, siteId);
        await this.getEventById(id, siteId);
      }),
    );
  }

  async updateAllSitesEventReminders(): Promise<void> {
    await Promise.all((await CoreSites.getSitesIds()).map((siteId) => this.updateSiteEventReminders(siteId)));
  }

  scheduleAllSitesEventsNotifications(): Promise<void> {
    return this.updateAllSitesEventReminders();
  }
}

export const AddonCalendar = makeSingletonProxy(AddonCalendarProvider);

/** Whether an event on the site is one that was sent from here without an answer. */
export function hasBecome(waiting: WaitingEvent, event: AddonCalendarEvent): boolean {
  const versions = getSent<AddonCalendarSentEvent>(waiting)?.versions ?? [];
  return mayHaveBecome(waiting, event) && [toSentEvent(waiting), ...versions].some((version) => isSame(event, version));
}

/** The same by what is known without asking the site. */
function mayHaveBecome(waiting: WaitingEvent, { userid, timemodified }: AddonCalendarEvent): boolean {
  const sent = getSent(waiting);
  return !!sent && userid === waiting.userid && timemodified >= sent.since;
}

const isSame = (event: AddonCalendarSentEvent, { name, timestart, eventtype }: AddonCalendarSentEvent): boolean =>
  toMinutes(event.timestart) === toMinutes(timestart) && event.eventtype === eventtype && hasSameLine(event.name, name);

/** Sites keep no seconds of when an event begins, and a new one begins now by default. */
const toMinutes = (time: number): number => Math.floor(time / 60);

/** The site reads a form: flags are 1 or 0 there, and what is empty is left out. */
function toFormFields(data: object): object {
  return Object.fromEntries(
    Object.entries(data)
      .filter(([, value]) => value !== null && value !== undefined)
      .map(([key, value]: [string, unknown]) => [key, typeof value === 'boolean' ? Number(value) : value]),
  );
}
