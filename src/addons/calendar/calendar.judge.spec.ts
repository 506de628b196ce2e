/*
 * Plays random work of a teacher with calendar events and lets the judge compare what the site has
 * with what was saved. Each event is a work with its accepted contents, where undefined stands for
 * an event that isn't there. The acts create, change and delete events through the real pages, and
 * describe turns both forms and events of the site into strings that can be compared. A series is
 * recognised by its place, so no act may change the location after creation.
 */
import { TestBed } from '@angular/core/testing';
import { vi } from 'vitest';
import { events as siteEvents, type SiteEvent } from '../../../demo-site/data/events';
import { REMINDERS_SITE_SCHEMA } from '@/core/features/reminders/services/reminders/schema';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { judge } from '@/testing/judge';
import type { PlayedWork } from '@/testing/play';
import { type AddonCalendarEventForm, toFormData } from './classes/event-form';
import { AddonCalendarDuration } from './constants';
import { AddonCalendarEditEventPage } from './pages/edit-event/edit-event';
import { AddonCalendarEventPage } from './pages/event/event';
import { AddonCalendarOffline } from './services/calendar-offline';
import { ADDON_CALENDAR_OFFLINE_SCHEMA, ADDON_CALENDAR_SCHEMA } from './services/database';
import { AddonCalendarSyncCronHandler } from './services/handlers/sync-cron';

const HOUR = 3600;
const WEEK = 7 * 24 * HOUR;

/** Events that were made together. Nobody changes their place, which tells them from others. */
interface Series {
  place: string;
  /** When the first one may begin at the earliest. */
  start: number;
  /** One for each week. */
  works: PlayedWork[];
}

judge('the site has the events that were saved last, and none that was deleted', {
  username: 'teacher',
  schemas: [ADDON_CALENDAR_SCHEMA, ADDON_CALENDAR_OFFLINE_SCHEMA, REMINDERS_SITE_SCHEMA],
  syncs: [AddonCalendarSyncCronHandler],
  seeds: [1, 2, 17],
  async begin(play) {
    // This is the live list of the site, so onSite sees later additions. The ids from the
    // beginning are remembered to leave out the events that the demo site brings along.
    const all = play.demoSite.state(siteEvents);
    const before = new Set(all.map(({ id }) => id));
    const made: Series[] = [];
    const onSite = () => all.filter(({ id }) => !before.has(id));
    let deletesAll = false;

    /** What can be opened: the events of the site, and those that wait on the device. */
    const pickEvent = async () => {
      // Negative ids belong to events that the site has not confirmed yet. Edited events with
      // positive ids are left out here, as they come from the site's list already.
      const waiting = (await AddonCalendarOffline.getAllEditedEvents()).filter(({ id }) => id < 0);
      const known = [...waiting, ...onSite()].flatMap(({ id, location, timestart }) => {
        const series = made.find(({ place }) => place === location)!;
        // Rounding finds the week although events move by some hours. One that begins 4 hours late
        // in the second week is 1.02 weeks after the start, which gives 1. It holds as long as an
        // event stays within half a week of its place.
        const week = Math.round((timestart - series.start) / WEEK);
        // An event that may be gone is not picked, because nobody could tell whether opening it
        // ought to succeed.
        return series.works[week].accepted.includes(undefined) ? [] : { id, series, week };
      });
      return known.length ? play.pickFrom(known) : undefined;
    };
    const open = async (params: { eventId?: number; timestamp?: number }) => {
      const page = play.open(AddonCalendarEditEventPage, {}, params);
      await page.ngOnInit();
      await play.settle();
      // A page that could not load its data is closed again, and the act that wanted it reports
      // false, as nothing was done.
      if (!page.error) return page;
      play.close(page);
      return undefined;
    };
    const fillIn = async (page: AddonCalendarEditEventPage, start: number) => {
      const { form } = page;
      const changes = [
        () => (form.name = play.write()),
        () => page.onDescriptionChange(`<p>${play.write()}</p>`),
        () => (form.timestart = new Date((start + play.pick(5) * HOUR) * 1000).toISOString()),
        () => Object.assign(form, { duration: AddonCalendarDuration.MINUTES, timedurationminutes: play.pick(9) + 1 }),
        () => (form.eventtype = 'user'),
        () =>
          page.courses.length && Object.assign(form, { eventtype: 'course', courseid: play.pickFrom(page.courses).id }),
        async () => {
          // The groups depend on the course, so the page must load them before one can be chosen.
          // With no group the form goes back to a user event, which needs neither.
          Object.assign(form, { eventtype: 'group', groupcourseid: 90 });
          await page.groupCourseSelected();
          if (page.groups.length) form.groupid = play.pickFrom(page.groups).id;
          else form.eventtype = 'user';
        },
      ];
      // Counts down to 0 inclusive, so at least one change is made: a pick of 0 makes one, a pick
      // of 2 makes three. The same change may come twice.
      for (let count = play.pick(3); count >= 0; count--) await play.pickFrom(changes)();
    };
    /** Saves several events at once. */
    const saveAll = (changes: [PlayedWork, string | undefined][], act: () => Promise<unknown>): Promise<unknown> => {
      // Nests the calls, so that act runs once, in the innermost, while all works count as being
      // saved. Three events give save(1, save(2, save(3, act))). The list must not be empty.
      const [[work, content], ...others] = changes;
      return play.save(work, content, () => (others.length ? saveAll(others, act) : act()));
    };
    const submit = async (page: AddonCalendarEditEventPage) => {
      await page.submit();
      // The page goes back after saving, which serves as the sign that the form was taken.
      return play.visited.includes('back');
    };

    return {
      start() {
        // The variable is read when the question is asked, so delete has to set it before it calls
        // the page.
        vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockImplementation(
          async () => deletesAll as never,
        );
      },
      onSite: () => onSite().map(describe),
      acts: {
        async create() {
          // A full hour one week ahead. At 14:25 this gives 14:00 in a week, and fillIn adds whole
          // hours to it.
          const start = Math.floor(Date.now() / 1000 / HOUR) * HOUR + WEEK;
          const page = await open({ timestamp: start * 1000 });
          if (!page) return false;
          const { form } = page;
          Object.assign(form, { name: play.write(), location: play.write(), eventtype: 'user' });
          await fillIn(page, start);
          form.repeat = !play.pick(3);
          form.repeats = 3;
          // One work for each event that the site will make of the form, in the order of the
          // weeks, as pickEvent uses the week as index.
          const works = Array.from({ length: form.repeat ? 3 : 1 }, () => play.add());
          made.push({ place: form.location, start, works });
          await saveAll(
            works.map((work, week) => [work, describeForm(form, week * WEEK)]),
            () => submit(page),
          );
          play.close(page);
          return true;
        },
        async change() {
          const event = await pickEvent();
          const page = event && (await open({ eventId: event.id }));
          if (!page) return false;
          const { id, week, series } = event;
          const { form } = page;
          // Taken before anything is filled in, since it is also the base from which the shift of
          // the other events is measured below.
          const begun = describeForm(form);
          play.expect(series.works[week], begun, 'the form');
          await fillIn(page, series.start + week * WEEK);
          if (page.eventRepeatId) form.repeateditall = play.pick(2);
          // An event that still waits is stored as a whole series under one id, so changing it
          // concerns each of its weeks even without the choice in the form.
          const isForAll = id < 0 || (!!page.eventRepeatId && !!form.repeateditall);
          // each event of a series may have been moved by itself, and what was uncertain before still is
          const changes = series.works.flatMap((work, other) => {
            const isMeant = other === week || (isForAll && work.accepted[0] !== undefined);
            // Moves another event by as much as the opened one. If that went from 10:00 to 12:00,
            // one that was at 11:00 a week later gets 13:00. A version that stands for absence
            // stays undefined.
            const change = (before?: string) => before && describeForm(form, startOf(before) - startOf(begun));
            return isMeant
              ? [{ work, versions: other === week ? [describeForm(form)] : work.accepted.map(change) }]
              : [];
          });
          // Widens what is accepted by the possible new versions without dropping the old ones.
          // The set removes duplicates, so the second call after saving does no harm.
          const addUncertain = () =>
            changes.forEach(({ work, versions }) => (work.accepted = [...new Set([...work.accepted, ...versions])]));
          addUncertain();
          await saveAll(
            changes.map(({ work, versions: [version] }) => [work, version]),
            () => submit(page),
          );
          addUncertain();
          play.close(page);
          return true;
        },
        async delete() {
          const event = await pickEvent();
          if (!event) return false;
          const { id, week, series } = event;
          const page = play.open(AddonCalendarEventPage, {}, { id });
          page.ngOnInit();
          await play.until(() => page.eventLoaded || play.visited.length, 'the event is shown');
          // An event that is gone or already marked as deleted can't be deleted again, so the act
          // counts as not done.
          if (!page.event || page.event.deleted) return false;
          deletesAll = (page.event.eventcount ?? 1) > 1 && !!play.pick(2);
          // A series that waits on the device goes as a whole, whatever the answer to the
          // question. On the site it goes as a whole only if deletesAll is set; otherwise one week
          // is affected.
          const works = deletesAll || id < 0 ? series.works : [series.works[week]];
          await saveAll(
            works.map((work) => [work, undefined]),
            () => page.deleteEvent(),
          );
          play.close(page);
          return true;
        },
      },
    };
  },
});

type Described = Pick<SiteEvent, 'name' | 'description' | 'location' | 'eventtype' | 'timestart' | 'timeduration'> &
  Partial<Pick<SiteEvent, 'courseid' | 'groupid'>>;

/**
 * Missing fields become empty strings through join, so null and undefined compare as equal. The
 * last two fields must stay the start and the duration, because startOf counts from the end.
 */
const describe = (event: Described): string =>
  [
    event.name,
    event.description,
    event.location,
    event.eventtype,
    event.courseid,
    event.groupid,
    event.timestart,
    event.timeduration,
  ].join('|');

/**
 * Counting from the end keeps this right even if a text before it contains the separator.
 */
const startOf = (description: string): number => Number(description.split('|').at(-2));

/** What the site makes of a form, or of the event some seconds later in the series. */
function describeForm(form: AddonCalendarEventForm, later = 0): string {
  const data = toFormData(form);
  const { timestart, duration, timedurationuntil = 0, timedurationminutes } = data;
  return describe({
    ...data,
    eventtype: data.eventtype as SiteEvent['eventtype'],
    description: data.description.text,
    courseid: data.courseid ?? data.groupcourseid,
    timestart: timestart + later,
    timeduration: [0, timedurationuntil - timestart, Number(timedurationminutes) * 60][duration],
  });
}
