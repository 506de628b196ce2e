/*
 * Tests how CoreCourseModuleDelegate answers for activity types with a handler and for types
 * without one. Two small handlers, for quiz and url, are registered before each test, while foo
 * stands for a type that nobody handles. Navigation is replaced by a list of recorded calls, so
 * that the tests can compare paths and parameters without opening pages. The tests go through the
 * data for display, the opening of pages, the features of a type and the types that a site has
 * switched off.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreModuleHandlerBase } from '../classes/module-base-handler';
import type { CoreCourseModuleData } from '../types';
import {
  CoreCourseModuleDelegate,
  CoreCourseModuleDelegateService,
  type CoreCourseModuleHandler,
} from './course-module-delegate';

const { FEATURE_GROUPS, FEATURE_MOD_INTRO } = CoreConstants;

/**
 * Leaves nearly everything to the base class, so the tests with quiz show what a handler gets
 * without methods of its own.
 */
class QuizHandler extends CoreModuleHandlerBase implements CoreCourseModuleHandler {
  name = 'AddonModQuiz';
  modName = 'quiz';
  override pageName = 'mod_quiz';
  supportedFeatures = { [FEATURE_GROUPS]: true };
}

/**
 * Answers for itself where the quiz handler relies on defaults. It needs its own name and modName,
 * as handlers are told apart by them.
 */
class LinkHandler extends QuizHandler {
  override name = 'AddonModUrl';
  override modName = 'url';
  /**
   * Takes precedence over the inherited supportedFeatures: groups are set to true there, but
   * undefined from here makes the delegate return the caller's default.
   */
  supportsFeature = (feature: string) => (feature === FEATURE_MOD_INTRO ? 'asked' : undefined);
  override getData = async () => ({ title: '<b>Link</b>', showDownloadButton: false });
  /**
   * Fails on purpose, to show that the delegate then gives undefined instead of passing the error
   * on.
   */
  getMainComponent = () => Promise.reject(new Error('No'));
}

/**
 * Values in the second parameter replace the defaults, even when they are undefined; that is how a
 * test gets an activity without a url.
 */
const module = (modname: string, more: Partial<CoreCourseModuleData> = {}): CoreCourseModuleData =>
  ({
    id: 42,
    name: 'Ten questions',
    modname,
    modicon: 'site.svg',
    url: 'https://demo.example/42',
    course: 5,
    ...more,
  }) as CoreCourseModuleData;

/**
 * The arguments of each navigation, in the order of the calls.
 */
let navigated: (string | object | undefined)[][];

beforeEach(async () => {
  const { site } = await useLoggedInSite();
  [new QuizHandler(), new LinkHandler()].forEach((handler) => CoreCourseModuleDelegate.registerHandler(handler));
  CoreEvents.trigger(CoreEvents.LOGIN, {}, site.getId());
  // The handlers come into use some time after the login event, so the tests must not start before
  // the delegate knows the quiz handler.
  await vi.waitFor(() => expect(CoreCourseModuleDelegate.getHandlerName('quiz')).toBe('AddonModQuiz'));
  navigated = [];
  // The new length of the list is at least 1, so each navigation reports success.
  vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockImplementation(
    async (...call) => !!navigated.push(call),
  );
});

test('shows an activity as its type wants, and opens its page', async () => {
  const data = await CoreCourseModuleDelegate.getModuleDataFor('quiz', module('quiz'), 5);
  expect(data).toMatchObject({
    icon: 'assets/img/mod/quiz.svg',
    title: 'Ten questions',
    class: 'addon-mod_quiz-handler',
    showDownloadButton: true,
  });
  await data?.action?.(new Event('click'), module('quiz'), 5, { params: { page: 2 } });
  // The path consists of the handler's pageName, the course id and the activity id. The activity
  // is added to the parameters that the caller passes, here next to page 2.
  expect(navigated).toEqual([['mod_quiz/5/42', { params: { page: 2, module: module('quiz') } }]]);

  // An activity with noviewlink has no page to open, so the count stays at the one navigation from
  // above.
  await CoreCourseModuleDelegate.openActivityPage('quiz', module('quiz', { noviewlink: true }), 5);
  expect(navigated.length).toBe(1);
  expect((await CoreCourseModuleDelegate.getModuleDataFor('url', module('url'), 5))?.showDownloadButton).toBe(false);
});

test('shows activities of unknown types, too', async () => {
  const data = await CoreCourseModuleDelegate.getModuleDataFor('foo', module('foo'), 5);
  // Must be cancelable, otherwise defaultPrevented would stay false whatever the action does.
  const click = new Event('click', { cancelable: true });
  expect(data).toMatchObject({
    icon: 'site.svg',
    class: 'core-course-default-handler core-course-module-foo-handler',
    showDownloadButton: true,
    button: { label: 'core.openinbrowser' },
  });
  // Without a handler, the click leads to a general preview page, and the button offers the
  // browser instead.
  await data?.action?.(click, module('foo'), 5);
  expect([click.defaultPrevented, navigated]).toEqual([
    true,
    [['course/5/42/module-preview', { params: { module: module('foo') } }]],
  ]);

  const open = vi.spyOn(CoreSites.getRequiredCurrentSite(), 'openInBrowserWithAutoLogin').mockResolvedValue(undefined);
  await data?.button?.action(click, module('foo'), 5);
  expect(open).toHaveBeenCalledWith('https://demo.example/42');
  // The button needs an address to open, so it is left out when the activity has none.
  expect(
    (await CoreCourseModuleDelegate.getModuleDataFor('foo', module('foo', { url: undefined }), 5))?.button,
  ).toBeUndefined();
});

test('knows what a type can do', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const ask = (type: string, feature: string) =>
    CoreCourseModuleDelegate.supportsFeature<unknown>(type, feature, 'default');
  // Each pair holds the answers for groups and intro. The caller's default appears wherever the
  // handler has no answer or the type has no handler.
  expect(['quiz', 'url', 'foo'].map((type) => [ask(type, FEATURE_GROUPS), ask(type, FEATURE_MOD_INTRO)])).toEqual([
    [true, 'default'],
    ['default', 'asked'],
    ['default', 'default'],
  ]);
  expect(['quiz', 'foo'].map((type) => CoreCourseModuleDelegate.displayRefresherInSingleActivity(type))).toEqual([
    true,
    true,
  ]);
  expect(await CoreCourseModuleDelegate.getMainComponent({ id: 5 }, module('url'))).toBeUndefined();
  expect(await CoreCourseModuleDelegate.manualCompletionAlwaysShown(module('quiz'))).toBe(false);
  // The quiz handler uses the icon of the app and ignores the one passed. For foo, the passed icon
  // is used, not the modicon of the activity, which is site.svg.
  expect(
    await Promise.all(
      ['quiz', 'foo'].map((type) => CoreCourseModuleDelegate.getModuleIconSrc(type, 'own.svg', module(type))),
    ),
  ).toEqual(['assets/img/mod/quiz.svg', 'own.svg']);
});

test('tells types that a site has switched off from unknown ones', async () => {
  const site = CoreSites.getRequiredCurrentSite();
  const isDisabled = (type: string) => CoreCourseModuleDelegate.isModuleDisabledInSite(type);
  expect(['quiz', 'foo'].map(isDisabled)).toEqual([false, false]);
  // The setting names the handler, AddonModQuiz, and not the type quiz. The link handler inherits
  // from the quiz handler but stays enabled, because its name differs.
  site.setConfig({ tool_mobile_disabledfeatures: 'CoreCourseModuleDelegate_AddonModQuiz' });
  // An unknown type doesn't count as switched off, so callers can treat the two cases differently.
  expect(['quiz', 'url', 'foo'].map(isDisabled)).toEqual([true, false, false]);
  expect(await CoreCourseModuleDelegate.isModuleDisabled('quiz', site.getId())).toBe(true);
  // Even without a current site, quiz is still reported as switched off and foo is not.
  CoreSites.unsetCurrentSite();
  expect(
    ['quiz', 'foo'].map((type) => TestBed.inject(CoreCourseModuleDelegateService).isModuleDisabledInSite(type)),
  ).toEqual([true, false]);
});
