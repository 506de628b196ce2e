/*
 * Renders the two course cards with Angular's TestBed and checks what they display, which services
 * they call and which events they send. Course data come from a demo site that is set up before
 * each test, together with the shared variables for the site and the dialogs. Spies replace the
 * steps that would open a page, a menu or an error dialog. As the cards load data asynchronously,
 * the tests wait for an element or a status before they go on.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { CoreCourse, CoreCourseProvider } from '@/core/features/course/services/course';
import { CoreCourseHelperProvider } from '@/core/features/course/services/course-helper';
import { useCourses } from '@/core/features/course/testing';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreEvents } from '@/core/singletons/events';
import { EVENT_MY_COURSES_UPDATED } from '../constants';
import { CoreCourses } from '../services/courses';
import type { CoreCoursesCardCourse } from '../types';
import { CoreCoursesComponentsModule } from './components.module';
import { CoreCoursesCourseListItemComponent } from './course-list-item/course-list-item';
import { CoreCoursesCourseProgressComponent } from './course-progress/course-progress';

const { DOWNLOADED, DOWNLOADING, NOT_DOWNLOADED } = CoreConstants;
/**
 * Course ids on the demo site: the user is enrolled in 2, which has progress to show, but not in
 * 4.
 */
const BRIDGES = 2;
const NIGHT = 4;
let demoSite: DemoSite, site: CoreSite, dialogs: CoreDomUtilsProvider;

beforeEach(async () => {
  TestBed.configureTestingModule({ imports: [CoreCoursesComponentsModule] });
  ({ demoSite, site } = await useCourses());
  dialogs = TestBed.inject(CoreDomUtilsProvider);
});

type Inputs = Partial<Pick<CoreCoursesCourseListItemComponent, 'layout' | 'showDownload'>>;

async function show(
  course: CoreCoursesCardCourse,
  inputs: Inputs = {},
): Promise<ComponentFixture<CoreCoursesCourseListItemComponent>> {
  const fixture = TestBed.createComponent(CoreCoursesCourseListItemComponent);
  // The inputs have to be set before the first change detection, because ngOnInit reads the course
  // and the layout. Unlike a plain assignment, setInput also applies the input transforms and
  // leads to ngOnChanges.
  Object.entries({ course, ...inputs }).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
  fixture.autoDetectChanges();
  await fixture.whenStable();
  return fixture;
}

const find = ({ nativeElement }: ComponentFixture<unknown>, selector: string): HTMLElement | null =>
  (nativeElement as HTMLElement).querySelector(selector);

test('finds out whether the user is in a course, and opens it or what he may see', async () => {
  const open = vi.spyOn(TestBed.inject(CoreCourseHelperProvider), 'openCourse').mockResolvedValue();
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  const [own, other] = await Promise.all([BRIDGES, NIGHT].map((id) => CoreCourses.getCourseByField('id', id)));

  const card = await show(own);
  // isEnrolled is false until ngOnInit has settled it, so a click before the progress bar appears
  // would lead to the summary page instead.
  await vi.waitFor(() => expect(find(card, 'core-progress-bar')).toBeTruthy());
  find(card, 'button')!.click();
  // The card merges the data of an enrolled course into the object it was given, so `own` still
  // matches what is passed on.
  expect(open).toHaveBeenCalledWith(own, { params: { isGuest: false } });

  const otherCard = await show(other);
  await vi.waitFor(() => expect(find(otherCard, '.core-course-enrolment')).toBeTruthy());
  find(otherCard, 'button')!.click();
  expect(navigate).toHaveBeenCalledWith('/course/4/summary', { params: { course: other } });
});

test('follows the download of its course', async () => {
  const course = await CoreCourses.getUserCourse(BRIDGES);
  const restore = vi.spyOn(TestBed.inject(CoreCourseProvider), 'setCoursePreviousStatus');
  // Two statuses in a row, so that DOWNLOADED is the one to return to. The card finds DOWNLOADING
  // but no running download, asks for the previous status, and gets DOWNLOADED through the status
  // event.
  await CoreCourse.setCourseStatus(BRIDGES, DOWNLOADED);
  await CoreCourse.setCourseStatus(BRIDGES, DOWNLOADING); // the app was closed during the download
  // The default layout has no options menu, so the card follows the status right away. With a
  // menu, it would wait until that is opened.
  const card = await show(course, { showDownload: true });
  await vi.waitFor(() => expect(card.componentInstance.courseStatus).toBe(DOWNLOADED));
  expect(restore.mock.calls).toEqual([[BRIDGES]]);
  await vi.waitFor(() => expect(find(card, '.item-heading ion-icon[name=fam-cloud-done]')).toBeTruthy());

  // Reaches the card as an event with course id -1, which it accepts besides its own id 2.
  await CoreCourse.clearAllCoursesStatus();
  await vi.waitFor(() => expect(find(card, 'core-download-refresh ion-icon[name=fas-cloud-arrow-down]')).toBeTruthy());
  expect(card.componentInstance.courseStatus).toBe(NOT_DOWNLOADED);
});

test('tells of a failed download only while it is on the screen', async () => {
  const card = await show(await CoreCourses.getUserCourse(BRIDGES), { showDownload: true });
  const tell = vi.spyOn(dialogs, 'showErrorModalDefault').mockResolvedValue(null);
  vi.spyOn(TestBed.inject(CoreCourseHelperProvider), 'confirmAndPrefetchCourse').mockRejectedValue(new Error('Full'));
  await card.componentInstance.prefetchCourse();
  // Sets isDestroyed in the card. The second download fails like the first, but showError then
  // stays silent, so two failures give one dialog.
  card.destroy();
  await card.componentInstance.prefetchCourse();
  expect(tell).toHaveBeenCalledTimes(1);
});

test('does what is chosen in the menu of a course', async () => {
  const course = await CoreCourses.getUserCourse(BRIDGES);
  const updates = vi.fn();
  const card = await show(course, { layout: 'card', showDownload: true });
  const choose = vi.spyOn(dialogs, 'openPopover');
  const tell = vi.spyOn(dialogs, 'showErrorModalDefault').mockResolvedValue(null);
  const remove = vi.spyOn(TestBed.inject(CoreCourseHelperProvider), 'deleteCourseFiles');
  CoreEvents.on(EVENT_MY_COURSES_UPDATED, ({ state, value }) => updates(state, value), site.getId());
  // Each round answers the popover once. `undefined` is a menu closed without a choice, and
  // "delete" is ignored because the course's status is neither DOWNLOADED nor OUTDATED. The other
  // four choices each send one update, in this order.
  for (const option of ['hide', 'favourite', 'delete', undefined, 'show', 'unfavourite']) {
    choose.mockResolvedValueOnce(option);
    await card.componentInstance.showCourseOptionsMenu(new Event('click'));
  }
  expect(updates.mock.calls).toEqual([
    ['hidden', true],
    ['favourite', true],
    ['hidden', false],
    ['favourite', false],
  ]);
  // no data of the course are stored, so there is nothing to delete
  expect(remove).not.toHaveBeenCalled();
  // The preference name ends with the course id, 2. Hiding stores '1', while showing passes no
  // value.
  expect(
    demoSite.received
      .filter(({ name }) => name === 'core_user_update_user_preferences')
      .map(({ params }) => params['preferences']),
  ).toMatchObject([
    [{ type: 'block_myoverview_hidden_course_2', value: '1' }],
    [{ type: 'block_myoverview_hidden_course_2' }],
  ]);

  // Without a connection the change fails before `course.hidden` is set, so it keeps the false
  // from "show" above. No fifth update is sent, and the spinner is switched off despite the error.
  demoSite.offline = true;
  await card.componentInstance.setCourseHidden(true);
  expect([
    course.hidden,
    card.componentInstance.showSpinner,
    tell.mock.lastCall?.[1],
    updates.mock.calls.length,
  ]).toEqual([false, false, 'Error changing course visibility.', 4]);
});

test('the other card shows the progress of a course, if there is some', async () => {
  const fixture = TestBed.createComponent(CoreCoursesCourseProgressComponent);
  const course = await CoreCourses.getUserCourse(BRIDGES);
  fixture.componentRef.setInput('course', { ...course, progress: 0 });
  fixture.componentRef.setInput('showAll', true);
  fixture.autoDetectChanges();
  // The menu icon proves that the card has been rendered, so the missing progress bar below isn't
  // just a matter of timing.
  await vi.waitFor(() => expect(find(fixture, 'ion-icon[name=ellipsis-vertical]')).toBeTruthy());
  expect(find(fixture, 'core-progress-bar')).toBeNull();
  // ngOnChanges needs a new object to notice the change. Progress 0 was turned into -1, which
  // hides the bar, whereas 1 is kept.
  fixture.componentRef.setInput('course', { ...course, progress: 1, isfavourite: undefined });
  await vi.waitFor(() => expect(find(fixture, 'core-progress-bar')).toBeTruthy());
});
