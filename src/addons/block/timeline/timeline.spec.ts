/*
 * Runs the timeline block against a demo site, from a single section fed with made-up events up to
 * the drawn component. A fresh login precedes each test, and the tests then change the data of
 * that site, hold its answers back or cut it off. What the block draws or emits is compared with
 * what had been stored and what the site sends later. Since answers arrive in their own time, the
 * tests poll for a result instead of counting on a fixed delay.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { SEARCH_HISTORY_SITE_SCHEMA } from '@/core/features/search/services/search-history-db';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { ageAnswers, holdAnswers, playConnection, useLoggedInSite } from '@/testing/demo-site';
import { AddonBlockTimelineSection } from './classes/section';
import { AddonBlockTimelineComponentsModule } from './components/components.module';
import { type AddonBlockTimelineFilter, AddonBlockTimelineSort, DATE_RANGES } from './components/timeline/filters';
import { AddonBlockTimelineComponent } from './components/timeline/timeline';
import { TIMELINE_OUTDATED } from './constants';
import { AddonBlockTimeline, AddonBlockTimelineProvider } from './services/timeline';
import { followWork } from './timeline.module';
import type { AddonBlockTimelineActionEvent } from './types';

let demoSite: DemoSite, site: CoreSite;
/** The user has 60 courses, and the first 25 events that the site sends are overdue. */
beforeEach(async () => {
  // The test bed has to be configured before anything is injected or created from it.
  TestBed.configureTestingModule({ imports: [AddonBlockTimelineComponentsModule] });
  ({ demoSite, site } = await useLoggedInSite('busy', { schemas: [...COURSE_SCHEMAS, SEARCH_HISTORY_SITE_SCHEMA] }));
});

/** Sets the clock to noon of some day. */
function playDate(day: number): void {
  // Months count from 0, so 5 is June. With Date alone replaced, timeouts keep running for real,
  // and code that waits isn't stuck.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 5, day, 12) });
  // Registered here rather than at the end of a test, so the real clock comes back after a
  // failure, too.
  onTestFinished(() => void vi.useRealTimers());
}

// Today is 10 June. The seven days end with the 16th: 23:00 on that day belongs to them, midnight
// of the 17th doesn't. They begin with the day and not with the hour, so what was due at 11:00 is
// still there at noon, and counts as overdue as well. Openings are listed from tomorrow on: the
// one at 23:00 today is left out though it is still to come.
test.each<[AddonBlockTimelineFilter, string[]]>([
  ['all', ['late', 'an hour ago', 'in an hour', 'opens tomorrow', 'on the last evening', 'next week', 'next year']],
  ['overdue', ['late', 'an hour ago']],
  ['next7days', ['an hour ago', 'in an hour', 'opens tomorrow', 'on the last evening']],
])('shows what belongs to "%s"', async (filter, names) => {
  playDate(10);
  // Date carries days beyond the month over: day -5 is 26 May, and day 400 is 5 July of the next
  // year. Events have their time in seconds, hence the division.
  const event = (name: string, day: number, hour: number, eventtype = 'due'): AddonBlockTimelineActionEvent => ({
    id: 1,
    name,
    eventtype,
    url: '',
    icon: { component: 'quiz', iconurl: '' },
    timesort: new Date(2026, 5, day, hour).getTime() / 1000,
  });
  const section = new AddonBlockTimelineSection('', filter === 'overdue', DATE_RANGES[filter], undefined, [
    event('too old', -5, 0),
    event('opened', 9, 8, 'open'),
    event('late', 9, 23),
    event('an hour ago', 10, 11),
    event('in an hour', 10, 13),
    event('opens today', 10, 23, 'opensubmission'),
    event('opens tomorrow', 11, 0, 'open'),
    event('on the last evening', 16, 23),
    event('next week', 17, 0),
    event('next year', 400, 0),
  ]);
  await section.loadMore();
  // Takes the first value it gets and unsubscribes, so the section must have been loaded before.
  const { events } = await firstValueFrom(section.data$);
  // The events are grouped by day; flattening the groups in their order checks the sequence, too.
  expect(events.flatMap((day) => day.events.map((found) => found.name))).toEqual(names);
});

/**
 * Resolves once the block says that it has loaded. From then on the fixture redraws by itself, so
 * tests wait for the page to change and don't call for change detection.
 */
async function show(): Promise<ComponentFixture<AddonBlockTimelineComponent>> {
  const fixture = TestBed.createComponent(AddonBlockTimelineComponent);
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(fixture.componentInstance.loaded).toBe(true));
  return fixture;
}

const count = ({ nativeElement }: ComponentFixture<unknown>, selector: string): number =>
  (nativeElement as HTMLElement).querySelectorAll(selector).length;

const events = '.addon-block-timeline-event';
const late = `${events} ion-badge`;
const more = '.addon-block-timeline-more';

// As the first 25 events are overdue, rows without a badge can only come from behind them.
test('finds what is due behind a page of what is late', async () => {
  const block = await show();
  await vi.waitFor(() => expect(count(block, events)).toBeGreaterThan(0));
  expect(count(block, late)).toBe(0);

  block.componentInstance.filterChanged('overdue');
  await vi.waitFor(() => expect(count(block, late)).toBe(AddonBlockTimelineProvider.EVENTS_LIMIT));
  // Looks the button up at every click, as it may have been drawn anew since the last one.
  const loadMore = (): void =>
    (block.nativeElement as HTMLElement).querySelector<HTMLElement>(`${more} ion-button`)!.click();
  loadMore();
  await vi.waitFor(() => expect(count(block, late)).toBeGreaterThan(AddonBlockTimelineProvider.EVENTS_LIMIT));
  loadMore();
  await vi.waitFor(() => expect(count(block, more)).toBe(0)); // all events that follow are too late to be shown
});

// Three choices follow each other without waiting, so the answers to the first two are still open
// when the last is made.
test('shows the latest choice, however late the answer to another one comes', async () => {
  const block = TestBed.createComponent(AddonBlockTimelineComponent).componentInstance;
  // One list of course names for each time the sections change; a section without a course gives
  // undefined.
  const shown: (string | undefined)[][] = [];
  const subscription = block.sections$.subscribe((sections) =>
    shown.push(sections.map(({ course }) => course?.fullname)),
  );
  onTestFinished(() => subscription.unsubscribe());
  // The sections of the start have to be in before the choices, or they could be mixed up with
  // them.
  await vi.waitFor(() => expect(shown).toHaveLength(1));

  block.searchChanged('bicycle');
  block.sortChanged(AddonBlockTimelineSort.ByCourses);
  block.searchChanged('glass');
  await vi.waitFor(() => expect(shown.at(-1)).toEqual(['Glass']));
  // Looks through everything that was emitted, so a wrong list that showed up just for a moment
  // fails the test as well.
  expect(shown.flat()).not.toContain('Bicycle repair');
  expect(await site.getLocalSiteConfig('AddonBlockTimelineSort')).toBe(AddonBlockTimelineSort.ByCourses);
});

test.each(['answers', 'fails'])(
  'shows at once what is stored, and goes on with it until the site %s',
  async (outcome) => {
    const read = 'core_calendar_get_action_events_by_timesort';
    // The first visit is there to fill the storage. Its answers are then aged, so that the second
    // visit has something to show and still asks the site.
    (await show()).destroy();
    await ageAnswers(site);
    for (const { modules } of demoSite.courses.flatMap(({ sections }) => sections))
      modules.forEach((module) => {
        // Tells an answer of the site from a stored one, which has the old name.
        module.name += ' (new)';
      });
    const tell = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault');
    if (outcome === 'fails') demoSite.missingFunctions.add(read);
    // From here to the release, whatever appears must come from the storage.
    const { release } = holdAnswers(demoSite);

    const block = await show();
    const find = (): Element | null => (block.nativeElement as HTMLElement).querySelector(events);
    // Waits for letters, as a row may be there before it has any text.
    await vi.waitFor(() => expect(find()?.textContent).toMatch(/\w/));
    const row = find();
    expect(row?.textContent).not.toContain('(new)');

    release();
    // A failure changes nothing on the page that could be waited for, so a second is given for an
    // error message to turn up, which must not happen.
    if (outcome === 'answers') await vi.waitFor(() => expect(row?.textContent).toContain('(new)'));
    else await CoreUtils.wait(1000);
    // it is the same element, so the list was not drawn again
    expect([find(), tell.mock.calls]).toEqual([row, []]);
  },
);

// The task is done and then undone. In between, the stored list lacks it, which is how the end of
// the test tells storage from site.
test('stops asking for what was done, and shows stored tasks at once all the same', async () => {
  const task = demoSite.courses
    .flatMap(({ sections }) => sections.flatMap(({ modules }) => modules))
    .findLast(({ name }) => name === 'What to bring')!;
  // the only one of its day
  Object.assign(task, { name: 'My task', completion: 'manual', expected: 0 });
  // Called by hand, because the test bed imports the components and not the module that starts
  // this with the app.
  followWork();
  // The name begins with "core_completion_", which is one of the beginnings that followWork
  // listens for.
  const complete = (completed: boolean) =>
    site.write('core_completion_update_activity_completion_status_manually', { cmid: task.id, completed });
  const textOf = ({ nativeElement }: ComponentFixture<unknown>) => (nativeElement as HTMLElement).textContent;

  const block = await show();
  await vi.waitFor(() => expect(textOf(block)).toContain('My task'));
  // Kept from before the change: had the whole list been replaced, this element would no longer be
  // connected.
  const later = (block.nativeElement as HTMLElement).querySelectorAll('.addon-block-timeline-event')[1];
  await complete(true);
  await vi.waitFor(() => expect(textOf(block)).not.toContain('My task'));
  expect(later.isConnected, 'the tasks of other days stay in the page').toBe(true);

  block.destroy();
  // Has to listen before the write begins, as the event might otherwise be over by the time
  // somebody waits for it.
  const outdated = CoreEvents.waitUntil(TIMELINE_OUTDATED);
  await complete(false);
  await outdated;
  const { release } = holdAnswers(demoSite);
  const next = await show();
  // The expired answers are still shown at once, and they date from when the task was done.
  expect([count(next, events) > 0, textOf(next).includes('My task')]).toEqual([true, false]);
  release();
  await vi.waitFor(() => expect(textOf(next)).toContain('My task'));
});

test('remembers until tomorrow what is due, but not what was searched', async () => {
  playDate(10);
  const courseIds = demoSite.courses.map(({ id }) => id).slice(-5);
  // Gives the number of events on the first page of the whole timeline, then that of each course,
  // so two readings can be compared as a whole.
  const read = async (search?: string): Promise<unknown[]> => [
    (await AddonBlockTimeline.getActionEventsByTimesort(undefined, search)).events.length,
    Object.values(await AddonBlockTimeline.getActionEventsByCourses(courseIds, search)).map(
      (page) => page?.events.length,
    ),
  ];
  const due = await read();
  // Were a search stored in the place of the plain reading, the last comparison would find the
  // counts of "glass".
  expect(await read('glass')).not.toEqual(due);

  playConnection('none');
  demoSite.offline = true;
  // Exactly 24 hours later, with no connection, the storage is all that can answer.
  vi.setSystemTime(new Date(2026, 5, 11, 12));
  expect(await read()).toEqual(due);
});
