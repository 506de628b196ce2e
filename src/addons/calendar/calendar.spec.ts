/*
 * Tries the calendar against a demo site that runs in the test, mostly where the line fails,
 * answers get lost or several things happen at once. A typical test saves events through
 * AddonCalendar, changes the connection or the site, runs AddonCalendarSync and then looks at the
 * site, the device and the reminders. The demo site's state is live, so tests also alter it
 * directly to imitate other people. Setting breaksAfter lets the site do its work but loses the
 * answer, after which the site must be put online again by hand.
 */
import { TestBed } from '@angular/core/testing';
import moment from 'moment';
import { describe, expect, test, vi } from 'vitest';
import { events } from '../../../demo-site/data/events';
import type { DemoSite } from '../../../demo-site/site';
import { GREETING } from '../../../demo-site/text-filter';
import { REMINDERS_SITE_SCHEMA } from '@/core/features/reminders/services/reminders/schema';
import { CoreReminders } from '@/core/features/reminders/services/reminders';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSync } from '@/core/services/sync';
import { CoreDom } from '@/core/singletons/dom';
import { CoreEvents } from '@/core/singletons/events';
import { logIn, playConnection, useLoggedInSite } from '@/testing/demo-site';
import { Play } from '@/testing/play';
import { endWhileSending } from '@/testing/sudden-end';
import { newEventForm, findMistake, toFormData } from './classes/event-form';
import { AddonCalendarDaySlidesItemsManagerSource } from './classes/day-slides-source';
import { AddonCalendarMonthSlidesItemsManagerSource } from './classes/month-slides-source';
import { newCalendarFilter } from './classes/filter';
import { ADDON_CALENDAR_AUTO_SYNCED, ADDON_CALENDAR_COMPONENT } from './constants';
import { AddonCalendarEditEventPage } from './pages/edit-event/edit-event';
import { AddonCalendarEventPage } from './pages/event/event';
import { AddonCalendar } from './services/calendar';
import { AddonCalendarHelper } from './services/calendar-helper';
import { AddonCalendarOffline } from './services/calendar-offline';
import { AddonCalendarSync } from './services/calendar-sync';
import { ADDON_CALENDAR_OFFLINE_SCHEMA, ADDON_CALENDAR_SCHEMA } from './services/database';
import type { AddonCalendarEvent, AddonCalendarEventToDisplay } from './types';

const SUBMIT = 'core_calendar_submit_create_update_form';

/**
 * The reminders have tables of their own, which are needed because saving an event also stores its
 * reminders.
 */
const SCHEMAS = [ADDON_CALENDAR_SCHEMA, ADDON_CALENDAR_OFFLINE_SCHEMA, REMINDERS_SITE_SCHEMA];

const useSite = (user = 'aino') => useLoggedInSite(user, { schemas: SCHEMAS });
/**
 * Makes a new moment on each call, so tests may add hours to the result without affecting one
 * another. Ten in the morning leaves room to move an event by some hours within the day.
 */
const tomorrow = (): moment.Moment => moment().add(1, 'day').startOf('day').add(10, 'hours');
const form = (name: string) => toFormData({ ...newEventForm(tomorrow().valueOf()), name, eventtype: 'user' });
/**
 * The form travels as one encoded string within the parameters. Decoding it gives strings, which
 * is why the id of a new event is compared with '0' and not with 0.
 */
const sent = ({ received }: DemoSite) =>
  received.filter(({ name }) => name === SUBMIT).map(({ params }) => new URLSearchParams(params['formdata'] as string));
const remindersOf = (id: number) => AddonCalendar.getEventReminders(id);

test('the form of an event has it as it was written, with addresses of pictures that everybody can open', async () => {
  const play = await Play.begin(1, 'aino', SCHEMAS);
  play.watch();
  const { event } = await AddonCalendar.submitEvent(undefined, form('Picnic'));
  // This is the site's own object, so the assignment below changes what the site will answer.
  const onSite = play.demoSite.state(events).find(({ id }) => id === event.id)!;
  onSite.description = `${GREETING}<img src="${play.demoSite.url}/webservice/pluginfile.php/1/a.png">`;
  const page = play.open(AddonCalendarEditEventPage, {}, { eventId: event.id });
  await page.ngOnInit();
  // The greeting must come unfiltered, as the form would otherwise save the filtered text. The
  // address loses its webservice part, which other readers of the event could not use.
  expect(page.form.description).toBe(`${GREETING}<img src="${play.demoSite.url}/pluginfile.php/1/a.png">`);
});

test.each(['when it is saved', 'later'])(
  'an event whose form has opened without a line keeps its other languages. The line is back %s',
  async (back) => {
    const play = await Play.begin(1, 'aino', SCHEMAS);
    play.watch();
    const { event } = await AddonCalendar.submitEvent(undefined, {
      ...form(GREETING),
      description: { text: `<p>${GREETING}</p>`, format: 1, itemid: 0 },
    });
    const open = async () => {
      const page = play.open(AddonCalendarEditEventPage, {}, { eventId: event.id });
      await page.ngOnInit();
      return page;
    };
    // Opened once with a line first. The second time, without one, the page has to make do with
    // what the device kept.
    play.close(await open());
    play.line = 'none';
    const page = await open();
    // Without the line the form shows the filtered text. Saving it as it stands would wipe out the
    // other languages, so the test changes only the place and expects the original name and
    // description to survive on the site.
    expect([page.form.name, page.form.description]).toEqual(['Hello', '<p>Hello</p>']);
    page.form.location = 'Lake';
    // Either the form is submitted while there is still no line and goes with the sync, or the
    // line returns first and the form goes straight to the site. Both ways have to end the same.
    if (back === 'later') await page.submit();
    play.line = 'good';
    if (back !== 'later') await page.submit();
    play.close(page);
    expect((await AddonCalendarSync.syncEvents()).warnings).toEqual([]);
    expect(play.demoSite.state(events).find(({ id }) => id === event.id)).toMatchObject({
      name: GREETING,
      description: `<p>${GREETING}</p>`,
      location: 'Lake',
    });
  },
);

test('an event made without the site arrives once, and its reminders go with it', async () => {
  const { demoSite } = await useSite();
  playConnection('none');
  const { event } = await AddonCalendar.submitEvent(undefined, form('Picnic'), { reminders: [{ time: 3600 }, {}] });
  // A negative id marks an event that the site doesn't know yet. The reminders are already
  // attached to it, one with a time of its own and one with the default.
  expect([event.id < 0, (await remindersOf(event.id)).length]).toEqual([true, 2]);
  // Changes the waiting event under its negative id. It must remain one event, so only the latest
  // version may be sent.
  await AddonCalendar.submitEvent(event.id, {
    ...form('Picnic at the lake'),
    timestart: tomorrow().add(1, 'hour').unix(),
  });

  playConnection('wifi');
  // Two syncs are started together on purpose. If they didn't share their work, the event would
  // reach the site twice.
  const [result] = await Promise.all([AddonCalendarSync.syncEvents(), AddonCalendarSync.syncEvents()]);
  // The sync tells which id the site gave to each waiting event. The reminders have to be found
  // under the new one.
  const newId = result.offlineIdMap[event.id];
  expect([
    sent(demoSite).map((fields) => [fields.get('id'), fields.get('name'), fields.get('repeat')]),
    await AddonCalendarOffline.hasOfflineData(),
  ]).toEqual([[['0', 'Picnic at the lake', '0']], false]);
  // Both reminders follow the change made in between, with the later time of 11:00 and the new
  // title.
  expect((await remindersOf(newId)).map(({ time, title }) => [time, title])).toEqual(
    Array(2).fill([tomorrow().add(1, 'hour').unix(), 'Picnic at the lake']),
  );
});

test('a change without the site begins with the latest version, also of another event in the series', async () => {
  const { demoSite } = await useSite();
  const {
    event: { id },
  } = await AddonCalendar.submitEvent(undefined, { ...form('Picnic'), repeat: true, repeats: 2 });
  const read = () => Promise.all([id, id + 1].map(async (one) => (await AddonCalendar.getEventById(one)).name));
  await read();
  // Reading an event stores it on the device without the caller waiting for it, so the test waits
  // until both events of the series are there.
  await vi.waitFor(async () => expect(await AddonCalendar.getLocalEventsByRepeatIdFromLocalDb(id)).toHaveLength(2));
  playConnection('none');
  await AddonCalendar.submitEvent(id, { ...form('Picnic at the lake'), repeatid: id, repeateditall: 1 });
  playConnection('wifi');
  await AddonCalendarSync.syncEvents();
  playConnection('none');
  // The second event was never opened for the change, yet it must show the new name from the
  // device after the sync.
  expect(await read()).toEqual(['Picnic at the lake', 'Picnic at the lake']);

  await AddonCalendar.deleteEvent(id, 'Picnic at the lake', true);
  playConnection('wifi');
  // Emptied so that the names below come from this sync alone.
  demoSite.received.length = 0;
  await AddonCalendarSync.syncEvents();
  const names = demoSite.received.map(({ name }) => name);
  const afterDeletion = names.slice(names.indexOf('core_calendar_delete_calendar_events'));
  // After the deletion the event is gone, so asking for it by id would only produce an error.
  expect(afterDeletion).not.toContain('core_calendar_get_calendar_event_by_id');
});

test.each([1, 2])('a change without the site takes the place of older versions only: %i events', async (repeats) => {
  const { demoSite } = await useSite();
  const { event } = await AddonCalendar.submitEvent(undefined, { ...form('Picnic'), repeat: repeats > 1, repeats });
  const { id, repeatid } = event;
  // For a single event there is no repeatid and the id alone decides. The objects are live, so the
  // test can change them below as somebody else would on the site.
  const onSite = demoSite.state(events).filter((one) => one.id === id || (repeatid && one.repeatid === repeatid));
  for (const one of onSite) await AddonCalendar.getEventById(one.id);
  const change = async (name: string, later: number, elsewhere: Partial<typeof event>) => {
    playConnection('none');
    await AddonCalendar.submitEvent(id, { ...form(name), ...(repeatid && { repeatid, repeateditall: 1 }) });
    // Changes the last event, which in a series is not the one through which the change is made.
    // The comparison of times must therefore cover the whole series. A negative number of seconds
    // makes the site's version older than the change that waits, a positive one makes it newer.
    Object.assign(onSite.at(-1)!, elsewhere, { timemodified: Math.floor(Date.now() / 1000) + later });
    playConnection('wifi');
    const { warnings } = await AddonCalendarSync.syncEvents();
    return [onSite.at(-1)!.name, warnings.length];
  };
  // The site's version is a minute older, so the waiting change replaces it without a warning.
  expect(await change('Picnic at the lake', -60, { name: 'Picnic' })).toEqual(['Picnic at the lake', 0]);
  // The site's version is a minute newer, so it stays and the waiting change is given up with one
  // warning. Its text is kept as refused work, so that nothing that was written is lost.
  expect(await change('Picnic at home', 60, { name: 'No picnic' })).toEqual(['No picnic', 1]);
  expect((await CoreRefusedWork.getAll()).map(({ text }) => text)).toEqual([expect.stringContaining('Picnic at home')]);
  // it has arrived without an answer
  expect(await change('Picnic <indoors', 60, { name: 'Picnic <indoors' })).toEqual(['Picnic <indoors', 0]);

  await AddonCalendar.deleteEvent(id, 'Picnic indoors', repeats > 1, true);
  Object.assign(onSite.at(-1)!, { location: 'Garden', timemodified: Math.floor(Date.now() / 1000) + 120 });
  // A deletion follows the same rule: what somebody changed after it was asked for stays on the
  // site, and the person is warned.
  expect(await AddonCalendarSync.syncEvents()).toMatchObject({ deleted: [], warnings: [expect.any(String)] });
  expect(demoSite.state(events)).toContain(onSite.at(-1));
});

test('changes of one event and of its whole series all arrive, in the order in which they were made', async () => {
  const { demoSite } = await useSite();
  // Kept once, so that the shifts below are measured from the same moment throughout.
  const start = form('').timestart;
  const {
    event: { id },
  } = await AddonCalendar.submitEvent(undefined, { ...form('Picnic'), repeat: true, repeats: 2 });
  const change = (name: string, hours: number, repeateditall: number) =>
    AddonCalendar.submitEvent(id, { ...form(name), timestart: start + hours * 3600, repeatid: id, repeateditall });
  playConnection('none');
  await change('Only this one', 1, 0);
  await change('All', 3, 1);
  playConnection('wifi');
  await change('Only this one again', 4, 0);
  await AddonCalendarSync.syncEvents();
  const week = 7 * 24;
  // The first event went to hour 1 alone, and the change of all then took it from 1 to 3, a shift
  // of 2. The second event therefore stands 2 hours after its place a week later, at 168 + 2 =
  // 170, while the last change puts the first one alone at 4.
  expect(
    demoSite
      .state(events)
      .filter(({ repeatid }) => repeatid === id)
      .map(({ name, timestart }) => [name, (timestart - start) / 3600]),
  ).toEqual([
    ['Only this one again', 4],
    ['All', week + 2],
  ]);
});

test('who deletes one event and then changes its series has both done in this order', async () => {
  const { demoSite } = await useSite();
  const {
    event: { id },
  } = await AddonCalendar.submitEvent(undefined, { ...form('Picnic'), repeat: true, repeats: 2 });
  await AddonCalendar.deleteEvent(id + 1, 'Picnic', false, true);
  // The event is still on the site, as its deletion only waits. Reading it puts it into the local
  // database, where the change of the series will find it.
  await AddonCalendar.getEventById(id + 1);
  await vi.waitFor(() => AddonCalendar.getEventFromLocalDb(id + 1));
  demoSite.received.length = 0;
  await AddonCalendar.submitEvent(id, { ...form('Picnic at the lake'), repeatid: id, repeateditall: 1 });
  expect((await AddonCalendarSync.syncEvents()).warnings).toEqual([]);
  const changes = [SUBMIT, 'core_calendar_delete_calendar_events'];
  // The deletion must be received before the form. In the other order the site would first change
  // an event that is to disappear, and its newer version could then stand against the deletion.
  expect(demoSite.received.map(({ name }) => name).filter((name) => changes.includes(name))).toEqual(changes.reverse());
});

test('a series that has arrived without an answer is not moved again', async () => {
  const { demoSite } = await useSite();
  const { event } = await AddonCalendar.submitEvent(undefined, { ...form('Picnic'), repeat: true, repeats: 2 });
  const { id, timestart } = event;
  await AddonCalendar.getEventById(id + 1);
  await vi.waitFor(() => AddonCalendar.getEventFromLocalDb(id + 1));
  // The site takes the change and moves the series, but the device doesn't learn of it and keeps
  // the change as waiting.
  demoSite.breaksAfter = SUBMIT;
  const moved = { ...form('Picnic'), timestart: timestart + 3600, repeatid: id, repeateditall: 1 };
  expect(await AddonCalendar.submitEvent(id, moved)).toMatchObject({ sent: false });
  demoSite.offline = false;
  await AddonCalendar.invalidateEvent(id + 1);
  const second = await AddonCalendar.getEventById(id + 1);
  // One week and one hour after the first event: moved once. The waiting change still exists, and
  // applying its shift to what the site now says would add a second hour.
  expect(second.timestart).toBe(timestart + 7 * 24 * 3600 + 3600);
  expect(await AddonCalendar.getWaitingVersion(second)).toMatchObject({ timestart: second.timestart });
});

test('who changes one of a new series that has arrived without an answer changes only that one', async () => {
  const { demoSite } = await useSite();
  demoSite.breaksAfter = SUBMIT;
  await AddonCalendar.submitEvent(undefined, { ...form(GREETING), repeat: true, repeats: 2 });
  demoSite.offline = false;
  // The two newest events of the site are the series. These are live objects, so their places can
  // be compared after the change without reading them again.
  const series = demoSite.state(events).slice(-2);
  const { id, repeatid, timestart } = await AddonCalendar.getEventById(series[1].id);
  await vi.waitFor(() => AddonCalendar.getEventFromLocalDb(id));
  const change = { ...form(GREETING), timestart, location: 'Lake', repeatid: repeatid!, repeateditall: 0 };
  await AddonCalendar.submitEvent(id, change);
  expect((await AddonCalendarSync.syncEvents()).warnings).toEqual([]);
  // The site still ends with the same two events, so the series was not made a second time, and
  // only the second has the new place.
  expect([demoSite.state(events).slice(-2), series.map(({ location }) => location)]).toEqual([series, ['', 'Lake']]);
});

test('who opens or changes an older event needn’t wait for the site because another one may have arrived', async () => {
  const { demoSite } = await useSite();
  const older = await AddonCalendar.getEventById(demoSite.state(events)[0].id);
  demoSite.breaksAfter = SUBMIT;
  await AddonCalendar.submitEvent(undefined, form('Picnic'));
  demoSite.offline = false;
  demoSite.received.length = 0;
  // Comparing the received calls with an empty list is the point: the answer for an older event
  // must come from the device, without a question to the site.
  expect([await AddonCalendar.getWaitingVersion(older), demoSite.received]).toEqual([undefined, []]);
});

test('who deletes an event that waits deletes it on the site, too, if it has arrived without an answer', async () => {
  const { demoSite } = await useSite();
  demoSite.breaksAfter = SUBMIT;
  const { event } = await AddonCalendar.submitEvent(undefined, form(GREETING));
  // False means that the deletion has not been carried out on the site yet.
  expect(await AddonCalendar.deleteEvent(event.id, GREETING)).toBe(false);
  demoSite.offline = false;
  await AddonCalendarSync.syncEvents();
  // It isn't enough to drop the waiting event on the device, since the site has a copy that the
  // device knows nothing of. The sync has to find and delete that one.
  const isThere = demoSite.state(events).some(({ name }) => name === GREETING);
  expect([isThere, await AddonCalendarOffline.hasOfflineData()]).toEqual([false, false]);
});

test.each(['with', 'without'])(
  'who deletes a series hears nothing of a change of one of its events that was still waiting, %s an answer',
  async (answer) => {
    const { demoSite } = await useSite();
    const { event } = await AddonCalendar.submitEvent(undefined, { ...form('Picnic'), repeat: true, repeats: 2 });
    const change = { ...form('Picnic at the lake'), repeatid: event.id, repeateditall: 0 };
    // The change is kept on the device although the site can be reached, so that it still waits
    // when the series is deleted.
    await AddonCalendar.submitEvent(event.id, change, { forceOffline: true });
    const second = event.id + 1;
    await AddonCalendar.getEventById(second);
    await vi.waitFor(() => AddonCalendar.getEventFromLocalDb(second));
    // In this variant the site deletes the series but the answer is lost, so the next sync has to
    // cope with a deletion that is already done.
    if (answer === 'without') demoSite.breaksAfter = 'core_calendar_delete_calendar_events';
    await AddonCalendar.deleteEvent(second, event.name, true);
    demoSite.offline = false;
    await expect(AddonCalendar.getEventById(second, undefined, true)).rejects.toThrow();
    demoSite.received.length = 0;
    const { warnings } = await AddonCalendarSync.syncEvents();
    // Sending the old change would fail or warn about an event that the person has deleted
    // knowingly, so it has to be dropped silently.
    expect([warnings, sent(demoSite)]).toEqual([[], []]);
  },
);

describe('who deletes or restores an event, also while a sync runs,', () => {
  const DELETE = 'core_calendar_delete_calendar_events';
  // Failures are swallowed, because some tests let the sync fail and look only at what the
  // deletion makes of it.
  const sync = () => AddonCalendarSync.syncAllEvents(undefined, true).catch(() => undefined);

  const begin = async () => {
    const play = await Play.begin(1, 'aino', SCHEMAS);
    play.watch();
    vi.spyOn(CoreDom, 'isElementVisible').mockReturnValue(true);
    const { demoSite } = play;
    return {
      play,
      isOnSite: (name: string) => demoSite.state(events).some((event) => event.name === name),
      async open(id: number) {
        const page = play.open(AddonCalendarEventPage, {}, { id });
        page.ngOnInit();
        await play.until(() => page.eventLoaded);
        return page;
      },
      /** Begins a sync, and keeps back the answer to one of its calls. */
      async beginSync(name: string) {
        // One promise tells the test that the call was made, the other lets the answer go.
        // Together they fix the moment at which the deletion begins.
        const [asked, released] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
        const answer = demoSite.fetch.bind(demoSite);
        demoSite.fetch = async (request) => {
          // The body of a request can be read once, so a clone is searched and the original is
          // left for the site.
          const isMeant = `${request.url} ${await request.clone().text()}`.includes(name);
          // The answer is fetched before it is held back. The site has thus done its work while
          // the device still waits, which is the state these tests are about.
          const response = await answer(request);
          if (!isMeant) return response;
          asked.resolve();
          await released.promise;
          return response;
        };
        const ended = sync();
        await asked.promise;
        return { ended, release: released.resolve };
      },
    };
  };

  test.each(['while the question is shown', 'with a sync that then fails', 'beside one that is refused', 'never'])(
    'has deleted what arrives %s',
    async (how) => {
      // Both events are made without a line and wait. The page is opened with the negative id of
      // the first, which a sync will replace.
      const { play, isOnSite, open, beginSync } = await begin();
      play.line = 'none';
      const { event } = await AddonCalendar.submitEvent(undefined, form('Picnic'));
      const { event: other } = await AddonCalendar.submitEvent(undefined, form('Other'));
      const page = await open(event.id);
      play.line = 'good';
      if (how.startsWith('while')) {
        // The sync runs while the question is open, so by the time of the answer the event has
        // reached the site under a new id. The page still holds the old one.
        vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockImplementation(
          async () => (await sync()) as never,
        );
        await page.deleteEvent();
      } else {
        // The other event counts as being edited, so the sync can't send it and ends with an
        // error, although the first event may have gone.
        if (how.startsWith('with')) CoreSync.blockOperation(ADDON_CALENDAR_COMPONENT, other.id);
        const run = play.demoSite.run.bind(play.demoSite);
        // Either the event to be deleted is refused itself, so that it never arrives, or the one
        // beside it is. In the remaining case nothing is refused.
        const refused = { never: 'Picnic', 'beside one that is refused': 'Other' }[how];
        vi.spyOn(play.demoSite, 'run').mockImplementation((name, fields, ...more) => {
          if (name === SUBMIT && refused && String(fields['formdata']).includes(refused))
            play.demoSite.failNext('nopermission', { functionName: SUBMIT });
          return run(name, fields, ...more);
        });
        const { ended, release } = await beginSync(SUBMIT);
        const deleting = page.deleteEvent();
        // Lets the deletion get as far as it can while the answer is held back, so that the two
        // really overlap.
        await play.settle();
        release();
        await Promise.all([ended, deleting]);
      }
      await play.settle();
      // In each case the person sees no error, returns to the page before, and the event is not on
      // the site.
      expect([play.errors, play.visited, isOnSite('Picnic')]).toEqual([[], ['back'], false]);
    },
  );

  test('is not asked for one event of a series that the device has as one', async () => {
    const { play, open } = await begin();
    play.line = 'none';
    const { event } = await AddonCalendar.submitEvent(undefined, { ...form('Picnic'), repeat: true, repeats: 3 });
    const page = await open(event.id);
    const asked: string[] = [];
    // Notes the question and agrees to it, since push returns the new length, which is at least 1.
    play.answer = (question) => !!asked.push(question);
    await page.deleteEvent();
    // While it waits, the series is one entry, and deleting a single week of it isn't possible.
    // The question must therefore be the plain one for an event.
    expect(asked).toEqual(['Do you really want to delete the event “Picnic”?']);
  });

  test("needn't wait until others are sent", async () => {
    const { play, isOnSite, open, beginSync } = await begin();
    const { event } = await AddonCalendar.submitEvent(undefined, form('Picnic'));
    await AddonCalendar.submitEvent(undefined, form('Other'), { forceOffline: true });
    const page = await open(event.id);
    const { ended, release } = await beginSync(SUBMIT);
    const deleting = page.deleteEvent();
    // The answer to the other event is still held back here. Releasing it before this check would
    // no longer show that the deletion went ahead by itself.
    await vi.waitFor(() => expect(isOnSite('Picnic')).toBe(false));
    release();
    await Promise.all([ended, deleting]);
    expect(play.errors).toEqual([]);
  });

  test('has deleted a series in his own account, also if another one opens or the app ends meanwhile', async () => {
    const { play, isOnSite, open, beginSync } = await begin();
    const { event } = await AddonCalendar.submitEvent(undefined, { ...form('Picnic'), repeat: true, repeats: 2 });
    await AddonCalendar.submitEvent(undefined, form('Other'), { forceOffline: true });
    const page = await open(event.id);
    vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue(true as never);
    const { ended, release } = await beginSync(SUBMIT);
    const deleting = page.deleteEvent();
    // Waits until the deletion is stored on the device. From then on it has to be carried out even
    // if the page or the account changes.
    await vi.waitFor(async () => expect(await AddonCalendarOffline.isEventDeleted(event.id)).toBe(true));
    // Another person logs in while the deletion is under way. It must still go to the first
    // account and not to the one that is now current.
    await logIn(play.demoSite, 'busy');
    release();
    await Promise.all([ended, deleting]);
    expect([play.errors, isOnSite('Picnic')]).toEqual([[], false]);
    // The id is given because the current site now belongs to somebody else.
    expect(await AddonCalendarOffline.hasOfflineData(play.siteId)).toBe(false);
  });

  test('has restored it at once, or learns that it is gone, and comes to the page before', async () => {
    const { play, open, beginSync } = await begin();
    const { event } = await AddonCalendar.submitEvent(undefined, form('Picnic'));
    await AddonCalendar.deleteEvent(event.id, 'Picnic', false, true);
    const page = await open(event.id);
    // The site has already deleted the event when its answer is held back, so restoring comes too
    // late, though the device can't know this yet.
    const { ended, release } = await beginSync(DELETE);
    const restoring = page.undoDelete();
    // The mark must vanish at once, while the sync is still waiting for its answer.
    await vi.waitFor(async () => expect(await AddonCalendarOffline.isEventDeleted(event.id)).toBe(false));
    release();
    await Promise.all([ended, restoring]);
    expect([play.errors, play.visited]).toEqual([[], ['back']]);
  });
});

test('an event of which only the site knows that it has arrived is there once, also when it is changed, with the site or without', async () => {
  const { demoSite } = await useSite();
  for (const name of ['Sent again', 'Changed', 'Renamed']) {
    // Set anew for each event, as the previous round ended with the line broken and then restored.
    // In this way all three arrive while the device still counts them as waiting.
    demoSite.breaksAfter = SUBMIT;
    expect(await AddonCalendar.submitEvent(undefined, form(name))).toMatchObject({ sent: false });
    demoSite.offline = false;
  }
  const waiting = await AddonCalendarOffline.getAllEditedEvents();
  const [changed, renamed] = ['Changed', 'Renamed'].map((name) => waiting.find((event) => event.name === name)!);
  // This change is sent with the site in reach, while the third event is changed twice on the
  // device only. Neither way may create a second event.
  await AddonCalendar.submitEvent(changed.id, form('Changed now'));
  for (const name of ['Later', 'Tomorrow, but later']) {
    await AddonCalendar.submitEvent(
      renamed.id,
      { ...form(name), timestart: tomorrow().add(3, 'hours').unix() },
      { forceOffline: true },
    );
  }
  await AddonCalendarSync.syncEvents();
  const day = tomorrow();
  const { events } = await AddonCalendar.getDayEvents(
    day.year(),
    day.month() + 1,
    day.date(),
    undefined,
    undefined,
    true,
  );
  // Other types are left out because the demo site has events of its own on some days. Each of the
  // three must appear once, with its latest name.
  expect(
    events
      .filter(({ eventtype }) => eventtype === 'user')
      .map(({ name }) => name)
      .sort(),
  ).toEqual(['Changed now', 'Sent again', 'Tomorrow, but later']);
});

test('goes on with an event, and with a deletion, of which only the site knows that it has arrived', async () => {
  const { demoSite } = await useSite();
  const loseAnswer = async <T>(name: string, send: () => Promise<T>): Promise<T> => {
    demoSite.breaksAfter = name;
    const result = await send();
    // The break leaves the site offline, so it is put back for the calls that follow.
    demoSite.offline = false;
    return result;
  };
  const { event: waiting } = await loseAnswer(SUBMIT, () =>
    AddonCalendar.submitEvent(undefined, form('Picnic'), { reminders: [{ time: 7200 }, {}] }),
  );
  // The event has arrived, but the device still treats it as new. The sync has to recognise it and
  // send this version as a change to it.
  await AddonCalendar.submitEvent(waiting.id, { ...form('Picnic'), location: 'Lake' }, { forceOffline: true });
  const {
    events: [event],
    warnings,
  } = await AddonCalendarSync.syncEvents();
  // The reminders leave the negative id, which no longer stands for anything.
  expect([event.location, warnings, (await remindersOf(waiting.id)).length]).toEqual(['Lake', [], 0]);
  // The value -1 stands for the default time, and 7200 is the reminder set two hours before. Both
  // have moved to the id from the site.
  expect((await remindersOf(event.id)).map(({ timebefore }) => timebefore).sort()).toEqual([-1, 7200]);

  expect(
    await loseAnswer('core_calendar_delete_calendar_events', () => AddonCalendar.deleteEvent(event.id, 'Picnic')),
  ).toBe(false);
  // The site has no such event any more, yet the deletion counts as done without a warning, and
  // its reminders go as well.
  expect(await AddonCalendarSync.syncEvents()).toMatchObject({ deleted: [event.id], warnings: [] });
  expect(await remindersOf(event.id)).toEqual([]);
});

test.each([true, false])(
  'an event that was being sent when the app ended has its reminders (has arrived: %s)',
  async (hasArrived) => {
    const { demoSite, site } = await useSite();
    // The app ends during the call, either before or after the site has taken the event. The
    // reminders must have been stored by then, as nothing after the call gets to run.
    const { startAgain } = await endWhileSending({ demoSite, site }, { name: SUBMIT, hasArrived }, () =>
      AddonCalendar.submitEvent(undefined, form('Picnic'), { reminders: [{ time: 7200 }, {}] }),
    );
    await startAgain();
    const timesOf = async (id: number) => (await remindersOf(id)).map(({ timebefore }) => timebefore).sort();
    const [waiting] = await AddonCalendarOffline.getAllEditedEvents();
    // After the restart the event still waits with both reminders, even if the site has it
    // already.
    expect(await timesOf(waiting.id)).toEqual([-1, 7200]);

    const { events: sentEvents } = await AddonCalendarSync.syncEvents();
    expect([await timesOf(sentEvents[0].id), await timesOf(waiting.id)]).toEqual([[-1, 7200], []]);
  },
);

test('nobody is reminded of what somebody else has cancelled, nor shown it', async () => {
  const { demoSite, site } = await useSite();
  const all = demoSite.state(events);
  // Chooses an event of a course that the live state of the site contains, since the test takes it
  // away there afterwards.
  const event = (await AddonCalendar.getEventsList()).find(
    ({ id, eventtype }) => eventtype === 'course' && all.some((other) => other.id === id),
  )!;
  await vi.waitFor(async () => expect(await remindersOf(event.id)).toHaveLength(1));
  all.splice(
    all.findIndex(({ id }) => id === event.id),
    1,
  );
  // Without this the stored list would still contain the event, and the update would see no reason
  // to remove its reminder.
  await AddonCalendar.invalidateEventsList();
  await AddonCalendar.updateSiteEventReminders(site.getId());
  expect(await remindersOf(event.id)).toEqual([]);
  await expect(AddonCalendar.getEventById(event.id)).rejects.toThrow();
});

test('two events of the same moment are two', async () => {
  await useSite();
  // Both are saved at once without an id. If the new ids came from the time alone, the second
  // could overwrite the first.
  await Promise.all(['One', 'Two'].map((name) => AddonCalendarOffline.saveEvent(undefined, form(name))));
  expect((await AddonCalendarOffline.getAllEditedEvents()).map(({ name }) => name).sort()).toEqual(['One', 'Two']);
});

test('an event that the site refuses stays on the device, and says so', async () => {
  await useSite();
  playConnection('none');
  const { event } = await AddonCalendar.submitEvent(undefined, form('Picnic'));
  playConnection('wifi');
  // An empty name is refused by the site. The error must reach the caller, and the version that
  // waited before must not be replaced by the refused one.
  await expect(AddonCalendar.submitEvent(event.id, { ...form(''), name: '' })).rejects.toThrow();
  expect(await AddonCalendarOffline.getEvent(event.id)).toMatchObject({ name: 'Picnic' });
});

test.each([false, true])(
  'an event that was moved leaves its old days, and a deleted one all of them, also when the line breaks then: %s',
  async (breaks) => {
    const { demoSite } = await useSite();
    const first = tomorrow();
    const days = [0, 1, 2, 3].map((more) => first.clone().add(more, 'days'));
    // Begins at 10:00 and ends at the same hour a day later, so it covers two of the four days.
    const trip = (start: moment.Moment) => ({
      ...form('Trip'),
      timestart: start.unix(),
      duration: 1,
      timedurationuntil: start.clone().add(1, 'day').unix(),
    });
    const seen = async (): Promise<boolean[]> => {
      const found = await Promise.all(
        days.map(async (day) =>
          (await AddonCalendar.getDayEvents(day.year(), day.month() + 1, day.date())).events.some(
            ({ name }) => name === 'Trip',
          ),
        ),
      );
      // Put back only after the days were read, so in the variant with a broken line they are read
      // without the site.
      demoSite.offline = false;
      return found;
    };
    const save = async (id: number | undefined, start: moment.Moment): Promise<AddonCalendarEvent> => {
      const event = (await AddonCalendar.submitEvent(id, trip(start))).event as AddonCalendarEvent;
      // The line breaks between saving and refreshing. The refresh can't fetch the days anew then,
      // and has to mark or correct what is stored.
      demoSite.offline = breaks;
      await AddonCalendarHelper.refreshAfterChangeEvent(event, 1);
      return event;
    };

    // Reading all days first stores them without the trip. These old answers are what the refresh
    // has to deal with.
    expect(await seen()).toEqual([false, false, false, false]);
    const event = await save(undefined, days[0]);
    expect(await seen()).toEqual([true, true, false, false]);
    await save(event.id, days[2]);
    expect(await seen()).toEqual([false, false, true, true]);
    await AddonCalendar.deleteEvent(event.id, event.name);
    demoSite.offline = breaks;
    // The object is from before the move, so the start is replaced to name the days on which the
    // event was last.
    await AddonCalendarHelper.refreshAfterChangeEvent({ ...event, timestart: days[2].unix() }, 1);
    expect(await seen()).toEqual([false, false, false, false]);
  },
);

test('what was sent is seen although another event could not go', async () => {
  const { site } = await useSite();
  const synced: object[] = [];
  CoreEvents.on(ADDON_CALENDAR_AUTO_SYNCED, (data) => synced.push(data.events.map(({ name }) => name)), site.getId());
  playConnection('none');
  // Negative ids of the test's own choosing, so that the result can be compared with -5 below.
  const { event: blocked } = await AddonCalendar.submitEvent(-5, form('In the editor'));
  await AddonCalendar.submitEvent(-6, form('Ready'));
  playConnection('wifi');
  // Makes the event count as open in an editor. The sync must leave it alone and fail in the end,
  // but still send the other one.
  CoreSync.blockOperation(ADDON_CALENDAR_COMPONENT, blocked.id);
  await expect(AddonCalendarSync.syncEvents()).rejects.toThrow();
  CoreSync.unblockOperation(ADDON_CALENDAR_COMPONENT, blocked.id);
  expect([
    synced,
    await AddonCalendarOffline.getAllEditedEventsIds(),
    await AddonCalendarSync.getSyncTime('calendar'),
  ]).toEqual([[['Ready']], [-5], 0]);
});

test('a new event gets one reminder, however often it is seen, and none again once that was removed', async () => {
  await useSite();
  const now = moment();
  const read = () => AddonCalendar.getMonthlyEvents(now.year(), now.month() + 1);
  const events = (await AddonCalendar.getUpcomingEvents()).events;
  // The same events come in three times at once. Looking for a reminder and adding one must not
  // overlap, or an event would get several.
  await Promise.all([AddonCalendar.updateLocalEvents(events), AddonCalendar.updateLocalEvents(events), read()]);
  const [reminder, ...others] = await remindersOf(events[0].id);
  expect(others).toEqual([]);
  await CoreReminders.removeReminder(reminder.id);
  // Seeing the event again must not look like seeing it for the first time, or a removed reminder
  // would return.
  await AddonCalendar.updateLocalEvents(events);
  expect(await remindersOf(events[0].id)).toEqual([]);
});

test('days without events are shown, though the site sends null instead of a list', async () => {
  const { demoSite } = await useSite();
  const run = demoSite.run.bind(demoSite);
  // Passes each answer through JSON and replaces whatever is called events by null, at any depth.
  vi.spyOn(demoSite, 'run').mockImplementation((...call) =>
    JSON.parse(JSON.stringify(run(...call), (key, value: unknown) => (key === 'events' ? null : value))),
  );
  const { weeks } = await AddonCalendar.getMonthlyEvents(2026, 12);
  const days = [
    ...weeks.flatMap((week) => week.days),
    await AddonCalendar.getDayEvents(2026, 12, 24),
    await AddonCalendar.getUpcomingEvents(),
  ];
  // December has 31 days, and the single day and the upcoming events make 33 lists.
  expect(days.map((day) => day.events)).toEqual(Array(33).fill([]));
});

test('keeps what only some answers tell of an event', async () => {
  await useSite();
  const excursion = (await AddonCalendar.getUpcomingEvents()).events.find(({ location }) => location)!;
  await AddonCalendar.updateLocalEvents([excursion]);
  // The second answer tells less about the event than the first. Storing it must not erase the
  // fields that it lacks.
  await AddonCalendar.updateLocalEvents((await AddonCalendar.getEventsList()).filter(({ id }) => id === excursion.id));
  expect(await AddonCalendar.getEventFromLocalDb(excursion.id)).toMatchObject({
    location: 'Harbour gate 4',
    course: { id: 90 },
    canedit: false,
  });
});

test('shows a month without the site, with what waits on the device', async () => {
  const { demoSite } = await useSite();
  const day = tomorrow();
  playConnection('none');
  // The first line changes what the device thinks of its connection, this one makes the site
  // itself unreachable.
  demoSite.offline = true;
  await AddonCalendar.submitEvent(undefined, form('Picnic'));
  const source = new AddonCalendarMonthSlidesItemsManagerSource(() => newCalendarFilter(), day.clone());
  await source.fetchData();
  // The source first fetches its general data, then loads the months around the given day.
  await source.load();
  const month = source.getItems()!.find(({ moment: date }) => date.isSame(day, 'month'))!;
  expect(source.getFilteredEvents(month).map(({ name, offline }) => [name, offline])).toEqual([['Picnic', true]]);
});

test('days and months show an event once that has arrived without an answer', async () => {
  const { demoSite } = await useSite();
  const day = tomorrow();
  demoSite.breaksAfter = SUBMIT;
  await AddonCalendar.submitEvent(undefined, form('Picnic'));
  demoSite.offline = false;
  await AddonCalendar.submitEvent(undefined, form('Picnic')); // another one
  const months = new AddonCalendarMonthSlidesItemsManagerSource(() => newCalendarFilter(), day.clone());
  const days = new AddonCalendarDaySlidesItemsManagerSource(newCalendarFilter, day.clone());
  for (const source of [months, days]) {
    await source.fetchData();
    await source.load();
  }
  const month = months.getItems()!.find(({ moment: date }) => date.isSame(day, 'month'))!;
  const shown = [
    months.getFilteredEvents(month),
    days.getItems()!.find((one) => one.moment.isSame(day, 'day'))!.events,
  ];
  // Two events with the same name and time were saved, and one of them waits although it has
  // arrived. Three would mean that it is shown twice, one that the two were taken for the same.
  expect(shown.map((list) => list.filter(({ name }) => name === 'Picnic').length)).toEqual([2, 2]);
});

test.each([
  ['no line', 'none', false],
  ['no line, though the device counts as online', 'wifi', false],
  ['a site that refuses it', 'wifi', true],
] as const)(
  'a day that was never opened shows what the month has of it with %s',
  async (_title, connection, isRefused) => {
    const { demoSite } = await useSite();
    const { timestart, name } = (await AddonCalendar.getUpcomingEvents()).events[0];
    const day = moment.unix(timestart);
    // Reads the month while the site still answers, so the device has its events before the day is
    // asked for.
    await AddonCalendar.getMonthlyEvents(day.year(), day.month() + 1);
    demoSite.offline = !isRefused;
    playConnection(connection);
    // as the day that is opened, and beside it
    for (const opened of [day, day.clone().subtract(1, 'day')]) {
      // Set for each round, as it concerns the next call of this function. The site is online in
      // this case and refuses the day alone.
      if (isRefused) demoSite.failNext('nopermission', { functionName: 'core_calendar_get_calendar_day_view' });
      // In the second round the day before is opened, and the day in question is loaded as its
      // neighbour. It must fall back on the month just the same.
      const source = new AddonCalendarDaySlidesItemsManagerSource(newCalendarFilter, opened);
      await source.load();
      const { events } = source.getItems()!.find(({ moment: date }) => date.isSame(day, 'day'))!;
      expect(events.map((event) => event.name)).toContain(name);
    }
  },
);

// April 2026 begins on a Wednesday and ends on a Thursday. With weeks from Monday there are two
// empty days before and three after it; with weeks from Sunday, three before and two after.
test.each([
  [1, [0, 1], [0, 1, 2]],
  [0, [0, 1, 2], [0, 1]],
])('weeks from day %i on', async (startingDay, prepadding, postpadding) => {
  const { site } = await useSite();
  site.setConfig({ ...site.getStoredConfig()!, calendar_startwday: String(startingDay) });
  const { weeks } = await AddonCalendarHelper.getOfflineMonthWeeks(2026, 4);
  expect([weeks[0].prepadding, weeks.at(-1)!.postpadding, weeks.flatMap(({ days }) => days).length]).toEqual([
    prepadding,
    postpadding,
    30,
  ]);
});

// Category 3 lies below 1, so events of category 1 concern it as well, while those of category 2
// don't. Course 1 passes although the filter names course 12.
test.each<[Partial<AddonCalendarEventToDisplay>, boolean]>([
  [{ formattedType: 'site' }, true],
  [{ formattedType: 'user' }, false],
  [{ formattedType: 'category', categoryid: 1 }, true],
  [{ formattedType: 'category', categoryid: 2 }, false],
  [{ formattedType: 'course', courseid: 13 }, false],
  [{ formattedType: 'course', courseid: 1 }, true],
])('a filter for course 12 in category 3, below 1, without own events: %o is %s', async (event, expected) => {
  await useSite();
  const filter = { ...newCalendarFilter(12), categoryId: 3, user: false };
  const categories = { 3: { id: 3, parent: 1 }, 1: { id: 1, parent: 0 } };
  expect(
    AddonCalendarHelper.getFilteredEvents([event as AddonCalendarEventToDisplay], filter, categories),
  ).toHaveLength(expected ? 1 : 0);
});

// An end equal to the start is allowed, one a second earlier is not. Zero minutes are refused,
// too, and a group event needs a group besides its course.
test.each([
  [{ eventtype: 'group', groupcourseid: 2 }, 'core.selectagroup'],
  [
    { duration: 1, timestart: '2026-05-09T10:00:00Z', timedurationuntil: '2026-05-09T09:59:59Z' },
    'addon.calendar.invalidtimedurationuntil',
  ],
  [{ duration: 1, timestart: '2026-05-09T10:00:00Z', timedurationuntil: '2026-05-09T10:00:00Z' }, undefined],
  [{ duration: 2, timedurationminutes: '0' }, 'addon.calendar.invalidtimedurationminutes'],
])('a form with %o: %s', (more, mistake) => {
  // The cases are spread last, so they override a form that is otherwise complete, and the mistake
  // found must come from them.
  expect(findMistake({ ...newEventForm(), name: 'N', eventtype: 'user', ...more })).toBe(mistake);
});
