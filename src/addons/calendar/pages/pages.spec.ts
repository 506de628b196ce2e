/*
 * Runs the pages of the calendar against a demo site and checks both what the user sees and what
 * the site receives. Before each test, a site with the needed tables is set up, the calendar
 * routes are mounted and a user logs in. The tests then navigate, switch the connection and act on
 * real elements, waiting for each result because pages load asynchronously. The variables demoSite
 * and app are set anew each time, and the helpers find and countSent read them when called.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { events } from '../../../../demo-site/data/events';
import type { DemoSite } from '../../../../demo-site/site';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { REMINDERS_SITE_SCHEMA } from '@/core/features/reminders/services/reminders/schema';
import { CoreNavigator } from '@/core/services/navigator';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { DEVICE_CALENDAR } from '@/device';
import { logIn, playConnection, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { addToDeviceCalendar } from '../classes/device-calendar';
import { type AddonCalendarEventForm, newEventForm, toFormData } from '../classes/event-form';
import { AddonCalendar } from '../services/calendar';
import { ADDON_CALENDAR_OFFLINE_SCHEMA, ADDON_CALENDAR_SCHEMA } from '../services/database';

let demoSite: DemoSite, app: HTMLElement;

beforeEach(async () => {
  demoSite = await useDemoSite({
    schemas: [ADDON_CALENDAR_SCHEMA, ADDON_CALENDAR_OFFLINE_SCHEMA, REMINDERS_SITE_SCHEMA],
  });
  app = usePages([
    {
      path: 'main/calendar',
      loadChildren: async () => (await import('../calendar-lazy.module')).AddonCalendarLazyModule,
    },
  ]).nativeElement as HTMLElement;
  await initializeDatabases();
  await logIn(demoSite, 'aino');
});

/**
 * Gives the first match whose text contains the given text, or undefined. A bare querySelector
 * gives null instead, which matters for the choice between toBeUndefined and toBeNull.
 */
const find = (selector: string, text: string): HTMLElement | undefined =>
  Array.from(app.querySelectorAll<HTMLElement>(selector)).find(({ textContent }) => textContent.includes(text));
/**
 * Counts the requests that reached the site, not the attempts to save.
 */
const countSent = (): number =>
  demoSite.received.filter(({ name }) => name === 'core_calendar_submit_create_update_form').length;

test('the month that sends what was waiting shows it as sent', async () => {
  playConnection('none');
  await AddonCalendar.submitEvent(undefined, toFormData({ ...newEventForm(), name: 'Picnic', eventtype: 'user' }));
  await CoreNavigator.navigate('/main/calendar/index');
  // The clock marks an event that still waits. The check fails both while the event is missing and
  // while it has no clock.
  await vi.waitFor(() => expect(find('.event', 'Picnic')?.querySelector('[name=fas-clock]')).toBeTruthy());

  playConnection('wifi');
  const refresher = await vi.waitUntil(() => app.querySelector('ion-refresher'));
  // A pull before the page has loaded would be lost, since doRefresh returns early while loaded is
  // false.
  await vi.waitFor(() => expect(refresher.disabled).toBe(false));
  refresher.dispatchEvent(new CustomEvent('ionRefresh'));
  await vi.waitFor(() => expect(countSent()).toBe(1));
  // If the event were gone, the optional chain would give undefined, which is not null. So this
  // passes only when Picnic is still shown, without its clock.
  await vi.waitFor(() => expect(find('.event', 'Picnic')?.querySelector('[name=fas-clock]')).toBeNull());
});

test('an event that waits names the course that was chosen last', async () => {
  // The courses are read before the connection goes, as the name of one is expected on the page
  // later.
  await CoreCourses.getUserCourses();
  // Without an id this makes a new event, with one it changes that event. The form given last
  // overrides the defaults.
  const save = (id: number | undefined, form: Partial<AddonCalendarEventForm>) =>
    AddonCalendar.submitEvent(id, toFormData({ ...newEventForm(), name: 'Picnic', ...form }));
  const { event } = await save(undefined, { eventtype: 'user' });
  playConnection('none');
  // The site knows a personal event, while the waiting change puts it in course 90. The page has
  // to show the name from the change.
  await save(event.id, { eventtype: 'course', courseid: 90 });
  await CoreNavigator.navigate(`/main/calendar/event/${event.id}`);
  await vi.waitFor(() => expect(find('dd', 'The practice room')).toBeDefined());
});

test('an event is sent once, however often one taps', async () => {
  await CoreNavigator.navigate('/main/calendar/edit/0');
  const input = await vi.waitUntil(() => app.querySelector<HTMLInputElement>('ion-input[name=name] input'));
  input.value = 'Picnic';
  // Setting the value from a script fires no event, so the form would not notice the text. It has
  // to bubble to reach listeners further up.
  input.dispatchEvent(new InputEvent('input', { bubbles: true }));
  const save = await vi.waitUntil(() => find('ion-button:not([disabled]):not(.button-disabled)', 'Save'));
  // Both clicks come without an await between them, so the second arrives before any answer to the
  // first.
  save.click();
  save.click();
  // the month is read again once the event is saved
  await vi.waitFor(() =>
    expect(demoSite.received.some(({ name }) => name === 'core_calendar_get_calendar_monthly_view')).toBe(true),
  );
  // Counted only after the month was read again. Straight after the clicks the request might not
  // have arrived yet.
  expect(countSent()).toBe(1);
});

test('the description of an event is sent, and not lost without a question; its other texts stay', async () => {
  // The ampersands show whether a text gets escaped on its way through the form, the site or the
  // device calendar.
  const texts = { name: 'Bread & wine', location: 'Lake & meadow' };
  const { event } = await AddonCalendar.submitEvent(
    undefined,
    toFormData({ ...newEventForm(), ...texts, eventtype: 'user', description: 'By the <b>lake' }),
  );
  const area = () => app.querySelector<HTMLElement>('page-addon-calendar-edit-event [contenteditable=true]');
  const open = async () => {
    await CoreNavigator.navigate(`/main/calendar/edit/${event.id}`);
    // The description was sent with an unclosed tag. Comparing the text alone ignores how the
    // editor closes it.
    await vi.waitFor(() => expect(area()?.textContent).toBe('By the lake'));
  };
  // Skips alerts that are in the document but hidden.
  const shownAlert = () => document.querySelector('ion-alert:not(.overlay-hidden)');

  await CoreNavigator.navigate('/main/calendar/index');
  // First round: the form is opened and left untouched, so no question may appear.
  await open();
  await CoreNavigator.back();
  await vi.waitFor(() => expect(area()).toBeNull());
  expect(shownAlert()).toBeNull();

  await open();
  area()!.innerHTML = '<p>In the park</p>';
  area()!.dispatchEvent(new InputEvent('input', { bubbles: true }));
  // Not awaited, so that the test can go on and answer the question.
  void CoreNavigator.back();
  const stay = await vi.waitUntil(() => shownAlert()?.querySelector('button'));
  stay.click();
  // The alert has to be gone before Save is clicked. That the form can still be saved shows that
  // the first button kept the page open.
  await vi.waitFor(() => expect(document.querySelector('ion-alert')).toBeNull());

  find('ion-button', 'Save')!.click();
  await vi.waitFor(() =>
    expect(demoSite.state(events).at(-1)).toMatchObject({ ...texts, description: '<p>In the park</p>' }),
  );

  // Replaces the device calendar, so nothing is written to one and the arguments can be read
  // below.
  const copy = vi.spyOn(TestBed.inject(DEVICE_CALENDAR), 'add').mockResolvedValue();
  await addToDeviceCalendar(await AddonCalendar.getEventById(event.id));
  expect(copy.mock.lastCall?.[0]).toMatchObject([{ title: texts.name }]);
});

test('who takes back a deletion that has arrived without an answer learns that the event is gone', async () => {
  const { event } = await AddonCalendar.submitEvent(
    undefined,
    toFormData({ ...newEventForm(), name: 'Picnic', eventtype: 'user' }),
  );
  // The site carries out the deletion, but the answer is lost. To the app this looks like a failed
  // request, so deleteEvent gives false and the deletion waits.
  demoSite.breaksAfter = 'core_calendar_delete_calendar_events';
  expect(await AddonCalendar.deleteEvent(event.id, 'Picnic')).toBe(false);
  await CoreNavigator.navigate('/main/calendar/index');
  await CoreNavigator.navigate(`/main/calendar/event/${event.id}`);
  const menu = await vi.waitUntil(() =>
    app.querySelector<HTMLElement>('page-addon-calendar-event core-context-menu ion-button'),
  );
  await vi.waitFor(() => expect(find('page-addon-calendar-event ion-item', 'Picnic')).toBeTruthy());
  // The connection is back before the deletion is taken back, so the app can find out that the
  // event no longer exists.
  demoSite.offline = false;
  menu.click();
  // Looked up in the document, because the popover is not expected inside the page.
  (await vi.waitUntil(() => document.querySelector<HTMLElement>('ion-popover [aria-label=Restore]'))).click();
  await vi.waitFor(() => expect(document.querySelector('ion-toast')?.message).toBe('The event was deleted.'));
});

test('the calendar shows what the next link to it asks for', async () => {
  const expectTitle = (text: string) => vi.waitFor(() => expect(find('ion-title, .period, h2, h3', text)).toBeTruthy());
  await CoreNavigator.navigate('/main/calendar/index', { params: { year: 2030, month: 3 } });
  await expectTitle('March 2030');
  // Same path with other parameters: the page has to follow them although it is already open.
  await CoreNavigator.navigate('/main/calendar/index', { params: { year: 2030, month: 5 } });
  await expectTitle('May 2030');

  const excursion = () => find('page-addon-calendar-day ion-item', 'Excursion to the harbour');
  const date = new Date();
  // The excursion is expected three days from today. setDate carries over the end of a month: 30
  // April plus 3 gives 3 May.
  date.setDate(date.getDate() + 3);
  // Months of a Date count from 0, those of the route from 1.
  const day = { year: date.getFullYear(), month: date.getMonth() + 1, day: date.getDate() };
  await CoreNavigator.navigate('/main/calendar/day', { params: day });
  await vi.waitFor(() => expect(excursion()).toBeDefined());
  await CoreNavigator.navigate('/main/calendar/day', { params: { ...day, courseId: 2 } });
  await vi.waitFor(() => expect(excursion()).toBeUndefined());
  // Going back to course 90 shows that a filter can bring events in again, not just hide them.
  await CoreNavigator.navigate('/main/calendar/day', { params: { ...day, courseId: 90 } });
  await vi.waitFor(() => expect(excursion()).toBeDefined());
});
