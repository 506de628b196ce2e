/*
 * Answers the calendar requests for reading, creating, changing and deleting events. Reading
 * merges two sources into one sorted list: the stored events that the user may see, and the events
 * of activities, which can't be edited here. The day, month, upcoming and list requests all filter
 * that list. Writing concerns stored events only: it finds them by id, checks the right to change
 * them, and then changes the shared array of the site in place. Event times and durations are in
 * seconds.
 */
import type { AddonCalendarEvent } from '@/addons/calendar/types';
import { isEnrolled, teaches } from '../course-access';
import type { SiteCourse } from '../data/courses';
import { events, type SiteEvent } from '../data/events';
import { groups } from '../data/groups';
import { escape, toHtml } from '../escape';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, listOf, optional, recordOf, text } from '../parameters';
import { missingRecord, SiteRefusal } from '../refusal';
import { coursesOf } from './courses';
import { eventsOf } from './timeline';

const WEEK = 7 * 86400;
const DAY = 86400;
const MONDAY = 1;
/**
 * Optional filters that several requests share. This is a set of parameter definitions, so the
 * context of a request is named call in this file.
 */
const context = { courseid: optional(int), categoryid: optional(int) };

/**
 * Gives undefined for events without a course, such as personal ones. Callers rely on that to tell
 * them apart.
 */
const courseOf = (event: SiteEvent, { site }: CallContext): SiteCourse | undefined =>
  site.courses.find(({ id }) => id === event.courseid);

function maySee(event: SiteEvent, call: CallContext): boolean {
  const { user, site } = call;
  const course = courseOf(event, call);
  // The owner alone decides for personal events, so not even administrators see those of others.
  if (event.eventtype === 'user') return event.userid === user.id;
  // Those who don't teach the course must be members of the group, whose members are listed by
  // username and not by id. An event with a groupid is expected to have a course, since teaches
  // gets it without a check.
  if (event.groupid && !teaches(user, course!))
    return !!site
      .state(groups)
      .find(({ id }) => id === event.groupid)
      ?.members.includes(user.username);
  // Events without a course are visible to everyone. Those of a course need an enrolment or an
  // administrator.
  return !course || isEnrolled(user, course) || !!user.isAdmin;
}

/**
 * Stricter than maySee: users change only their own personal events, teachers those of their
 * courses. Other events without a course are left to administrators.
 */
function mayChange(event: SiteEvent, call: CallContext): boolean {
  const course = courseOf(event, call);
  return event.eventtype === 'user'
    ? event.userid === call.user.id
    : !!call.user.isAdmin || (!!course && teaches(call.user, course));
}

function describe(event: SiteEvent, call: CallContext): AddonCalendarEvent {
  const { site } = call;
  // A repeatid of 0 means that the event is not part of a series, and eventcount is then null.
  // Otherwise the events sharing the repeatid are counted, including this one.
  const { id, repeatid = 0 } = event;
  const course = courseOf(event, call);
  const canChange = mayChange(event, call);
  const base = `${site.url}/calendar`;
  const category = event.categoryid ? { id: event.categoryid, nestedname: 'Arts and crafts' } : undefined;
  // Category and course are spread conditionally, so their keys are missing altogether when there
  // is none. The course filter in visibleEvents depends on a missing course.
  return {
    id,
    name: toHtml(event.name),
    description: event.description,
    descriptionformat: 1,
    location: escape(event.location),
    eventtype: event.eventtype,
    timestart: event.timestart,
    timeduration: event.timeduration,
    timesort: event.timestart,
    timemodified: event.timemodified,
    categoryid: event.categoryid ?? null,
    groupid: event.groupid ?? null,
    userid: event.userid,
    instance: null,
    modulename: null,
    repeatid,
    eventcount: repeatid ? site.state(events).filter((other) => other.repeatid === repeatid).length : null,
    visible: 1,
    icon: { iconurl: `${site.url}/theme/image.php/boost/core/1/i/${event.eventtype}event` },
    ...(category && { category }),
    ...(course && {
      course: {
        id: course.id,
        fullname: toHtml(course.fullname),
        viewurl: `${site.url}/course/view.php?id=${course.id}`,
      },
    }),
    canedit: canChange,
    candelete: canChange,
    url: `${base}/view.php?view=day&time=${event.timestart}`,
    viewurl: `${base}/view.php?view=day&time=${event.timestart}`,
    deleteurl: `${base}/delete.php?id=${id}`,
    editurl: `${base}/event.php?action=edit&id=${id}`,
    isactionevent: false,
    purpose: 'none',
  };
}

/** All events that a user can see, including those of activities, sorted by time. */
function visibleEvents(
  call: CallContext,
  { courseid, categoryid }: { courseid?: number; categoryid?: number } = {},
): AddonCalendarEvent[] {
  // Rights are checked on the stored form, because the described one no longer has everything that
  // maySee needs, such as a plain courseid.
  const own = call.site
    .state(events)
    .filter((event) => maySee(event, call))
    .map((event) => describe(event, call));
  // Brings activity events into the same form as stored ones. They are a single moment with a
  // duration of 0, and neither editable nor deletable. Each of them must have a course.
  const ofActivities = eventsOf(call).map((event): AddonCalendarEvent => ({
    id: event.id,
    name: event.name,
    description: '',
    descriptionformat: 1,
    eventtype: event.eventtype,
    timestart: event.timesort,
    timeduration: 0,
    timesort: event.timesort,
    timemodified: event.timesort - WEEK,
    instance: event.instance,
    modulename: event.modulename,
    visible: 1,
    userid: 4,
    icon: event.icon,
    url: event.url,
    viewurl: event.url,
    canedit: false,
    candelete: false,
    isactionevent: true,
    purpose: event.purpose,
    location: '',
    course: {
      id: event.course!.id,
      fullname: event.course!.fullnamedisplay,
      viewurl: `${call.site.url}/course/view.php?id=${event.course!.id}`,
    },
  }));
  // A missing or zero filter lets everything through. Events without a course also pass the course
  // filter, so personal and site events still appear in the calendar of a single course; the same
  // goes for categories.
  return [...own, ...ofActivities]
    .filter(
      (event) =>
        (!courseid || !event.course || event.course.id === courseid) &&
        (!categoryid || !event.categoryid || event.categoryid === categoryid),
    )
    .sort((a, b) => a.timestart - b.timestart);
}

/** The events of a day, in the form that the cells of the calendar need. */
function eventsOfDay(all: AddonCalendarEvent[], date: Date): AddonCalendarEvent[] {
  // The date must be the midnight at which the day begins, since the day is taken as the next
  // 86400 seconds.
  const start = date.getTime() / 1000;
  const end = start + DAY;
  // Takes events that start on this day, and earlier ones that last into it. An event from 22:00
  // with 7200 seconds ends exactly at midnight: it is not on the next day, and its first day is
  // also its last. The first test for the start keeps events of no duration at midnight.
  return all
    .filter(
      ({ timestart, timeduration }) => timestart < end && (timestart >= start || timestart + timeduration > start),
    )
    .map((event) => ({
      ...event,
      islastday: event.timestart + event.timeduration <= end,
      popupname: event.name,
      draggable: !!event.canedit,
    }));
}

const coursesToTeach = (call: CallContext): SiteCourse[] =>
  coursesOf(call).filter((course) => teaches(call.user, course));

function find(id: number, call: CallContext): SiteEvent {
  const event = call.site.state(events).find((candidate) => candidate.id === id);
  // Hidden events give the same error as missing ones, so the answer doesn't reveal that they
  // exist.
  if (!event || !maySee(event, call)) throw missingRecord('event');
  return event;
}

/** Creates or changes an event from the fields of the site's form. */
function save(fields: URLSearchParams, call: CallContext): { event: AddonCalendarEvent } | { validationerror: true } {
  // A missing field counts as 0, which the code below treats as not set.
  const number = (name: string): number => Number(fields.get(name) ?? 0);
  const all = call.site.state(events);
  const id = number('id');
  const name = fields.get('name') ?? '';
  const timestart = number('timestart');
  const eventtype = fields.get('eventtype') as SiteEvent['eventtype'];
  const until = number('timedurationuntil');
  // The duration field is an index into this list: 0 for none, 1 for an end time, 2 for minutes.
  // With 2 and 90 minutes, the result is 5400 seconds.
  const timeduration = [0, until - timestart, number('timedurationminutes') * 60][number('duration')];
  // An empty name or an end before the start is reported as a result, not thrown, and nothing has
  // been stored yet.
  if (!name || timeduration < 0) return { validationerror: true };

  // Without an id the event is new. With one, find throws if the user can't see the event.
  const before = id ? find(id, call) : undefined;
  // Course and group events send their course in different fields. Zero becomes undefined, which
  // means no course.
  const courseid = number('courseid') || number('groupcourseid') || undefined;
  // The repeatid is taken over from the stored event, because Object.assign below would otherwise
  // overwrite it with undefined and take the event out of its series.
  const event: SiteEvent = {
    id: id || call.site.newId(),
    name,
    eventtype,
    timestart,
    timeduration,
    description: fields.get('description[text]') ?? '',
    location: fields.get('location') ?? '',
    courseid,
    groupid: number('groupid') || undefined,
    categoryid: number('categoryid') || undefined,
    userid: call.user.id,
    timemodified: Math.floor(call.site.now() / 1000),
    repeatid: before?.repeatid,
  };
  // For a change the stored event decides. The new fields carry the caller's own userid, so with
  // the type "user" they would pass this check for any event.
  if (!mayChange(before ?? event, call))
    throw new SiteRefusal(
      'nopermissiontoupdatecalendar',
      'Sorry, but you do not have permission to update the calendar event.',
    );

  if (before) {
    // The whole series changes only if that was asked for and the event belongs to one. Otherwise
    // the list holds just this event.
    const series =
      number('repeateditall') && before.repeatid
        ? all.filter(({ repeatid }) => repeatid === before.repeatid)
        : [before];
    // Every event of the series moves by the same difference. Moving one from 1000 to 4600 shifts
    // each of them by 3600 seconds, so their weekly distance remains. The id and timestart after
    // the spread keep the events from becoming copies of the edited one.
    const moved = timestart - before.timestart;
    series.forEach((other) => Object.assign(other, { ...event, id: other.id, timestart: other.timestart + moved }));
  } else {
    // The number of repeats includes the first event: 3 repeats give events after 0, 1 and 2
    // weeks.
    const repeats = number('repeat') ? number('repeats') : 1;
    // A series is known by the id of its first event. It must be set before the loop, so that all
    // copies take it over.
    if (repeats > 1) event.repeatid = event.id;
    // The first event keeps the id created above, under which it is looked up again after the
    // loop. Later ones get new ids.
    for (let week = 0; week < repeats; week++)
      all.push({ ...event, id: week ? call.site.newId() : event.id, timestart: timestart + week * WEEK });
  }
  // Describes the stored event, after the whole series is in the array, so that eventcount is
  // complete.
  return { event: describe(find(event.id, call), call) };
}

export const calendar: SiteFunctions = {
  core_calendar_get_calendar_event_by_id: siteFunction({ eventid: int }, ({ eventid }, call) => {
    // Activity events aren't in the stored list, so the merged one is searched. Stored events that
    // the user can see are in it too, so the fallback through find ends in the error for a missing
    // record.
    const event = visibleEvents(call).find(({ id }) => id === eventid);
    return { event: event ?? describe(find(eventid, call), call), warnings: [] };
  }),

  core_calendar_get_calendar_events: siteFunction(
    {
      options: optional(
        recordOf({
          userevents: optional(flag),
          siteevents: optional(flag),
          timestart: optional(int),
          timeend: optional(int),
        }),
      ),
      events: optional(
        recordOf({
          eventids: optional(listOf(int)),
          courseids: optional(listOf(int)),
          groupids: optional(listOf(int)),
        }),
      ),
    },
    ({ options = {}, events: wanted = {} }, call) => ({
      events: visibleEvents(call)
        .filter(({ id, timestart }) =>
          wanted.eventids
            ? wanted.eventids.includes(id)
            : timestart >= (options.timestart ?? 0) && timestart <= (options.timeend ?? Infinity),
        )
        .map(
          ({
            id,
            name,
            description,
            eventtype,
            timestart,
            timeduration,
            timemodified,
            groupid,
            userid,
            instance,
            modulename,
            repeatid,
            course,
          }) => ({
            id,
            name,
            description,
            eventtype,
            timestart,
            timeduration,
            timemodified,
            groupid,
            userid,
            instance,
            modulename,
            repeatid,
            visible: 1,
            courseid: course?.id ?? 0,
            uuid: '',
            sequence: 1,
            subscriptionid: null,
          }),
        ),
      warnings: [],
    }),
  ),

  core_calendar_get_calendar_day_view: siteFunction(
    { year: int, month: int, day: int, ...context },
    ({ year, month, day, ...wanted }, call) => ({
      events: eventsOfDay(visibleEvents(call, wanted), new Date(year, month - 1, day)),
    }),
  ),

  core_calendar_get_calendar_monthly_view: siteFunction(
    { year: int, month: int, mini: optional(flag), ...context },
    ({ year, month, courseid, categoryid }, call) => {
      // Collected once for the month, then divided among its days.
      const all = visibleEvents(call, { courseid, categoryid });
      // Day 0 of the following month is the last day of this one, as Date counts months from 0.
      // For February 2024, new Date(2024, 2, 0) is the 29th.
      const length = new Date(year, month, 0).getDate();
      const today = new Date(call.site.now()).toDateString();
      const weeks: { prepadding: number[]; postpadding: number[]; days: object[] }[] = [];
      const listOfLength = (count: number) => Array.from({ length: count }, (__, index) => index);
      for (let mday = 1; mday <= length; mday++) {
        const date = new Date(year, month - 1, mday);
        const weekday = date.getDay();
        // A week begins on each Monday and on the first of the month, so there is always a week to
        // add the day to. The padding is the number of empty cells before the first day: 2 for a
        // Wednesday, (3 - 1 + 7) % 7, and 6 for a Sunday.
        if (mday === 1 || weekday === MONDAY)
          weeks.push({ prepadding: listOfLength((weekday - MONDAY + 7) % 7), postpadding: [], days: [] });
        weeks.at(-1)!.days.push({
          mday,
          year,
          wday: weekday,
          istoday: date.toDateString() === today,
          isweekend: !weekday || weekday === 6,
          timestamp: date.getTime() / 1000,
          events: eventsOfDay(all, date),
        });
        // Fills the last week up to Sunday: a month ending on a Wednesday needs (1 - 3 + 6) % 7 =
        // 4 cells, one ending on a Sunday none.
        if (mday === length) weeks.at(-1)!.postpadding = listOfLength((MONDAY - weekday + 6) % 7);
      }
      // The day numbers run from 1 to 6 and end with 0, as weeks begin on Monday and Date counts
      // Sunday as 0.
      return { weeks, daynames: listOfLength(7).map((index) => ({ dayno: (index + MONDAY) % 7 })) };
    },
  ),

  core_calendar_get_calendar_upcoming_view: siteFunction(context, (wanted, call) => {
    const now = call.site.now() / 1000;
    // Events that have begun but not ended still count. The list is already sorted by time, so the
    // cut keeps the 20 earliest.
    return {
      events: visibleEvents(call, wanted)
        .filter(({ timestart, timeduration }) => timestart + timeduration >= now && timestart < now + 3 * WEEK)
        .slice(0, 20),
    };
  }),

  core_calendar_get_calendar_access_information: siteFunction({ courseid: optional(int) }, (_, call) => ({
    canmanageentries: coursesToTeach(call).length > 0,
    canmanageownentries: true,
    canmanagegroupentries: coursesToTeach(call).length > 0,
    warnings: [],
  })),

  core_calendar_get_allowed_event_types: siteFunction({ courseid: optional(int) }, (_, call) => ({
    allowedeventtypes: [
      'user',
      ...(coursesToTeach(call).length ? ['course', 'group'] : []),
      ...(call.user.isAdmin ? ['category', 'site'] : []),
    ],
    warnings: [],
  })),

  core_calendar_delete_calendar_events: siteFunction(
    { events: listOf(recordOf({ eventid: int, repeat: flag })) },
    ({ events: toDelete }, call) => {
      for (const { eventid, repeat } of toDelete) {
        const event = find(eventid, call);
        const all = call.site.state(events);
        if (!mayChange(event, call))
          throw new SiteRefusal(
            'nopermissiontoupdatecalendar',
            'Sorry, but you do not have permission to update the calendar event.',
          );
        // With repeat, the whole series goes. The test for a repeatid is needed because single
        // events all have undefined there, and would otherwise be deleted together.
        const gone = new Set(
          all.filter(({ id, repeatid }) => id === eventid || (repeat && !!repeatid && repeatid === event.repeatid)),
        );
        // Replaces the contents and not the array, since other functions read the same array from
        // the state of the site. The remaining events are gathered before splice empties it.
        all.splice(0, all.length, ...all.filter((other) => !gone.has(other)));
      }
      return null;
    },
  ),

  core_calendar_submit_create_update_form: siteFunction({ formdata: text }, ({ formdata }, call) =>
    save(new URLSearchParams(formdata), call),
  ),
};
