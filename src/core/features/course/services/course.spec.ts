/*
 * Tests the course service against a demo site that records the requests it receives. Each test
 * starts with useCourses and then steers one of two things: playConnection sets the connection
 * that the app sees, while the offline flag of the demo site makes its requests fail even though a
 * connection seems to be there. Many tests count the received requests or the calls of the site's
 * read method, to tell stored answers from new ones. Others change data through one method and
 * read it back through another, so they also cover what the parts of the service share.
 */
import { expect, test, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection } from '@/testing/demo-site';
import { CoreCourseCompletionState, CoreCourseCompletionTracking } from '../constants';
import { BRIDGES, modulesOf, useCourses } from '../testing';
import type { CoreCourseWSModule } from '../types';
import { CoreCourse } from './course';
import { CoreCourseOffline } from './course-offline';

/**
 * The first of these is a course id, those after it are course module ids.
 */
const SITE_HOME = 1;
const FORUM = 212;
const PAGE = 211;
const QUIZ = 213;
const STEALTH = 261;
const LABEL = 202;
const UNKNOWN = 246;
const { DOWNLOADED, DOWNLOADING, NOT_DOWNLOADED, OUTDATED } = CoreConstants;

test('reads the sections of a course', async () => {
  const { demoSite } = await useCourses();
  // The second list item is only a button for a web page. It has to be gone from the text that the
  // app shows.
  demoSite.courses[1].sections[1].restriction = '<ul><li>First this</li><li data-action="showmore">Show more</li></ul>';
  const sections = await CoreCourse.getSections(BRIDGES);

  // The section -1 comes last and holds activities that are in none of the visible sections.
  expect(sections.map(({ id }) => id)).toEqual([20, 21, 22, 23, 24, 25, -1]);
  expect(sections[1].availabilityinfo).toBe('<ul><li>First this</li></ul>');
  // Course, section and the ids in the completion data are expected on the module itself, so it
  // can be used without its section.
  expect(sections[1].modules[2]).toMatchObject({
    id: QUIZ,
    course: BRIDGES,
    section: 21,
    completiondata: {
      cmid: QUIZ,
      courseId: BRIDGES,
      tracking: CoreCourseCompletionTracking.COMPLETION_TRACKING_AUTOMATIC,
    },
  });
  expect(CoreCourse.getSectionsModules(await CoreCourse.getSections(BRIDGES, true))).toEqual([]);
  expect((await CoreCourse.getSection(BRIDGES, 22)).name).toBe('Arches');
  // Though -1 is in the list above, it can't be asked for by its id. It fails with a different
  // error than the id 30, which doesn't exist.
  await expect(CoreCourse.getSection(BRIDGES, -1)).rejects.toThrow('Invalid section ID');
  await expect(CoreCourse.getSection(BRIDGES, 30)).rejects.toThrow('Unknown section');
});

test('reads all activities of a type once for the rows of a course, each of which may change its own', async () => {
  const { site } = await useCourses();
  const read = vi.spyOn(site, 'read');
  const rows = await Promise.all(
    [PAGE, PAGE, PAGE].map((id) => CoreCourse.getModule(id, BRIDGES, undefined, false, false, undefined, 'page')),
  );
  // The three calls start before the first answer has come, so they share a single read.
  expect(read).toHaveBeenCalledOnce();
  // Calling splice(0) empties the array in place and hands its items to the first row. If the rows
  // shared that array, the second one would now be empty as well.
  rows[0].contents = rows[0].contents?.splice(0);
  expect(rows[1].contents).not.toHaveLength(0);
  expect(rows[2]).toEqual(rows[1]);

  // Sharing ends with the answer: a later call reads again, which makes two.
  await CoreCourse.getModule(PAGE, BRIDGES, undefined, false, false, undefined, 'page');
  expect(read).toHaveBeenCalledTimes(2);
});

// The values are strings, so '0' counts as a number that is set and gives two sections, just as
// '1' does. Only an empty or missing value leaves one.
test.each([
  ['0', 2],
  ['1', 2],
  ['', 1],
  [undefined, 1], // this is how sites store the option
])('shows the section of the site home unless its number is %j', async (numsections, expected) => {
  const { site } = await useCourses();
  site.setConfig(numsections === undefined ? {} : { numsections });
  expect((await CoreCourse.getSections(SITE_HOME)).length).toBe(expected);
  // The option belongs to the site home, so another course keeps its seven sections.
  expect((await CoreCourse.getSections(BRIDGES)).length).toBe(7);
});

test('keeps completion data only of what is tracked', async () => {
  await useCourses();
  const module = {
    id: 7,
    name: '',
    completion: 0,
    completiondata: { state: 1, timecompleted: 5 },
  } as CoreCourseWSModule;
  // With completion 0 the data is dropped, although the module brings some along.
  expect(CoreCourse.addAdditionalModuleData(module, 5, 3).completiondata).toBeUndefined();
  // The tracking comes from the module's completion, cmid from its id 7 and courseId from the
  // argument 5.
  expect(CoreCourse.addAdditionalModuleData({ ...module, completion: 1 }, 5, 3).completiondata).toEqual({
    state: 1,
    timecompleted: 5,
    tracking: 1,
    cmid: 7,
    courseId: 5,
  });
  // The module that was passed in must stay as it was, so the additions go to a copy.
  expect(module.completiondata).toEqual({ state: 1, timecompleted: 5 });
});

test('finds one activity, wherever it stands', async () => {
  const { demoSite } = await useCourses();
  // Section 25 is asked for, but the answer names -1: an activity outside the visible sections is
  // found all the same.
  expect(await CoreCourse.getModule(STEALTH, BRIDGES, 25)).toMatchObject({
    name: 'All formulas on one page',
    section: -1,
  });
  // One request for the contents is enough, with no second one to look up the activity.
  expect(demoSite.received.map(({ name }) => name)).toEqual(['core_course_get_contents']);

  // Without a course id, the course and the section have to be found from the activity alone.
  expect(await CoreCourse.getModule(FORUM)).toMatchObject({ course: BRIDGES, section: 21 });
  // The forum is in section 21, so a search limited to 22 must fail instead of returning it from
  // elsewhere.
  await expect(CoreCourse.getModule(FORUM, BRIDGES, 22)).rejects.toThrow('This activity was not found');
  expect(await CoreCourse.getModuleBasicGradeInfo(QUIZ)).toMatchObject({ grade: 100, gradepass: '50.00' });
  expect(await CoreCourse.getModuleBasicGradeInfo(PAGE)).toBeUndefined();
});

test('finds an activity offline, however it was read before', async () => {
  const { demoSite } = await useCourses();
  // This read doesn't name the type, while the one below does. The stored answer of the first must
  // serve the second.
  await CoreCourse.getModule(PAGE, BRIDGES);
  playConnection('none');
  demoSite.offline = true;
  expect(await CoreCourse.getModule(PAGE, BRIDGES, undefined, false, false, undefined, 'page')).toMatchObject({
    id: PAGE,
  });
  // Only the page was read so far, so nothing is stored that could answer for the forum.
  await expect(CoreCourse.getModule(FORUM, BRIDGES)).rejects.toThrow();

  playConnection('wifi');
  demoSite.offline = false;
  await CoreCourse.getSections(BRIDGES, false, true); // pages read the sections in the same way
  playConnection('none');
  // The forum itself was never read alone; it comes from the stored sections.
  expect(await CoreCourse.getModule(FORUM, BRIDGES)).toMatchObject({ id: FORUM });

  playConnection('wifi');
  // when the site can't be reached, the file must not count as deleted
  demoSite.offline = true;
  // The sections come from the stored answer here, as the site no longer replies. Loading the
  // contents of the file then needs a request, which fails.
  const file = CoreCourse.getSectionsModules(await CoreCourse.getSections(BRIDGES, false, true)).find(
    ({ modname }) => modname === 'resource',
  );
  // The promise must reject, but with another message than the one for a missing activity.
  await expect(CoreCourse.loadModuleContents(file!)).rejects.not.toThrow('was not found');
});

test('reads contents when they are missing or wanted fresh', async () => {
  const { demoSite } = await useCourses();
  const [module] = await modulesOf(BRIDGES, 'resource');
  const own = [{ ...module.contents![0], filename: 'own' }];
  module.contents = own;
  // Being the very same array shows that existing contents are returned as they are. The single
  // request is the one made by modulesOf.
  expect(await CoreCourse.getModuleContents(module)).toBe(own);
  expect(demoSite.received.length).toBe(1);
  // The last argument asks for fresh contents, which replace the array on the module itself.
  await CoreCourse.loadModuleContents(module, undefined, undefined, false, true);
  expect(module.contents).toMatchObject([{ filename: 'Course guide.pdf', type: 'file' }]);
});

test("lays changes made offline over the site's completion", async () => {
  await useCourses();
  // Both are stored as not done, but only the forum is tracked manually. The quiz is completed
  // automatically.
  await Promise.all([FORUM, QUIZ].map((id) => CoreCourseOffline.markCompletedManually(id, false, BRIDGES)));
  // The last argument leaves out the offline changes, so both activities still have the state of
  // the site.
  const before = await CoreCourse.getActivitiesCompletionStatus(BRIDGES, undefined, undefined, false, false, false);
  expect([FORUM, QUIZ].map((id) => [before[id].state, before[id].offline])).toEqual([
    [1, undefined],
    [1, undefined],
  ]);
  const after = await CoreCourse.getActivitiesCompletionStatus(BRIDGES);
  // The forum takes over the stored 0 and is flagged as offline. The quiz keeps its 1, as stored
  // changes apply to manual tracking only.
  expect([FORUM, QUIZ].map((id) => [after[id].state, after[id].offline])).toEqual([
    [0, true],
    [1, undefined],
  ]);
});

test('marks an activity as done, or keeps that until the site can be told', async () => {
  const { demoSite } = await useCourses();
  const mark = (id = FORUM) => CoreCourse.markCompletedManually(id, true, BRIDGES);
  const stored = async (): Promise<number[]> =>
    (await CoreCourseOffline.getAllManualCompletions()).map(({ cmid }) => cmid);

  playConnection('none');
  expect(await mark()).toEqual({ status: true, offline: true });
  // No request was even tried, and the change is on the device.
  expect([demoSite.received.length, await stored()]).toEqual([0, [FORUM]]);

  playConnection('wifi');
  // The answer now comes from the site, so it has warnings and no offline flag. The row stored
  // before is gone.
  expect(await mark()).toEqual({ status: true, warnings: [] });
  expect(await stored()).toEqual([]);

  await expect(mark(QUIZ)).rejects.toThrow('Activity does not provide manual completion tracking');
  demoSite.module(FORUM).module.refusesCompletion = true;
  // A refusal by the site reaches the caller and leaves nothing behind, as sending the change
  // again later would not help.
  await expect(mark()).rejects.toThrow('Cannot change completion.');
  expect(await stored()).toEqual([]);

  // without a connection, this isn't known
  demoSite.offline = true;
  // The app sees a connection, but the request gets no answer. That counts as being offline, so
  // the change is stored even though the site is still set to refuse it.
  expect(await mark()).toEqual({ status: true, offline: true });
  expect(await stored()).toEqual([FORUM]);
});

test('keeps on the device what was marked as done, for when the line is gone next', async () => {
  await useCourses();
  // Reads the state of the forum in three ways, each with its own stored answer: from the
  // sections, from the completion statuses and from the activity alone.
  const states = async (): Promise<unknown[]> => {
    const sections = await CoreCourse.getSections(BRIDGES);
    const statuses = await CoreCourse.getActivitiesCompletionStatus(BRIDGES);
    const alone = await CoreCourse.getModule(FORUM, BRIDGES);
    return [CoreCourse.getSectionsModules(sections).find(({ id }) => id === FORUM), alone]
      .map((module) => module?.completiondata?.state)
      .concat(statuses[FORUM].state);
  };
  // This first round also fills the stored answers, which are all that the last round has to read
  // from.
  expect(await states()).toEqual([1, 1, 1]);
  await CoreCourse.markCompletedManually(FORUM, false, BRIDGES);
  playConnection('none');
  // All three must show the new state, though the course wasn't read again between the change and
  // the loss of the connection.
  expect(await states()).toEqual([0, 0, 0]);
});

test('has a course read again when a view may have completed something', async () => {
  const { demoSite } = await useCourses();
  const viewed = vi.fn();
  const { COMPLETION_INCOMPLETE, COMPLETION_COMPLETE } = CoreCourseCompletionState;
  const completion = { state: COMPLETION_COMPLETE, timecompleted: 0, tracking: 2, cmid: QUIZ, courseId: BRIDGES };
  CoreEvents.on(CoreEvents.COMPLETION_MODULE_VIEWED, viewed);
  await CoreCourse.getSections(BRIDGES);

  // A completed activity can't be completed by a view, so this call does nothing. Only the next
  // one leads to an event.
  CoreCourse.checkModuleCompletion(BRIDGES, completion);
  CoreCourse.checkModuleCompletion(BRIDGES, { ...completion, state: COMPLETION_INCOMPLETE });
  // The event follows once the sections are invalidated, which checkModuleCompletion doesn't wait
  // for. Exactly one call is expected.
  await vi.waitFor(() => expect(viewed.mock.calls).toEqual([[{ courseId: BRIDGES, cmId: QUIZ }]]));
  await CoreCourse.getSections(BRIDGES);
  // The second request shows that the stored sections were no longer used after the view.
  expect(demoSite.received.length).toBe(2);
});

test('knows icons, names and pages of activities', async () => {
  const { site } = await useCourses();
  // Each entry has the type, the icon sent by the site and the icon for the file type. The file
  // icon wins over all; a known type prefers the icon of the app, and an unknown one takes the
  // site's, or a general icon if there is none.
  const icons = [['quiz', 'site.svg'], ['escaperoom', 'site.svg'], ['escaperoom'], ['quiz', 'site.svg', 'pdf.svg']];
  expect(icons.map(([type, icon, mimetypeIcon]) => CoreCourse.getModuleIconSrc(type, icon, mimetypeIcon))).toEqual([
    'assets/img/mod/quiz.svg',
    'site.svg',
    'assets/img/mod/external-tool.svg',
    'pdf.svg',
  ]);
  vi.spyOn(site, 'isVersionGreaterEqualThan').mockReturnValue(false);
  expect(CoreCourse.getModuleIconSrc('quiz')).toBe('assets/img/mod_legacy/quiz.svg');

  // An unknown type falls back to the given name, or to the type itself without one.
  expect(
    [['quiz'], ['escaperoom'], ['escaperoom', 'Game']].map(([type, fallback]) =>
      CoreCourse.translateModuleName(type, fallback),
    ),
  ).toEqual(['Quiz', 'escaperoom', 'Game']);
  const modules = await modulesOf(BRIDGES);
  expect([LABEL, UNKNOWN].map((id) => CoreCourse.moduleHasView(modules.find((module) => module.id === id)!))).toEqual([
    false,
    true,
  ]);
  // An empty address gives no view, and noviewlink rules one out even when there is an address.
  expect(
    [{ url: 'x' }, { url: '' }, { url: 'x', modname: 'quiz', noviewlink: true }].map((module) =>
      CoreCourse.moduleHasView(module),
    ),
  ).toEqual([true, false, false]);
});

test('remembers how far the download of a course is', async () => {
  await useCourses();
  // The clock gives milliseconds, but the times are stored in seconds: 100000 becomes 100.
  const now = vi.spyOn(Date, 'now').mockReturnValue(100000);
  const events = vi.fn();
  CoreEvents.on(CoreEvents.COURSE_STATUS_CHANGED, ({ courseId, status }) => events(courseId, status));
  const times = async () => {
    const { status, previous, downloadTime, previousDownloadTime } = await CoreCourse.getCourseStatusData(5);
    return [status, previous, downloadTime, previousDownloadTime];
  };

  expect(await CoreCourse.getCourseStatus(5)).toBe(NOT_DOWNLOADED);
  await expect(CoreCourse.setCoursePreviousStatus(5)).rejects.toThrow('No entry found on course status table');
  // The status is set to downloaded twice on purpose. The repetition must not push out the
  // previous status, which is still the one of the running download.
  for (const status of [NOT_DOWNLOADED, DOWNLOADING, DOWNLOADED, DOWNLOADED])
    await CoreCourse.setCourseStatus(5, status);
  expect(await times()).toEqual([DOWNLOADED, DOWNLOADING, 100, 0]);

  now.mockReturnValue(200000);
  await CoreCourse.setCourseStatus(5, DOWNLOADING);
  // A new download moves the old time of 100 to the previous one and stores 200.
  expect(await times()).toEqual([DOWNLOADING, DOWNLOADED, 200, 100]);
  // Going back, as after a download that was cancelled, restores the status and its time of 100
  // together.
  expect(await CoreCourse.setCoursePreviousStatus(5)).toBe(DOWNLOADED);
  expect((await times())[2]).toBe(100);

  await CoreCourse.setCourseStatus(6, NOT_DOWNLOADED);
  await CoreCourse.setCourseStatus(7, OUTDATED);
  // Course 6 has an entry but no download. Course 7 counts, as outdated files are still on the
  // device.
  expect(await CoreCourse.getDownloadedCourseIds()).toEqual([5, 7]);
  events.mockClear();
  await CoreCourse.clearAllCoursesStatus();
  // Clearing sends one event with -1 for all courses, not one for each.
  expect([events.mock.calls, await CoreCourse.getDownloadedCourseIds()]).toEqual([[[-1, NOT_DOWNLOADED]], []]);
});

test('remembers which activities were opened', async () => {
  await useCourses();
  await CoreCourse.storeModuleViewed(5, 1, { timeaccess: 10 });
  await CoreCourse.storeModuleViewed(5, 2, { timeaccess: 30, sectionId: 3 });
  // A second view of activity 1 replaces its first, so the list below has it once.
  await CoreCourse.storeModuleViewed(5, 1, { timeaccess: 20 });
  await CoreCourse.storeModuleViewed(6, 4, { timeaccess: 40 });
  // The latest view comes first: 30 for activity 2, then 20 for activity 1, although that one was
  // stored later.
  expect((await CoreCourse.getViewedModules(5)).map(({ cmId }) => cmId)).toEqual([2, 1]);
  expect(await CoreCourse.getLastModuleViewed(5)).toMatchObject({ cmId: 2, sectionId: 3 });
  expect(await CoreCourse.getLastModuleViewed(7)).toBeUndefined();
  // Activities of several courses can be asked for at once. The unknown 9 is left out, and the
  // keys are strings, as with any object.
  expect(
    Object.entries(await CoreCourse.getCertainModulesViewed([1, 4, 9])).map(([id, { timeaccess }]) => [id, timeaccess]),
  ).toEqual([
    ['1', 20],
    ['4', 40],
  ]);
  // Without ids the result is empty, not a list of all views.
  expect(await CoreCourse.getCertainModulesViewed()).toEqual({});
});
