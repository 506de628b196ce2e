/*
 * Turns events into the values of an edit form, and a filled-in form into the data to be saved. A
 * form starts out new, from an event of the site or from one kept on the device. findMistake
 * checks it, and toFormData then keeps just the fields that fit the chosen type and duration.
 * Events hold their times in seconds: iso makes texts of them, and toSeconds turns the texts back.
 */
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { FILE_PATH, TOKEN_FILE_PATH } from '@/protocol';
import { AddonCalendarDuration as Duration, AddonCalendarEventType as Type } from '../constants';
import type { AddonCalendarOfflineEvent } from '../services/database';
import type { AddonCalendarEvent, AddonCalendarFormData } from '../types';

/** What the user fills in. Times are ISO 8601 texts in UTC, as the fields take them. */
export interface AddonCalendarEventForm {
  name: string;
  timestart: string;
  eventtype: string;
  categoryid?: number;
  courseid?: number;
  /**
   * Counts for group events, as courseid does for course events. toFormData sends one or the
   * other, by eventtype.
   */
  groupcourseid?: number;
  groupid?: number;
  /** HTML. */
  description: string;
  location: string;
  /**
   * Decides which of the next two fields counts: UNTIL reads timedurationuntil, MINUTES reads
   * timedurationminutes, NONE neither.
   */
  duration: Duration;
  timedurationuntil: string;
  timedurationminutes: string | number;
  repeat: boolean;
  repeats: string | number;
  /** 1 when the whole series changes, else 0. */
  repeateditall: number;
}

/**
 * Zero counts as no time, like null and undefined, so it doesn't show up as a date in 1970.
 */
const iso = (seconds?: number | null): string => CoreTimeUtils.toDatetimeFormat(seconds ? seconds * 1000 : undefined);

/** @param timestamp When it begins, in milliseconds. */
export function newEventForm(timestamp?: number, courseId?: number): AddonCalendarEventForm {
  const timestart = CoreTimeUtils.toDatetimeFormat(timestamp);
  return {
    name: '',
    timestart,
    eventtype: '',
    courseid: courseId,
    description: '',
    location: '',
    duration: Duration.NONE,
    timedurationuntil: timestart,
    timedurationminutes: '',
    repeat: false,
    repeats: '1',
    repeateditall: 1,
  };
}

export function formOfEvent(event: AddonCalendarEvent): AddonCalendarEventForm {
  const { name, location, timestart, timeduration, repeatid, eventcount } = event;
  const courseid = event.course?.id;
  // The spread comes first, so that the decoded name and location replace the raw ones. The end is
  // worked out from the length: a timestart of 1000 and a timeduration of 600 give 1600, and the
  // form opens with UNTIL.
  return {
    ...commonFieldsOf(event),
    // the site answers these as HTML, and takes them as they are typed
    name: CoreTextUtils.decodeHTML(name),
    location: CoreTextUtils.decodeHTML(location),
    // other people's browsers can't open the addresses that the site gives to apps
    description: event.description?.replaceAll(TOKEN_FILE_PATH, FILE_PATH) ?? '',
    courseid,
    groupcourseid: courseid,
    duration: timeduration > 0 ? Duration.UNTIL : Duration.NONE,
    timedurationuntil: iso(timeduration > 0 ? timestart + timeduration : undefined),
    timedurationminutes: '',
    repeat: !!repeatid,
    repeats: eventcount || '1',
    repeateditall: 1,
  };
}

export function formOfOfflineEvent(event: AddonCalendarOfflineEvent): AddonCalendarEventForm {
  const courseid = (event.eventtype === Type.GROUP ? event.groupcourseid : event.courseid) || undefined;
  return {
    ...commonFieldsOf(event),
    courseid,
    groupcourseid: courseid,
    duration: event.duration ?? Duration.NONE,
    timedurationuntil: iso(event.timedurationuntil),
    timedurationminutes: event.timedurationminutes ?? '',
    repeat: !!event.repeat,
    repeats: event.repeats || '1',
    repeateditall: event.repeateditall ?? 1,
  };
}

function commonFieldsOf(event: AddonCalendarEvent | AddonCalendarOfflineEvent) {
  const { name, timestart, eventtype, categoryid, groupid, description, location } = event;
  return {
    name,
    timestart: iso(timestart),
    eventtype,
    categoryid: categoryid || undefined,
    groupid: groupid || undefined,
    description: description ?? '',
    location: location ?? '',
  };
}

/** Key of what is wrong with a form. */
export function findMistake(form: AddonCalendarEventForm): string | undefined {
  const { eventtype, duration, timestart, timedurationuntil, timedurationminutes } = form;
  // For a group event the course is checked before the group, so with both empty the user hears
  // about the course first.
  if ((eventtype === Type.COURSE && !form.courseid) || (eventtype === Type.GROUP && !form.groupcourseid))
    return 'core.selectacourse';
  if (eventtype === Type.GROUP && !form.groupid) return 'core.selectagroup';
  if (eventtype === Type.CATEGORY && !form.categoryid) return 'core.selectacategory';
  // Equal times pass: an event may end at the moment it begins.
  if (duration === Duration.UNTIL && toSeconds(timestart) > toSeconds(timedurationuntil))
    return 'addon.calendar.invalidtimedurationuntil';
  // An empty field parses to NaN, and NaN >= 1 is false, so the negated test catches it where "<
  // 1" would not. "0.5" parses to 0 and is refused too.
  if (duration === Duration.MINUTES && !(parseInt(String(timedurationminutes), 10) >= 1))
    return 'addon.calendar.invalidtimedurationminutes';
  return undefined;
}

/** @param repeatId The series that the event belongs to. */
export function toFormData(form: AddonCalendarEventForm, repeatId?: number): AddonCalendarFormData {
  const { name, eventtype, location, duration, repeat } = form;
  // Spreading false or undefined adds nothing, so a field whose condition fails is absent from the
  // result. The number of repeats ends up whole and at least 1: "3.7" gives 3, while "" and "-2"
  // give 1.
  return {
    name,
    eventtype,
    timestart: toSeconds(form.timestart),
    description: { text: form.description, format: 1, itemid: 0 },
    location,
    duration,
    repeat,
    ...(eventtype === Type.COURSE && { courseid: form.courseid }),
    ...(eventtype === Type.GROUP && { groupcourseid: form.groupcourseid, groupid: form.groupid }),
    ...(eventtype === Type.CATEGORY && { categoryid: form.categoryid }),
    ...(duration === Duration.UNTIL && { timedurationuntil: toSeconds(form.timedurationuntil) }),
    ...(duration === Duration.MINUTES && { timedurationminutes: form.timedurationminutes }),
    ...(repeat && { repeats: Math.max(1, Math.floor(Number(form.repeats)) || 1) }), // the field may be empty
    ...(repeatId && { repeatid: repeatId, repeateditall: form.repeateditall }),
  };
}

/**
 * Rounds down to whole seconds: a text for 1.9 seconds after the epoch gives 1. A text that can't
 * be parsed gives NaN.
 */
const toSeconds = (date: string): number => Math.floor(Date.parse(date) / 1000);
