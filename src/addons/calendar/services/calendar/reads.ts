/*
 * Reads calendar events from the site by id, day, month, period or as an upcoming list, and keeps
 * much of what it gets in the device's event table. A typical read builds a cache key and presets,
 * goes through read, turns absent event lists into empty ones, and hands the events to keep, which
 * stores them in the background. Reads of a single event can fall back on that table when the site
 * gives no answer. The key builders serve both the reads and the invalidations, so a change to the
 * layout of a key affects both sides.
 */
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate, invalidateStartingWith } from '@/core/classes/site/invalidate';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreConstants } from '@/core/constants';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { restoreUntouched } from '@/core/features/editor/classes/untouched-texts';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreConfig } from '@/core/services/config';
import { CoreGroups } from '@/core/services/groups';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { readingStrategyPreSets } from '@/core/services/sites/reading-strategy';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { formOfEvent } from '../../classes/event-form';
import { ADDON_CALENDAR_GONE_CODE, ADDON_CALENDAR_STARTING_WEEK_DAY } from '../../constants';
import type { AddonCalendarEvent, AddonCalendarMonth } from '../../types';
import { AddonCalendarOffline } from '../calendar-offline';
import type { AddonCalendarOfflineEvent } from '../database';
import { AddonCalendarLocalEvents } from './local-events';

const ROOT = 'qzaCalendar:';
/**
 * Length in days of the period that getEventsList asks for when its caller gives none.
 */
const DAYS_INTERVAL = 30;
const { RARELY, SOMETIMES } = CoreSiteUpdateFrequency;

/**
 * Writes an optional id into a key. No id becomes an empty part, while 0 becomes '0', so the two
 * lead to different keys.
 */
const of = (id?: number): string => (id === undefined ? '' : String(id));

/** Some sites send null instead of a list without entries. */
const withEvents = <T extends { events: AddonCalendarEvent[] }>(part: T): T => ({ ...part, events: part.events ?? [] });
/**
 * Builds a new month from the weeks and the names of the days only; other members of the answer
 * are dropped. The weeks and their days have to be lists already, since only the events and the
 * day names get an empty default.
 */
const withAllEvents = ({ weeks, daynames }: AddonCalendarMonth): AddonCalendarMonth => ({
  weeks: weeks.map((week) => ({ ...week, days: week.days.map(withEvents) })),
  daynames: daynames ?? [],
});

/** What the site knows of events. All that it tells is kept on the device, too. Months are counted from 1. */
export class AddonCalendarReads extends AddonCalendarLocalEvents {
  // Keys of stored answers.

  getAccessInformationCacheKey(courseId = 0): string {
    // A missing course and course 0 share one key, ending in ':0', just as toParams sends no
    // course id for either.
    return `${ROOT}accessInformation:${courseId}`;
  }
  getAllowedEventTypesCacheKey(courseId = 0): string {
    return `${ROOT}allowedEventTypes:${courseId}`;
  }
  getEventsListPrefixCacheKey(): string {
    // Start of the keys of single events and of periods alike: both 'events:12' and 'events:0:30'
    // begin with it, so invalidating this prefix reaches both kinds.
    return `${ROOT}events:`;
  }
  getEventCacheKey(id: number): string {
    // Used by getEvent and readEvent, which call different functions of the site, so
    // invalidateEvent covers the answers of both.
    return `${ROOT}events:${id}`;
  }
  getEventsListCacheKey(daysToStart: number, daysInterval: number): string {
    // The start time isn't part of the key: lists with the same offset and length share it,
    // whenever they were asked for.
    return `${ROOT}events:${daysToStart}:${daysInterval}`;
  }
  getDayEventsPrefixCacheKey(): string {
    return `${ROOT}day:`;
  }
  getDayEventsDayPrefixCacheKey(year: number, month: number, day: number): string {
    // The colon at the end matters to the prefix search: without it, the prefix of day 1 would
    // also match days 10 to 19.
    return `${ROOT}day:${year}:${month}:${day}:`;
  }
  getDayEventsCacheKey(year: number, month: number, day: number, courseId?: number, categoryId?: number): string {
    // Course 5 without a category on 3 May 2024 gives 'qzaCalendar:day:2024:5:3:5:'. The last two
    // parts stay in place even when empty, so a course can't be mistaken for a category.
    return `${this.getDayEventsDayPrefixCacheKey(year, month, day)}${of(courseId)}:${of(categoryId)}`;
  }

  getMonthlyEventsPrefixCacheKey(): string {
    return `${ROOT}monthly:`;
  }
  getMonthlyEventsMonthPrefixCacheKey(year: number, month: number): string {
    // Ends in a colon for the same reason as the prefix of a day: month 1 must not match months 10
    // to 12.
    return `${ROOT}monthly:${year}:${month}:`;
  }
  getMonthlyEventsCacheKey(year: number, month: number, courseId?: number, categoryId?: number): string {
    return `${this.getMonthlyEventsMonthPrefixCacheKey(year, month)}${of(courseId)}:${of(categoryId)}`;
  }

  getUpcomingEventsPrefixCacheKey(): string {
    return `${ROOT}upcoming:`;
  }
  getUpcomingEventsCacheKey(courseId?: number, categoryId?: number): string {
    return `${ROOT}upcoming:${of(courseId)}:${of(categoryId)}`;
  }

  // Reads.

  /**
   * One event. Without the site, as the device has seen it last.
   *
   * @param ignoreCache Whether only the site will do.
   */
  async getEventById(id: number, siteId?: string, ignoreCache = false): Promise<AddonCalendarEvent> {
    try {
      // The presets in FROM_SITE replace the defaults of readEvent; an empty object leaves them as
      // they are.
      const event = await this.readEvent(id, ignoreCache ? FROM_SITE : {}, siteId);
      // Not awaited, so the table may still hold the older state of the event when the caller gets
      // the new one.
      this.keep([event], siteId);
      return event;
    } catch (error) {
      // An event that is gone must not come back from the table, and a caller who wants only the
      // site must not get an older copy. Both cases pass the error on.
      if (ignoreCache || getErrorCode(error) === ADDON_CALENDAR_GONE_CODE) throw error;
      // When the table has no such event either, the caller gets the error of the site, not the
      // less telling one of the database.
      return this.getEventFromLocalDb(id, siteId).catch(() => {
        throw error;
      });
    }
  }

  /** One event with its texts as they were written. Rejects without the site. */
  getWrittenEvent(id: number, siteId?: string): Promise<AddonCalendarEvent> {
    // The result doesn't go to keep, because storing it would put the unprocessed description in
    // the place of the one in the table.
    return this.readEvent(id, AS_WRITTEN, siteId);
  }

  /** A waiting change of an event of the site, with its untouched texts as they were written. */
  restoreTexts(change: AddonCalendarOfflineEvent, siteId?: string): Promise<AddonCalendarOfflineEvent> {
    // The callback reads the event with whichever strategy restoreUntouched asks for, and
    // formOfEvent brings it into the shape of the form, so that its texts can be set against those
    // of the change.
    return restoreUntouched(change, 'description', async (readingStrategy) => {
      const event = await this.readEvent(change.id, readingStrategyPreSets(readingStrategy), siteId);
      const { name, description, location } = formOfEvent(event);
      return { name, description, location };
    });
  }

  async getEvent(id: number, siteId?: string): Promise<AddonCalendarEvent> {
    try {
      // User and site events are switched off, so that the request is about the given id alone.
      const { events } = await this.read<{ events: AddonCalendarEvent[] }>(
        'core_calendar_get_calendar_events',
        {
          options: { userevents: false, siteevents: false },
          events: { eventids: [id] },
        },
        { cacheKey: this.getEventCacheKey(id), updateFrequency: RARELY },
        siteId,
      );
      // The answer is a list, so the event is looked up by its id. If it isn't there, the error
      // thrown below is caught by this method's own catch, and the table is tried as after a
      // failed request.
      const event = events.find((candidate) => candidate.id === id);
      if (event) return event;
      throw new CoreError('Event not found.');
    } catch {
      return this.getEventFromLocalDb(id, siteId);
    }
  }

  /** What happens in a period. */
  async getEventsList(
    initialTime = CoreTimeUtils.timestamp(),
    daysToStart = 0,
    daysInterval = DAYS_INTERVAL,
    siteId?: string,
  ): Promise<AddonCalendarEvent[]> {
    const site = await CoreSites.getSite(siteId);
    const { SECONDS_DAY } = CoreConstants;
    // With days of 86400 seconds, a start of 1000000, no offset and 30 days, the period runs from
    // 1000000 to 3591999. The end is one second short of the full length, so an offset of 30 days
    // starts at 3592000 and the two periods don't overlap.
    const timestart = initialTime + SECONDS_DAY * daysToStart;
    // The request names the courses and groups whose events are wanted, so both lists are needed
    // first. If either fails, the whole read rejects.
    const [courses, groups] = await Promise.all([
      CoreCourses.getUserCourses(false, site.getId()),
      CoreGroups.getAllUserGroups(site.getId()),
    ]);
    const answer = await site.read<{ events: AddonCalendarEvent[] }>(
      'core_calendar_get_calendar_events',
      {
        options: { userevents: true, siteevents: true, timestart, timeend: timestart + SECONDS_DAY * daysInterval - 1 },
        events: {
          courseids: [...courses.map(({ id }) => id), site.getSiteHomeId()],
          groupids: groups.map(({ id }) => id),
        },
      },
      {
        cacheKey: this.getEventsListCacheKey(daysToStart, daysInterval),
        // the parameters contain the current time, so no stored answer would ever match them
        getCacheUsingCacheKey: true,
        uniqueCacheKey: true,
        updateFrequency: SOMETIMES,
      },
    );
    const { events } = withEvents(answer);
    // Takes the id of the site that has answered, so the events land in the database of that same
    // site.
    this.keep(events, site.getId());
    return events;
  }

  /** @param ignoreCache Whether only the site will do. */
  async getDayEvents(
    year: number,
    month: number,
    day: number,
    courseId?: number,
    categoryId?: number,
    ignoreCache = false,
    siteId?: string,
  ): Promise<{ events: AddonCalendarEvent[] }> {
    // FROM_SITE comes last so that its members win over the others. When ignoreCache is false,
    // spreading false adds nothing.
    const answer = await this.readDay(
      { year, month, day, ...toParams(courseId, categoryId) },
      {
        cacheKey: this.getDayEventsCacheKey(year, month, day, courseId, categoryId),
        updateFrequency: SOMETIMES,
        ...(ignoreCache && FROM_SITE),
      },
      siteId,
    );
    this.keep(answer.events, siteId);
    return answer;
  }

  /** The events of a day with their texts as they were written. Rejects without the site. */
  async getWrittenDayEvents(
    year: number,
    month: number,
    day: number,
    siteId?: string,
  ): Promise<{ events: AddonCalendarEvent[] }> {
    return this.readDay({ year, month, day }, AS_WRITTEN, siteId);
  }

  async getMonthlyEvents(
    year: number,
    month: number,
    courseId?: number,
    categoryId?: number,
    ignoreCache = false,
    siteId?: string,
  ): Promise<AddonCalendarMonth> {
    const answer = withAllEvents(
      await this.read<AddonCalendarMonth>(
        'core_calendar_get_calendar_monthly_view',
        {
          year,
          month,
          mini: true,
          ...toParams(courseId, categoryId),
        },
        {
          cacheKey: this.getMonthlyEventsCacheKey(year, month, courseId, categoryId),
          updateFrequency: SOMETIMES,
          ...(ignoreCache && FROM_SITE),
        },
        siteId,
      ),
    );
    // Flattens weeks to days and days to events. An event that lasts three days occurs three times
    // here; the Map below keeps its last copy, as a later entry replaces an earlier one with the
    // same id.
    const events = answer.weeks.flatMap(({ days }) => days).flatMap((day) => day.events);
    // an event of several days is listed under each of them, but is stored once
    this.keep([...new Map(events.map((event) => [event.id, event])).values()], siteId);
    // The first name of a day tells on which day the week starts. The list may be empty, hence the
    // check, and the month is returned without waiting for the setting to be saved.
    if (CoreNetwork.isOnline() && answer.daynames[0])
      void CoreConfig.set(ADDON_CALENDAR_STARTING_WEEK_DAY, answer.daynames[0].dayno);
    return answer;
  }

  /** The events of a month from the device, however old. Rejects when they aren't stored. */
  async getStoredMonthlyEvents(year: number, month: number, siteId?: string): Promise<AddonCalendarMonth> {
    // Uses the key without course and category, so it finds what getMonthlyEvents has stored for
    // the unfiltered month. Nothing goes to keep, as old answers must not overwrite newer rows.
    return withAllEvents(
      await this.read(
        'core_calendar_get_calendar_monthly_view',
        { year, month, mini: true },
        {
          cacheKey: this.getMonthlyEventsCacheKey(year, month),
          ...CoreSites.getReadingStrategyPreSets(CoreSitesReadingStrategy.ONLY_CACHE),
        },
        siteId,
      ),
    );
  }

  /** The events of a day, as its month on the device has them. Rejects when the month isn't stored. */
  async getStoredDayEvents(
    year: number,
    month: number,
    day: number,
    siteId?: string,
  ): Promise<{ events: AddonCalendarEvent[] }> {
    const { weeks } = await this.getStoredMonthlyEvents(year, month, siteId);
    // A day that the month doesn't list gives an empty list instead of an error; only a month that
    // isn't stored rejects.
    return { events: weeks.flatMap(({ days }) => days).find(({ mday }) => mday === day)?.events ?? [] };
  }

  async getUpcomingEvents(
    courseId?: number,
    categoryId?: number,
    ignoreCache = false,
    siteId?: string,
  ): Promise<{ events: AddonCalendarEvent[] }> {
    const answer = withEvents(
      await this.read<{ events: AddonCalendarEvent[] }>(
        'core_calendar_get_calendar_upcoming_view',
        toParams(courseId, categoryId),
        {
          cacheKey: this.getUpcomingEventsCacheKey(courseId, categoryId),
          membersExpected: { events: 'any' },
          updateFrequency: SOMETIMES,
          ...(ignoreCache && FROM_SITE),
        },
        siteId,
      ),
    );
    this.keep(answer.events, siteId);
    return answer;
  }

  /** What the user may change. */
  getAccessInformation(courseId?: number, siteId?: string): Promise<{ canmanageentries?: boolean }> {
    return this.read(
      'core_calendar_get_calendar_access_information',
      toParams(courseId),
      {
        cacheKey: this.getAccessInformationCacheKey(courseId),
      },
      siteId,
    );
  }

  /** The types of events that the user may make, by name. */
  async getAllowedEventTypes(courseId?: number, siteId?: string): Promise<Record<string, true>> {
    const { allowedeventtypes = [] } = await this.read<{ allowedeventtypes?: string[] }>(
      'core_calendar_get_allowed_event_types',
      toParams(courseId),
      {
        cacheKey: this.getAllowedEventTypesCacheKey(courseId),
      },
      siteId,
    );
    // Turns ['user', 'course'] into { user: true, course: true }, so a type that isn't allowed is
    // simply absent when looked up.
    return Object.fromEntries(allowedeventtypes.map((type) => [type, true]));
  }

  // What is to be read from the site again.

  async invalidateAccessInformation(courseId?: number, siteId?: string): Promise<void> {
    await invalidate(this.getAccessInformationCacheKey(courseId), siteId);
  }

  async invalidateAllowedEventTypes(courseId?: number, siteId?: string): Promise<void> {
    await invalidate(this.getAllowedEventTypesCacheKey(courseId), siteId);
  }

  async invalidateEvent(id: number, siteId?: string): Promise<void> {
    await invalidate(this.getEventCacheKey(id), siteId);
  }

  invalidateDayEvents(year: number, month: number, day: number, siteId?: string): Promise<void> {
    return this.invalidatePrefix(this.getDayEventsDayPrefixCacheKey(year, month, day), siteId);
  }

  invalidateAllDayEvents(siteId?: string): Promise<void> {
    return this.invalidatePrefix(this.getDayEventsPrefixCacheKey(), siteId);
  }

  invalidateMonthlyEvents(year: number, month: number, siteId?: string): Promise<void> {
    return this.invalidatePrefix(this.getMonthlyEventsMonthPrefixCacheKey(year, month), siteId);
  }

  invalidateAllMonthlyEvents(siteId?: string): Promise<void> {
    return this.invalidatePrefix(this.getMonthlyEventsPrefixCacheKey(), siteId);
  }

  invalidateUpcomingEvents(courseId?: number, categoryId?: number, siteId?: string): Promise<void> {
    // The full key serves as a prefix here. For course 5 without a category it is
    // 'qzaCalendar:upcoming:5:', which also matches the answers for that course with a category.
    return this.invalidatePrefix(this.getUpcomingEventsCacheKey(courseId, categoryId), siteId);
  }

  invalidateAllUpcomingEvents(siteId?: string): Promise<void> {
    return this.invalidatePrefix(this.getUpcomingEventsPrefixCacheKey(), siteId);
  }

  /** Single events included. */
  async invalidateEventsList(siteId?: string): Promise<void> {
    // getEventsList builds its request from the user's courses and groups, so these have to be
    // read again too; otherwise a new enrolment wouldn't show in the list.
    await Promise.all([
      CoreCourses.invalidateUserCourses(siteId),
      CoreGroups.invalidateAllUserGroups(siteId),
      this.invalidatePrefix(this.getEventsListPrefixCacheKey(), siteId),
    ]);
  }

  invalidateLookAhead(siteId?: string): Promise<void> {
    return CoreUser.invalidateUserPreference('calendar_lookahead', siteId);
  }

  invalidateTimeFormat(siteId?: string): Promise<void> {
    return CoreUser.invalidateUserPreference('calendar_timeformat', siteId);
  }

  private async invalidatePrefix(prefix: string, siteId?: string): Promise<void> {
    await invalidateStartingWith(prefix, siteId);
  }

  private async read<T>(name: string, params: object, preSets: CoreSiteWSPreSets, siteId?: string): Promise<T> {
    return (await CoreSites.getSite(siteId)).read<T>(name, params, preSets);
  }

  private async readDay(
    params: object,
    preSets: CoreSiteWSPreSets,
    siteId?: string,
  ): Promise<{ events: AddonCalendarEvent[] }> {
    // The empty list is filled in here, so that both the normal and the written read of a day
    // return a list, and keep can rely on its length.
    return withEvents(
      await this.read<{ events: AddonCalendarEvent[] }>(
        'core_calendar_get_calendar_day_view',
        params,
        { membersExpected: { events: 'any' }, ...preSets },
        siteId,
      ),
    );
  }

  private async readEvent(id: number, preSets: CoreSiteWSPreSets, siteId?: string): Promise<AddonCalendarEvent> {
    try {
      // The caller's presets are spread last and can replace each default, which is how one method
      // serves normal, forced and written reads.
      const { event } = await this.read<{ event: AddonCalendarEvent }>(
        'core_calendar_get_calendar_event_by_id',
        { eventid: id },
        {
          cacheKey: this.getEventCacheKey(id),
          updateFrequency: RARELY,
          deleteCacheIfWSError: true,
          membersExpected: { event: 'object' },
          ...preSets,
        },
        siteId,
      );
      return event;
    } catch (error) {
      // The event was deleted on the site, so the device must not remind of it. If it was deleted here without an answer, the
      // sync still has to know its series.
      if (getErrorCode(error) === ADDON_CALENDAR_GONE_CODE && !(await AddonCalendarOffline.isEventDeleted(id, siteId)))
        await this.deleteLocalEvent(id, siteId);
      // Thrown again even after the clean-up, since getEventById looks at the code to decide
      // against the stored copy.
      throw error;
    }
  }

  /** Stores events on the device, without making the page wait for that. */
  private keep(events: AddonCalendarEvent[], siteId?: string): void {
    // Errors are swallowed because a failed store must not spoil an answer that has already
    // arrived. Without a siteId, updateLocalEvents settles on the current site before its first
    // wait, so a later switch of site doesn't redirect the events. An empty list ends there at
    // once.
    void CoreUtils.ignoreErrors(this.updateLocalEvents(events, { siteId }));
  }
}

/**
 * Neither takes a stored answer first nor falls back on one when the request fails. It stands
 * below the class but is only read when a method runs, after the module has been evaluated.
 */
const FROM_SITE = { getFromCache: false, emergencyCache: false };
const AS_WRITTEN = readingStrategyPreSets(CoreSitesReadingStrategy.AS_WRITTEN);

/** 0 stands for the whole site, which needs no id. */
const toParams = (courseId?: number, categoryId?: number): object => ({
  ...(courseId && { courseid: courseId }),
  ...(categoryId && { categoryid: categoryId }),
});
