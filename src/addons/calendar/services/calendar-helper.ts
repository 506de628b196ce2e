/*
 * Turns events, whether from the site or waiting on the device, into the one shape that the
 * calendar pages display, and gathers what those pages share around it. Both format methods end in
 * getContext, which decides where an event belongs. classifyIntoMonths builds on the offline
 * format and files the events under the ids from getMonthId. The rest prepares reminders for
 * display and answers what a user may create and whether a form was changed. The class keeps no
 * state of its own.
 */
import { Injectable } from '@angular/core';
import moment from 'moment';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { REMINDERS_DISABLED, DEFAULT_REMINDER_TIMEBEFORE } from '@/core/features/reminders/constants';
import { CoreReminders, CoreRemindersService } from '@/core/features/reminders/services/reminders';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonCalendarEventIcons, AddonCalendarDuration, AddonCalendarEventType } from '../constants';
import type { AddonCalendarChangedEvent, AddonCalendarEvent, AddonCalendarEventToDisplay } from '../types';
import { AddonCalendar } from './calendar';
import type { AddonCalendarOfflineEvent } from './database';
import { getFilteredEvents, shouldDisplayEvent } from './helper/filter';
import { getOfflineMonthWeeks } from './helper/month-grid';
import { refreshAfterChangeEvents } from './helper/refresh';

/** A reminder as the page of its event shows it. Without a time when the site reminds of nothing by default. */
export interface AddonCalendarEventReminder {
  id: number;
  label?: string;
  /** In seconds. */
  timestamp?: number;
  sublabel?: string;
}

/**
 * One entry in the choice of event types, as getEventTypeOptions builds it.
 */
export interface AddonCalendarEventTypeOption {
  /** Key of the name. */
  name: string;
  value: AddonCalendarEventType;
}

/** What a day of the month shows of its events. */
export interface AddonCalendarDayData {
  /**
   * These three members are filled in by calculateDayData, which overwrites what was there.
   */
  hasevents?: boolean;
  haslastdayofevent?: boolean;
  calendareventtypes?: string[];
}

/** Events by month and by day of the month. */
export type AddonCalendarEventsByMonth = Record<
  string,
  Record<number, AddonCalendarEventToDisplay[] | undefined> | undefined
>;

/** What the pages of the calendar have in common. */
@Injectable({ providedIn: 'root' })
export class AddonCalendarHelperProvider {
  readonly getOfflineMonthWeeks = getOfflineMonthWeeks;
  readonly getFilteredEvents = getFilteredEvents;
  readonly shouldDisplayEvent = shouldDisplayEvent;
  readonly refreshAfterChangeEvents = refreshAfterChangeEvents;

  refreshAfterChangeEvent(
    event: Omit<AddonCalendarChangedEvent, 'repeated'>,
    repeated: number,
    siteId?: string,
  ): Promise<void> {
    // Picks the members by name, so that anything else on the event is not passed on.
    const { id, repeatid, timestart, timeduration, deleted } = event;
    return refreshAfterChangeEvents([{ id, repeatid, timestart, timeduration, repeated, deleted }], siteId);
  }

  // Events.

  getEventIcon(type: string): string {
    // An unknown type gives an empty string rather than undefined.
    return AddonCalendarEventIcons[type as AddonCalendarEventType] ?? '';
  }

  async formatEventData(event: AddonCalendarEvent): Promise<AddonCalendarEventToDisplay> {
    const { modulename, eventtype } = event;
    // A course of null means that there is none, and then courseid is not consulted. For example,
    // course { id: 90 } gives 90, null gives undefined, and only a missing course falls back to
    // event.courseid. The category works the same way.
    const courseid = event.course !== undefined ? event.course?.id : event.courseid;
    const categoryid = event.category !== undefined ? event.category?.id : event.categoryid;
    const moduleIcon = modulename
      ? await CoreCourseModuleDelegate.getModuleIconSrc(modulename, event.icon?.iconurl)
      : undefined;
    // The event is spread first, so the members below override its own. Without a modulename, the
    // conditional spread adds nothing and the icon comes from the event type.
    return {
      ...event,
      courseid,
      categoryid,
      format: 1,
      visible: 1,
      offline: false,
      eventcount: event.eventcount || 0,
      repeatid: event.repeatid || 0,
      formattedType: AddonCalendar.getEventType(event),
      eventIcon: moduleIcon ?? this.getEventIcon(eventtype),
      ...(modulename && { moduleIcon, iconTitle: CoreCourse.translateModuleName(modulename) }),
      ...this.getContext(event, courseid, categoryid),
    };
  }

  formatOfflineEventData(event: AddonCalendarOfflineEvent): AddonCalendarEventToDisplay {
    const { id, timestart, eventtype, duration, timedurationuntil, timedurationminutes, categoryid } = event;
    // The course of a group event is kept in groupcourseid, so that is used when courseid is
    // empty.
    const courseid = event.courseid || event.groupcourseid;
    // The form stores an end or a number of minutes, while the display needs seconds. A start of
    // 1000 with an end of 4600 gives 3600, and 90 minutes give 5400. Any other duration stays 0.
    let timeduration = 0;
    if (duration === AddonCalendarDuration.UNTIL) timeduration = (timedurationuntil || 0) - timestart;
    else if (duration === AddonCalendarDuration.MINUTES) timeduration = (timedurationminutes || 0) * 60;
    // Negative ids belong to events made on the device. Only for those does this row alone grant
    // canedit and candelete; a waiting change of an event from the site has a positive id and gets
    // false.
    return {
      id,
      timestart,
      eventtype,
      timeduration,
      courseid,
      categoryid,
      name: event.name,
      description: event.description ?? '',
      groupid: event.groupid,
      userid: event.userid,
      location: event.location ?? '',
      duration: duration ?? 0,
      timemodified: event.timecreated || 0,
      format: 1,
      visible: 1,
      offline: true,
      eventcount: event.repeats || 0,
      repeatid: event.repeatid || 0,
      formattedType: eventtype,
      eventIcon: this.getEventIcon(eventtype),
      canedit: id < 0,
      candelete: id < 0,
      ...this.getContext(event, courseid, categoryid),
    };
  }

  formatEventContext(event: AddonCalendarEventToDisplay, courseId?: number, categoryId?: number): void {
    // Changes the given event in place, going by the ids passed in and not by those on the event.
    Object.assign(event, this.getContext(event, courseId, categoryId));
  }

  /** Sorts the events in place by their beginning, and those that begin together by their length. */
  sortEvents<T extends Pick<AddonCalendarEvent, 'timestart' | 'timeduration'>>(events: T[]): T[] {
    // The second difference counts only when the first is 0. Starts of 100, 50 and 100 with
    // lengths of 20, 5 and 10 come out as 50, then 100 with 10, then 100 with 20.
    return events.sort((a, b) => a.timestart - b.timestart || a.timeduration - b.timeduration);
  }

  /** Long events stand under each of their days. */
  classifyIntoMonths(events: AddonCalendarOfflineEvent[]): AddonCalendarEventsByMonth {
    const months: AddonCalendarEventsByMonth = {};
    for (const event of events.map((record) => this.formatOfflineEventData(record))) {
      // Taking the end of the last day makes even an event without a length cover one day. One
      // that starts at 22:00 and lasts four hours stands under two days.
      const end = moment((event.timestart + event.timeduration) * 1000).endOf('day');
      // The method add changes day itself, so the month has to be worked out anew in each round
      // for events that cross into the next one.
      for (const day = moment(event.timestart * 1000).startOf('day'); day.isBefore(end); day.add(1, 'day')) {
        const month = (months[this.getMonthId(day)] ??= {});
        // The same object is filed under each day, so a change made to it through one day shows in
        // the others.
        (month[day.date()] ??= []).push(event);
      }
    }
    return months;
  }

  /** Works out what a day shows of its events. */
  calculateDayData(day: AddonCalendarDayData, events: AddonCalendarEventToDisplay[]): void {
    day.hasevents = events.length > 0;
    day.haslastdayofevent = events.some(({ islastday }) => islastday);
    // The set drops repeated types and keeps the order in which they first occur.
    day.calendareventtypes = [...new Set(events.map(({ formattedType, eventtype }) => formattedType || eventtype))];
  }

  getMonthId(date: moment.Moment): string {
    // moment counts months from 0, hence the 1. March 2030 gives 2030#3, without a leading zero.
    return `${date.year()}#${date.month() + 1}`;
  }

  getDayId(date: moment.Moment): string {
    return `${this.getMonthId(date)}#${date.date()}`;
  }

  // Reminders.

  async getEventReminders(
    eventId: number,
    eventTimestart: number,
    siteId?: string,
  ): Promise<AddonCalendarEventReminder[]> {
    const reminders = await AddonCalendar.getEventReminders(eventId, siteId);
    // Spares the lookup of the default time when there is nothing to show.
    if (!reminders.length) return [];
    const defaultTime = await CoreReminders.getDefaultNotificationTime(siteId);
    return reminders.map(({ id, timebefore }) => {
      const isDefault = timebefore === DEFAULT_REMINDER_TIMEBEFORE;
      // A reminder that follows the default stores a marker instead of a time. With a default of
      // 3600, an event at 10000 is reminded of at 6400.
      const time = isDefault ? defaultTime : timebefore;
      // Checked after the default is filled in, so it covers a disabled default too. The reminder
      // stays in the list with just its id.
      if (time === REMINDERS_DISABLED) return { id };
      const { value, unit } = CoreRemindersService.convertSecondsToValueAndUnit(time);
      const timestamp = eventTimestart - time;
      return {
        id,
        timestamp,
        label: CoreReminders.getUnitValueLabel(value, unit, isDefault),
        sublabel: CoreTimeUtils.userDate(timestamp * 1000, 'core.strftimedatetime'),
      };
    });
  }

  // Making events.

  getEventTypeOptions(allowed: Record<string, true | undefined>): AddonCalendarEventTypeOption[] {
    const { USER, GROUP, COURSE, CATEGORY, SITE } = AddonCalendarEventType;
    // The order of this array is the order of the options, whatever the order in allowed. A type
    // that is missing there is left out.
    return [USER, GROUP, COURSE, CATEGORY, SITE]
      .filter((value) => allowed[value])
      .map((value) => ({ name: `core.${value}`, value }));
  }

  /** Whether the user can make events on the site, for a course or at all. */
  async canEditEvents(courseId?: number, siteId?: string): Promise<boolean> {
    try {
      // The allowed types are asked for only if the site permits editing at all. Both calls are
      // awaited inside the try, so that a rejection ends in the catch.
      return (
        (await AddonCalendar.canEditEvents(siteId)) &&
        Object.keys(await AddonCalendar.getAllowedEventTypes(courseId, siteId)).length > 0
      );
    } catch {
      // if nobody can tell, the page has no button for new events
      return false;
    }
  }

  /** Whether somebody has changed the form of an event. */
  hasEventDataChanged(data: Record<string, unknown>, original?: Record<string, unknown>): boolean {
    // With nothing to compare against, the form counts as unchanged.
    if (!original) return false;
    // Compares as text, since a form may hold '90' where the original has 90. Missing, null and
    // empty values count as equal, but 0 and an empty string differ.
    const differs = (name: string): boolean => String(data[name] ?? '') !== String(original[name] ?? '');
    const { eventtype, duration, repeat } = data;
    // Fields that depend on a choice count only while that choice is active. New minutes, for
    // instance, are no change as long as the duration is set to an end time.
    return (
      ['name', 'timestart', 'eventtype', 'description', 'location', 'duration', 'repeat'].some(differs) ||
      (eventtype === AddonCalendarEventType.CATEGORY && differs('categoryid')) ||
      (eventtype === AddonCalendarEventType.COURSE && differs('courseid')) ||
      (eventtype === AddonCalendarEventType.GROUP && differs('groupcourseid') && differs('groupid')) ||
      (Number(duration) === AddonCalendarDuration.UNTIL && differs('timedurationuntil')) ||
      (Number(duration) === AddonCalendarDuration.MINUTES && differs('timedurationminutes')) ||
      (!!repeat && differs('repeats'))
    );
  }

  private getContext(
    { userid }: { userid?: number | null },
    courseId?: number | null,
    categoryId?: number | null,
  ): Pick<AddonCalendarEventToDisplay, 'contextLevel' | 'contextInstanceId'> {
    // The category goes before the course, and the course before the user. Ids of 0 are passed
    // over: category 0 with course 90 gives the context of course 90, and with course 0 as well it
    // is that of the user.
    if (categoryId && categoryId > 0) return { contextLevel: 'coursecat', contextInstanceId: categoryId };
    if (courseId && courseId > 0) return { contextLevel: 'course', contextInstanceId: courseId };
    return { contextLevel: 'user', contextInstanceId: userid ?? 0 };
  }
}

export const AddonCalendarHelper = makeSingletonProxy(AddonCalendarHelperProvider);
