/*
 * Checks the components of plugins from end to end: a test gives the demo site a plugin, loads its
 * handlers as the app does, and shows a component or asks a delegate for data. The order matters,
 * since load() reads the plugins that the demo site has at that moment, and components look up
 * their handlers when they start. One table covers the components that pass their inputs on to a
 * template. The other tests follow an activity, first on its own page and then as a row on the
 * course page. Content arrives asynchronously, so the checks poll for it.
 */
import type { Type } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { FormGroup } from '@angular/forms';
import { beforeEach, expect, it, vi } from 'vitest';
import { installPlugins } from '../../../../../demo-site/data/siteplugins';
import type { DemoSite } from '../../../../../demo-site/site';
import { AddonModAssignFeedbackDelegate } from '@/addons/mod/assign/services/feedback-delegate';
import { AddonModAssignSubmissionDelegate } from '@/addons/mod/assign/services/submission-delegate';
import { AddonModQuizAccessRuleDelegate } from '@/addons/mod/quiz/services/access-rules-delegate';
import { AddonWorkshopAssessmentStrategyDelegate } from '@/addons/mod/workshop/services/assessment-strategy-delegate';
import { loadCompiler } from '@/core/features/compile/testing';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { BRIDGES, modulesOf, useCourses } from '@/core/features/course/testing';
import { CoreQuestionBehaviourDelegate } from '@/core/features/question/services/behaviour-delegate';
import { CoreQuestionDelegate } from '@/core/features/question/services/question-delegate';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { CoreSitePlugins } from '../services/siteplugins';
import { CoreSitePluginsHelper } from '../services/siteplugins-helper';
import { addPlugin } from '../testing';
import * as components from './components.module';

/**
 * Waited for both before the plugins are loaded and after, as the delegates take up new handlers
 * asynchronously.
 */
const DELEGATES = [
  CoreQuestionDelegate,
  CoreQuestionBehaviourDelegate,
  AddonModQuizAccessRuleDelegate,
  AddonModAssignFeedbackDelegate,
  AddonModAssignSubmissionDelegate,
  AddonWorkshopAssessmentStrategyDelegate,
  CoreCourseModuleDelegate,
];
let demoSite: DemoSite;

loadCompiler();

beforeEach(async () => {
  ({ demoSite } = await useCourses());
  // the delegates only take handlers after this
  await Promise.all(DELEGATES.map((delegate) => delegate.whenHandlersUpdated()));
});

/**
 * Call this after addPlugin or installPlugins, since the plugins are read here. The event tells
 * the rest of the app that the handlers are registered, and the last wait lets the delegates
 * finish with them before a component is shown.
 */
async function load(): Promise<void> {
  await CoreSitePluginsHelper.loadSitePlugins(await CoreSitePlugins.getPlugins());
  CoreEvents.trigger(CoreEvents.SITE_PLUGINS_LOADED, {}, CoreSites.getCurrentSiteId());
  await Promise.all(DELEGATES.map((delegate) => delegate.whenHandlersUpdated()));
}

function show<T>(component: Type<T>, inputs: object): ComponentFixture<T> {
  const fixture = TestBed.createComponent(component);
  // Inputs are set on the instance before the first change detection, so ngOnInit finds them.
  // Angular does not call ngOnChanges for values set in this way.
  Object.assign(fixture.componentInstance as object, inputs);
  fixture.autoDetectChanges();
  return fixture;
}

const QUESTION = {
  question: { type: 'x' },
  component: 'c',
  componentId: 1,
  attemptId: 2,
  offlineEnabled: true,
  contextLevel: 'module',
  contextInstanceId: 3,
  courseId: 4,
  review: false,
  preferredBehaviour: 'x',
};

// The last column names the inputs that the component does not hand on to the template. A row with
// an empty list expects all of its inputs to arrive.
it.each<[delegate: string, prefix: string, component: Type<unknown>, inputs: object, missing: string[]]>([
  ['CoreQuestionDelegate', 'qtype', components.CoreSitePluginsQuestionComponent, QUESTION, []],
  [
    'CoreQuestionBehaviourDelegate',
    'qbehaviour',
    components.CoreSitePluginsQuestionBehaviourComponent,
    QUESTION,
    ['courseId', 'preferredBehaviour', 'review'],
  ],
  [
    'AddonModQuizAccessRuleDelegate',
    'quizaccess',
    components.CoreSitePluginsQuizAccessRuleComponent,
    { rule: 'quizaccess_x', quiz: {}, attempt: {}, prefetch: true, siteId: 's', form: new FormGroup({}) },
    [],
  ],
  [
    'AddonModAssignFeedbackDelegate',
    'assignfeedback',
    components.CoreSitePluginsAssignFeedbackComponent,
    { assign: {}, submission: {}, plugin: { type: 'x' }, userId: 1, configs: {}, edit: true, canEdit: true },
    [],
  ],
  [
    'AddonModAssignSubmissionDelegate',
    'assignsubmission',
    components.CoreSitePluginsAssignSubmissionComponent,
    { assign: {}, submission: {}, plugin: { type: 'x' }, configs: {}, edit: true, allowOffline: true },
    [],
  ],
  [
    'AddonWorkshopAssessmentStrategyDelegate',
    'workshopform',
    components.CoreSitePluginsWorkshopAssessmentStrategyComponent,
    {
      workshopId: 1,
      assessment: {},
      edit: true,
      selectedValues: [],
      fieldErrors: {},
      strategy: 'x',
      moduleId: 1,
      courseId: 1,
    },
    ['courseId', 'moduleId'],
  ],
  [
    'CoreUserProfileFieldDelegate',
    'profilefield',
    components.CoreSitePluginsUserProfileFieldComponent,
    { field: { type: 'x' }, signup: true, edit: true, disabled: true, form: new FormGroup({}) },
    [],
  ],
])('shows what a plugin has for the %s', async (delegate, prefix, component, inputs, missing) => {
  const names = Object.keys(inputs);
  // The script of the plugin runs with the component of the template as "this". Its componentInit
  // keeps the sorted names of those inputs that are defined there, which the template then prints.
  const script = `({
    componentInit: function() { this.given = ${JSON.stringify(names)}.filter((name) => this[name] !== undefined).sort().join(); },
  })`;
  addPlugin(demoSite, {
    component: `${prefix}_x`,
    methods: {
      part: () => ({
        templates: { main: '{{ given }} {{ CONTENT_OTHERDATA.word }}' },
        otherdata: { word: 'yes' },
        javascript: script,
      }),
    },
    handlers: { part: { delegate, method: 'part' } },
  });
  await load();
  const { nativeElement } = show(component, inputs);
  // Sorted and joined just as the script does it. For the assignment submission this gives
  // "allowOffline,assign,configs,edit,plugin,submission", and the template adds " yes" from the
  // other data.
  const expected = names
    .filter((name) => !missing.includes(name))
    .sort()
    .join();
  await vi.waitFor(() => expect((nativeElement as HTMLElement).textContent?.trim()).toBe(`${expected} yes`));
});

it('shows an activity of a plugin, and takes note that the user has seen it', async () => {
  installPlugins(demoSite);
  await load();
  const [module] = await modulesOf(BRIDGES, 'escaperoom');
  const openSummary = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'openSideModal');
  const row = await CoreCourseModuleDelegate.getModuleDataFor('escaperoom', module, BRIDGES);
  expect(row).toMatchObject({
    title: 'Locked in the toll house',
    showDownloadButton: true,
    hasCustomCmListItem: false,
  });

  const component = (await CoreCourseModuleDelegate.getMainComponent(
    { id: BRIDGES },
    module,
  )) as Type<components.CoreSitePluginsModuleIndexComponent>;
  const { nativeElement, componentInstance } = show(component, { module, courseId: BRIDGES });
  const element = nativeElement as HTMLElement;
  await vi.waitFor(() => expect(element.textContent).toContain('A coin on the sill'));
  // The view is stored once the content has loaded, and the component does not wait for that to
  // finish, so this has to poll.
  await vi.waitFor(async () => expect((await CoreCourse.getLastModuleViewed(BRIDGES))?.cmId).toBe(module.id));

  // Stands in for a user who chooses to refresh in the summary. The requests so far are dropped,
  // so a content request found below can only come from that choice.
  openSummary.mockResolvedValue({ action: 'refresh' });
  demoSite.received.length = 0;
  await componentInstance.openModuleSummary();
  expect(demoSite.received.map(({ name }) => name)).toContain('tool_mobile_get_content');
});

it('shows on the course page what a plugin answers for it, until the row goes', async () => {
  // Counts how often the plugin is asked, so the number in the title tells whether the content was
  // really requested again.
  let count = 0;
  addPlugin(demoSite, {
    component: 'mod_escaperoom',
    methods: { row: () => ({ templates: { main: `Row ${++count}` } }) },
    handlers: {
      room: { delegate: 'CoreCourseModuleDelegate', coursepagemethod: 'row', displaydata: {} },
    },
  });
  await load();
  const [module] = await modulesOf(BRIDGES, 'escaperoom');
  // Kept aside because the row empties the description of the module, as the check below expects,
  // and the last part of the test needs the text again.
  const description = module.description;
  const data = (await CoreCourseModuleDelegate.getModuleDataFor('escaperoom', module, BRIDGES, undefined, true))!;
  const update = (cmId: number, alreadyFetched?: boolean): void =>
    CoreEvents.trigger('siteplugins_update_course_content', { cmId, alreadyFetched });
  await vi.waitFor(() => expect([data.title, data.loading, module.description]).toEqual(['Row 1', false, '']));
  // Neither an event for another activity nor one that says the content was already fetched may
  // lead to a new request, so the title stays "Row 1". The plain event for this activity then
  // brings "Row 2".
  update(1);
  update(module.id, true);
  await vi.waitFor(() => expect(data.loading).toBe(false));
  expect(data.title).toBe('Row 1');
  update(module.id);
  await vi.waitFor(() => expect(data.title).toBe('Row 2'));
  // Once the row is gone, an event for its activity must not start loading again.
  data.onDestroy?.();
  update(module.id);
  expect(data.loading).toBe(false);

  // without such a method, an activity that has no page is all description
  const plain = await CoreCourseModuleDelegate.getModuleDataFor(
    'escaperoom',
    { ...module, description, noviewlink: true },
    BRIDGES,
    undefined,
    false,
  );
  expect(plain).toMatchObject({ title: description, a11yTitle: '' });
});
