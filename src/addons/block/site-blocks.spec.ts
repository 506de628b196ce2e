/*
 * Tests several site blocks against a demo site. Handlers are asked for their display data
 * directly, components are created through show, and the recent activities are checked through the
 * visits they leave behind. The setup before each test fills demoSite and site, which the tests
 * then use and partly change.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import type { CoreBlockBaseComponent } from '@/core/features/block/classes/base-block-component';
import type { CoreBlockHandler, CoreBlockRecord } from '@/core/features/block/types';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModuleDelegateService } from '@/core/features/course/services/course-module-delegate';
import { BRIDGES, useCourses } from '@/core/features/course/testing';
import { CoreNavigatorService } from '@/core/services/navigator';
import {
  AddonBlockActivityModulesComponent,
  AddonBlockActivityModulesComponentsModule,
} from './activitymodules/activitymodules';
import { AddonBlockCalendarUpcomingHandler } from './calendarupcoming/block-handler';
import { AddonBlockCommentsHandler } from './comments/block-handler';
import { AddonBlockGlobalSearchHandler } from './globalsearch/block-handler';
import { AddonBlockGlossaryRandomHandler } from './glossaryrandom/block-handler';
import { AddonBlockRecentlyAccessedItems } from './recentlyaccesseditems/services/recentlyaccesseditems';
import { AddonBlockSearchForumsHandler } from './searchforums/block-handler';
import { AddonBlockSiteMainMenuComponent, AddonBlockSiteMainMenuComponentsModule } from './sitemainmenu/sitemainmenu';

/**
 * Id of the course that stands for the site home.
 */
const SITE_HOME = 1;
let demoSite: DemoSite, site: CoreSite;
beforeEach(async () => {
  // TestBed takes no more configuration once something has been injected, so the modules are
  // declared before the courses are set up.
  TestBed.configureTestingModule({
    imports: [AddonBlockActivityModulesComponentsModule, AddonBlockSiteMainMenuComponentsModule],
  });
  ({ demoSite, site } = await useCourses());
});

/**
 * Creates a component, gives it its inputs and waits until it is ready, so that a test can read
 * what it loaded.
 */
async function show<T extends CoreBlockBaseComponent>(
  component: new () => T,
  inputs: Partial<CoreBlockBaseComponent>,
): Promise<T> {
  const fixture = TestBed.createComponent(component);
  // The inputs are set before change detection starts, so they are already there when ngOnInit
  // runs. Setting them directly does not call ngOnChanges.
  Object.assign(fixture.componentInstance, inputs);
  fixture.autoDetectChanges();
  await fixture.componentInstance.ready();
  return fixture.componentInstance;
}

test('links and titles depend on where the block stands', async () => {
  // Reduces display data to title, link and parameters, so that one table can hold the
  // expectations for different handlers.
  const ask = async (
    handler: CoreBlockHandler,
    contextLevel: string,
    id: number,
    contents?: CoreBlockRecord['contents'],
  ): Promise<unknown[]> => {
    const data = await handler.getDisplayData({ name: handler.blockName, contents }, contextLevel, id);
    // The common prefix is cut off to keep the table short: "addon.block_comments.pluginname"
    // becomes "comments.pluginname", and "core.search" stays as it is. A handler that offers
    // nothing gives an empty list.
    return data ? [data.title.replace('addon.block_', ''), data.link, data.linkParams] : [];
  };
  // Promise.all keeps the order, so each expected row belongs to the call at the same position.
  // The pairs show the effect of the context: the calendar gets no courseId on the site home but
  // does in course 7, and the forum search gives nothing outside a course.
  expect(
    await Promise.all([
      ask(AddonBlockCalendarUpcomingHandler, 'course', SITE_HOME),
      ask(AddonBlockCalendarUpcomingHandler, 'course', 7),
      ask(AddonBlockGlobalSearchHandler, 'user', 3),
      ask(AddonBlockGlobalSearchHandler, 'course', 7),
      ask(AddonBlockSearchForumsHandler, 'user', 3),
      ask(AddonBlockSearchForumsHandler, 'course', 7),
      ask(AddonBlockCommentsHandler, 'course', 7),
      ask(AddonBlockGlossaryRandomHandler, 'course', 7, { title: 'Word of the day' }),
    ]),
  ).toEqual([
    ['calendarupcoming.pluginname', 'calendar', { upcoming: true }],
    ['calendarupcoming.pluginname', 'calendar', { upcoming: true, courseId: 7 }],
    ['globalsearch.pluginname', 'search', {}],
    ['core.search', 'search', { courseId: 7 }],
    [],
    ['searchforums.pluginname', 'forum/search', { courseId: 7 }],
    ['comments.pluginname', 'comments/course/7/block_comments/0', { area: 'page_comments' }],
    ['Word of the day', undefined, undefined],
  ]);
});

test('lists the types of activities that the user can open, with all resources as one', async () => {
  const { FEATURE_MOD_ARCHETYPE, MOD_ARCHETYPE_RESOURCE } = CoreConstants;
  // These types are reported as resources by the mock below, so the block should gather them in
  // one entry.
  const resources = ['book', 'page', 'resource', 'folder', 'url', 'imscp'];
  // Only the question about the archetype of these types gets a special answer. Any other question
  // gets the default that the caller passed in, and the cast satisfies the generic return type.
  vi.spyOn(TestBed.inject(CoreCourseModuleDelegateService), 'supportsFeature').mockImplementation(
    (type, feature, otherwise) =>
      (feature === FEATURE_MOD_ARCHETYPE && resources.includes(type) ? MOD_ARCHETYPE_RESOURCE : otherwise) as never,
  );
  // Navigation is replaced, so the test can look at the target without leaving the page.
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);

  const { entries } = await show(AddonBlockActivityModulesComponent, { contextLevel: 'course', instanceId: BRIDGES });
  const names = entries.map(({ name }) => name);
  // The names are compared with a sorted copy, because sort would otherwise change the list under
  // test as well.
  expect(names).toEqual([...names].sort((a, b) => a.localeCompare(b)));
  expect(entries.map(({ modName }) => modName)).toEqual(expect.arrayContaining(['resources', 'quiz', 'forum']));
  // The negation holds only when no entry matches the pattern, so neither "page", which belongs to
  // the resources, nor "label" may be listed.
  expect(entries.map(({ modName }) => modName)).not.toEqual(
    expect.arrayContaining([expect.stringMatching(/^(page|label)$/)]),
  );

  // The instance id is that of a course on purpose. In a user context it must not be taken for
  // one, so the link below has to lead to course 1, the site home.
  const dashboard = await show(AddonBlockActivityModulesComponent, { contextLevel: 'user', instanceId: BRIDGES });
  await dashboard.gotoCoureListModType(dashboard.entries.find(({ modName }) => modName === 'resources')!);
  expect(navigate.mock.calls).toEqual([
    ['course/1/list-mod-type', { params: { modName: 'resources', title: expect.any(String) as string } }],
  ]);
});

test('the main menu leaves out the news that the front page shows itself', async () => {
  // With a second activity in the main section, the test can tell that only the news is left out
  // and the rest stays.
  demoSite.courses
    .find(({ id }) => id === SITE_HOME)!
    .sections[0].modules.push({ id: 109, instance: 9, modname: 'page', name: 'Rules' });
  // Shows the menu under the given front page setting and returns the names of its activities.
  const menu = async (frontpageloggedin: string): Promise<(string | undefined)[] | undefined> => {
    demoSite.settings = { frontpageloggedin };
    // The component reads the setting from the stored config of the site. The cached answer is
    // invalidated first, then the config is read again and set on the site, or the menu would
    // still see the old setting.
    await site.invalidateConfig();
    site.setConfig(await site.getConfig());
    return (await show(AddonBlockSiteMainMenuComponent, { contextLevel: 'course' })).mainMenuBlock?.modules.map(
      ({ name }) => name,
    );
  };
  // The setting is a list of numbers separated by commas. In "2,4" there is no 0, the number for
  // the news, so the menu keeps the forum. In "2,0" there is one, so the forum goes.
  expect(await menu('2,4')).toEqual(['Site news', 'Rules']);
  expect(await menu('2,0')).toEqual(['Rules']);
});

test('remembers the visits that the site tells of, unless a later one is known', async () => {
  // Besides giving the items to compare with, this first read makes the service store their
  // visits.
  const [first, second] = await AddonBlockRecentlyAccessedItems.getRecentItems();
  expect(first).toMatchObject({
    iconTitle: expect.any(String) as string,
    iconUrl: expect.stringContaining('/') as string,
  });
  // Reads the stored times in the order first, second, with undefined for an activity that has no
  // stored visit.
  const timesOf = async (): Promise<(number | undefined)[]> => {
    const views = await CoreCourse.getCertainModulesViewed([first.cmid, second.cmid], site.getId());
    return [first, second].map(({ cmid }) => views[cmid]?.timeaccess);
  };
  // The service does not wait for its writes, so the times are polled until they arrive. They are
  // stored in milliseconds, hence the factor of 1000.
  await vi.waitFor(async () => expect(await timesOf()).toEqual([first.timeaccess * 1000, second.timeaccess * 1000]));

  const now = Date.now();
  // Stands for a later visit in the app itself, newer than the time that the site gives for the
  // first activity.
  await CoreCourse.storeModuleViewed(first.courseid, first.cmid, {
    timeaccess: now,
    sectionId: 5,
    siteId: site.getId(),
  });
  await AddonBlockRecentlyAccessedItems.getRecentItems();
  // The second read must leave the newer time of the first activity alone. The second activity
  // keeps the time from the site.
  expect(await timesOf()).toEqual([now, second.timeaccess * 1000]);
});
