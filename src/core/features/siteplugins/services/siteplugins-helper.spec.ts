import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { installedPlugins, installPlugins, type SitePlugin } from '../../../../../demo-site/data/siteplugins';
import type { DemoSite } from '../../../../../demo-site/site';
import { AddonModAssignSubmissionDelegate } from '@/addons/mod/assign/services/submission-delegate';
import { AddonModQuizAccessRuleDelegate } from '@/addons/mod/quiz/services/access-rules-delegate';
import { CoreBlockDelegate } from '@/core/features/block/services/block-delegate';
import { loadCompiler } from '@/core/features/compile/testing';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreCourseFormatDelegate } from '@/core/features/course/services/course-format-delegate';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import {
  CoreCourseOptionsDelegate,
  CoreCourseOptionsDelegateService,
} from '@/core/features/course/services/course-options-delegate';
import { CoreEnrolAction, CoreEnrolDelegate } from '@/core/features/enrol/services/enrol-delegate';
import { CoreMainMenuDelegate } from '@/core/features/mainmenu/services/mainmenu-delegate';
import { CoreQuestionDelegate } from '@/core/features/question/services/question-delegate';
import { EVENT_MY_COURSES_CHANGED } from '@/core/features/courses/constants';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import { addPlugin } from '../testing';
import type { CoreSitePluginsPlugin } from '../types';
import { CoreSitePlugins } from './siteplugins';
import { CoreSitePluginsHelper } from './siteplugins-helper';

const BRIDGES = 2;
let demoSite: DemoSite;

loadCompiler();

beforeEach(async () => {
  ({ demoSite } = await useLoggedInSite());
  document.head.querySelectorAll('style[id^="siteplugin-"]').forEach((element) => element.remove());
});

async function load(): Promise<void> {
  try {
    await CoreSitePluginsHelper.loadSitePlugins(await CoreSitePlugins.getPlugins());
  } finally {
    CoreEvents.trigger(CoreEvents.SITE_PLUGINS_LOADED, {}, CoreSites.getCurrentSiteId());
  }
}

it('brings what plugins declare to all parts of the app', async () => {
  // the delegates only take handlers after this
  [CoreMainMenuDelegate, CoreCourseOptionsDelegate].forEach((delegate) => void delegate.whenHandlersUpdated());
  installPlugins(demoSite);
  await load();
  const handlers = demoSite.state(installedPlugins).flatMap((plugin) => Object.keys(plugin.handlers));
  expect(CoreSitePlugins.getCurrentSitePluginList().length).toBe(handlers.length);

  await CoreMainMenuDelegate.whenHandlersUpdated();
  const menu = (await CoreMainMenuDelegate.getHandlersWhenLoaded()).find(({ name }) => name === 'mod_escaperoom_menu');
  expect(menu).toMatchObject({
    page: 'siteplugins/content/mod_escaperoom/view_list/0',
    priority: 10,
    onlyInMore: true,
  });
  expect(Translate.instant(menu!.title)).toBe('Escape rooms');
  const tabs = await CoreCourseOptionsDelegate.getHandlersToDisplay({ id: BRIDGES });
  expect(tabs.map(({ data }) => data.page)).toContain('siteplugins/mod_escaperoom_ranking');
  expect((await CoreCourseOptionsDelegate.getHandlersToDisplay({ id: 3 })).map(({ name }) => name)).not.toContain(
    'mod_escaperoom_ranking',
  );

  await Promise.all(
    [CoreCourseModuleDelegate, CoreBlockDelegate, CoreCourseFormatDelegate, CoreQuestionDelegate].map((delegate) =>
      delegate.whenHandlersUpdated(),
    ),
  );
  expect([
    CoreCourseModuleDelegate.getHandlerName('escaperoom'),
    CoreBlockDelegate.getHandlerName('riddle'),
    CoreCourseFormatDelegate.getHandlerName('trail'),
    CoreQuestionDelegate.getHandlerName('qtype_slider'),
    CoreEnrolDelegate.getEnrolmentAction('invitation'),
  ]).toEqual([
    'mod_escaperoom_room',
    'mod_escaperoom_block',
    'mod_escaperoom_trail',
    'local_parts_question',
    CoreEnrolAction.SELF,
  ]);
  expect(await AddonModQuizAccessRuleDelegate.isPreflightCheckRequiredForRule('quizaccess_proctor', {} as never)).toBe(
    true,
  );
  expect(await AddonModAssignSubmissionDelegate.isPluginSupportedForEdit('sketch')).toBe(true); // its script says so
  expect([...document.head.querySelectorAll('style[id^="siteplugin-"]')].map(({ id }) => id)).toEqual([
    'siteplugin-mod_escaperoom_room',
  ]);
});

it("names the list of a plugin's activities as the plugin does", async () => {
  installPlugins(demoSite);
  await load();
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  const [link] = await CoreContentLinksDelegate.getActionsFor(`${demoSite.url}/mod/escaperoom/index.php?id=${BRIDGES}`);
  await link.action(CoreSites.getCurrentSiteId());
  expect(navigate.mock.lastCall?.[1]?.params).toEqual({ modName: 'escaperoom', title: 'Escape room' });
});

it('starts with the last answer of a slow plugin, and goes on with the new one', async () => {
  const answer = { javascript: '({ version: 1 })' };
  const { component } = addPlugin(demoSite, { component: 'local_x', methods: { prepare: () => answer } });
  const prepare = () =>
    CoreSitePluginsHelper.executeHandlerInit(
      { component, addon: 'x' } as CoreSitePluginsPlugin,
      { init: 'prepare' },
      true,
    );
  await prepare();
  answer.javascript = '({ version: 2 })';
  demoSite.delay = 2500;
  const content = await prepare();
  expect(content?.jsResult).toEqual({ version: 1 });
  await vi.waitFor(() => expect(content?.jsResult).toEqual({ version: 2 }));
});

it('goes on without a handler that fails, that has changed its mind, or that lacks what it takes', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const displaydata = { title: 'pluginname' };
  const delegate = 'CoreMainMenuDelegate';
  const methods: SitePlugin['methods'] = {
    off: () => ({ javascript: 'this.HANDLER_DISABLED' }),
    enrol: () => ({ javascript: '({ canAccess: function() {} })' }),
  };
  addPlugin(demoSite, {
    component: 'local_x',
    methods,
    handlers: {
      broken: { delegate, displaydata, init: 'missing' },
      off: { delegate, displaydata, init: 'off', method: 'view' },
      bare: { delegate: 'CoreCourseModuleDelegate', method: 'view' },
      unknown: { delegate: 'toString' },
      guest: { delegate: 'CoreEnrolDelegate', enrolmentAction: 'guest', method: 'enrol' },
      good: { delegate, displaydata, method: 'view' },
    },
  });
  await expect(load()).rejects.toThrow('Error executing init method missing: ');
  await expect(CoreSitePlugins.sitePluginLoaded('local_x')).rejects.toThrow();
  expect(
    ['broken', 'off', 'bare', 'unknown', 'guest', 'good'].filter((name) =>
      CoreSitePlugins.getSitePluginHandler(`local_x_${name}`),
    ),
  ).toEqual(['good']);
  const warnings = warn.mock.calls.map(String).join();
  expect(warnings).toContain('Handler disabled by init function');
  expect(warnings).toContain("doesn't provide displaydata");
});

it('keeps style sheets in the order of their names, with the version in their address', async () => {
  for (const [name, file] of [
    ['b', 'b.css'],
    ['a', 'a.css?size=1'],
  ]) {
    demoSite.files.add(`/1/core/x/0/${name}.css`, `.${name} { color: red }`);
    addPlugin(demoSite, {
      component: `local_${name}`,
      handlers: {
        view: {
          delegate: 'CoreMainMenuDelegate',
          method: 'view',
          displaydata: {},
          styles: { url: `/pluginfile.php/1/core/x/0/${file}`, version: 3 },
        },
      },
    });
  }
  await load();
  const styles = [...document.head.querySelectorAll('style[id^="siteplugin-"]')];
  expect(styles.map(({ id, textContent }) => [id, textContent])).toEqual([
    ['siteplugin-local_a_view', '.a { color: red }'],
    ['siteplugin-local_b_view', '.b { color: red }'],
  ]);
  const urls = ['a', 'b'].map((name) =>
    CoreSitePlugins.getSitePluginHandler(`local_${name}_view`)?.handlerSchema.styles?.url?.replace(/.*\//, ''),
  );
  expect(urls).toEqual(['a.css?size=1&version=3', 'b.css?version=3']);
});

it('asks again for which courses a handler is when the user gets more', async () => {
  let courses = [BRIDGES];
  addPlugin(demoSite, {
    component: 'local_x',
    methods: { init: () => ({ restrict: { courses } }) },
    handlers: {
      tab: {
        delegate: 'CoreCourseOptionsDelegate',
        init: 'init',
        method: 'view',
        displaydata: {},
        restricttoenrolledcourses: false,
      },
    },
  });
  const register = vi.spyOn(TestBed.inject(CoreCourseOptionsDelegateService), 'registerHandler');
  await load();
  const handler = register.mock.calls[0][0];
  const isEnabled = (id: number) => handler.isEnabledForCourse(id, {} as never);
  const siteId = CoreSites.getCurrentSiteId();
  expect([await isEnabled(BRIDGES), await isEnabled(3)]).toEqual([true, false]);

  courses = [3];
  const reloaded = CoreEvents.waitUntil(CoreEvents.SITE_PLUGINS_COURSE_RESTRICT_UPDATED);
  CoreEvents.trigger(EVENT_MY_COURSES_CHANGED, { added: [], removed: [1] }, siteId);
  CoreEvents.trigger(EVENT_MY_COURSES_CHANGED, { added: [3], removed: [] }, siteId);
  expect([await isEnabled(BRIDGES), await isEnabled(3)]).toEqual([false, true]);
  await reloaded;
});
