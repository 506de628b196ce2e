import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { installPlugins } from '../../../../../demo-site/data/siteplugins';
import type { DemoSite } from '../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { modulesOf } from '@/core/features/course/testing';
import { CoreAppProvider } from '@/core/services/app';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import { CoreSitePluginsModulePrefetchHandler } from '../classes/handlers/module-prefetch-handler';
import { addPlugin } from '../testing';
import { CoreSitePlugins, CoreSitePluginsProvider, readInTime } from './siteplugins';

const BRIDGES = 2;
const TOLL_HOUSE = 246;
let demoSite: DemoSite, site: CoreSite;

beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite());
});

it('lists the plugins that are switched on and add something, also without a connection', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const handlers = { view: { delegate: 'CoreMainMenuDelegate' } };
  addPlugin(demoSite, { component: 'local_good', handlers });
  addPlugin(demoSite, { component: 'local_off', handlers });
  addPlugin(demoSite, { component: 'local_empty' });
  const { read } = site;
  vi.spyOn(site, 'read').mockImplementation(async (name, ...params) => {
    const answer = (await read.call(site, name, ...params)) as { plugins: object[] };
    return {
      plugins: [...answer.plugins, { component: 'local_broken', addon: 'broken', handlers: '{"view":' }],
    } as never;
  });
  vi.spyOn(site, 'isFeatureDisabled').mockImplementation((name) => name === 'sitePlugin_local_off_local_off');

  const listed = async (): Promise<string[]> => (await CoreSitePlugins.getPlugins()).map(({ component }) => component);
  expect(await listed()).toEqual(['local_good']);
  playConnection('none');
  expect(await listed()).toEqual(['local_good']);
});

it('asks a method for content, and tells it about the app', async () => {
  const received: object[] = [];
  addPlugin(demoSite, {
    component: 'local_x',
    methods: {
      view: (args) => {
        received.push(args);
        return { otherdata: { list: [1, { a: 2 }], word: 'plain', broken: '{no' } };
      },
    },
  });
  const { app_id: appid, versionname } = CoreConstants.CONFIG;
  const content = await CoreSitePlugins.getContent('local_x', 'view', {
    userid: 7,
    appid: 'x',
    courseid: 2,
    nothing: undefined,
    none: null,
    warnings: [],
    found: { a: 1 },
  });
  expect(received).toEqual([
    expect.objectContaining({
      userid: '7',
      appid,
      appversionname: versionname,
      courseid: '2',
      applang: 'en_us',
      appismobile: 'true',
      appplatform: 'android',
      warnings: '[]',
      found: '{"a":1}',
    }),
  ]);
  expect([received[0]].filter((args) => 'nothing' in args || 'none' in args)).toEqual([]);
  expect(content.otherdata).toEqual({ list: [1, { a: 2 }], word: 'plain', broken: '{no' });

  await CoreSitePlugins.getContent('local_x', 'view', {
    found: { a: 1 },
    warnings: [],
    none: null,
    courseid: 2,
    appid: 'x',
    userid: 7,
  });
  expect(received.length).toBe(1);
});

it.each<[unknown, object]>([
  [undefined, { a: 1 }],
  [['b'], { a: 1, b: '{"c":1}' }],
  ['', { a: 1, b: '{"c":1}', d: 'x', e: null }],
  [false, { a: 1, b: '{"c":1}', d: 'x', e: null }],
])('adds other data to arguments: %o', (use, expected) => {
  const args = { a: 1 };
  expect(CoreSitePlugins.loadOtherDataInArgs(args, { b: { c: 1 }, d: 'x', e: null }, use)).toEqual(expected);
  expect(args).toEqual({ a: 1 });
});

it('knows for which courses and users a handler is', async () => {
  const { isHandlerEnabledForCourse: forCourse, isHandlerEnabledForUser: forUser } = CoreSitePlugins;
  const own = site.getUserId();
  expect(
    await Promise.all([
      forCourse(BRIDGES),
      forCourse(999),
      forCourse(999, false),
      forCourse(999, false, { courses: [999] }),
      forCourse(BRIDGES, false, { courses: [999] }),
      forCourse(BRIDGES, undefined, { courses: [BRIDGES] }),
    ]),
  ).toEqual([true, false, true, true, false, true]);
  expect([
    forUser(999),
    forUser(own, true),
    forUser(999, true),
    forUser(999, false, { users: [999] }),
    forUser(own, false, { users: [999] }),
  ]).toEqual([true, true, false, true, false]);
});

it('brings to the device what an activity needs there, and its page can have it read anew', async () => {
  installPlugins(demoSite);
  const [module] = await modulesOf(BRIDGES, 'escaperoom');
  const schema = { offlinefunctions: { view_room: [], core_course_get_courses_by_field: ['field', 'courseids'] } };
  const handler = new CoreSitePluginsModulePrefetchHandler(
    'mod_escaperoom',
    'mod_escaperoom_room',
    'escaperoom',
    schema,
  );
  const callWS = vi.spyOn(site, 'read').mockName('read');
  vi.spyOn(site, 'wsAvailable').mockImplementation((name) => name !== 'view_room');
  demoSite.failNext('x', { functionName: 'core_course_get_courses_by_field' }); // which has no such parameter
  await expect(handler.download(module, BRIDGES)).rejects.toThrow();
  expect(callWS.mock.calls.find(([name]) => name === 'core_course_get_courses_by_field')?.[1]).toEqual({
    courseids: [BRIDGES],
  });

  const plain = new CoreSitePluginsModulePrefetchHandler('mod_escaperoom', 'mod_escaperoom_room', 'escaperoom', {
    offlinefunctions: { view_room: [] },
  });
  await plain.download(module, BRIDGES);
  const args = { courseid: BRIDGES, cmid: TOLL_HOUSE };
  const escapers = async (): Promise<number> =>
    ((await CoreSitePlugins.getContent('mod_escaperoom', 'view_room', args)).otherdata['room'] as { escapers: number })
      .escapers;
  expect(await escapers()).toBe(0);
  await CoreSitePlugins.callWS('mod_escaperoom_try_code', { cmid: TOLL_HOUSE, code: '1849' });
  await CoreSitePlugins.invalidateContent('mod_escaperoom', 'view_room', args);
  expect(await escapers()).toBe(1);
  playConnection('none');
  const appProvider = TestBed.inject(CoreAppProvider);
  vi.spyOn(appProvider, 'isWide').mockReturnValue(!appProvider.isWide()); // plugins are told whether the screen is wide
  expect(await escapers()).toBe(1);
});

it('has a downloaded answer of a web service read anew when a template wants it', async () => {
  const name = 'core_course_get_courses_by_field';
  const params = { field: 'id', value: '2' };
  await CoreSitePlugins.prefetchFunctions(
    'mod_x',
    { ...params, cmid: 5 },
    { offlinefunctions: { [name]: ['field', 'value'] } },
  );
  await CoreSitePlugins.callWS(name, params);
  await CoreSitePlugins.invalidateCallWS(name, params);
  await CoreSitePlugins.callWS(name, params);
  expect(demoSite.received.filter((call) => call.name === name).length).toBe(2);
});

it('does not hold up the app when a plugin is slow', async () => {
  const never = new Promise<string>(() => undefined);
  const read = readInTime(({ forceOffline }) => (forceOffline ? Promise.resolve('last answer') : never));
  expect(await read).toBe('last answer');

  const plugins = TestBed.runInInjectionContext(() => new CoreSitePluginsProvider());
  expect(await plugins.giveTimeToFetchPlugins()).toBe(true); // no plugins are expected
  plugins.expectPlugins();
  expect(await plugins.giveTimeToFetchPlugins()).toBe(false);
  const start = Date.now();
  // the time is only given once
  expect([await plugins.giveTimeToFetchPlugins(), Date.now() - start < 1000]).toEqual([false, true]);
  plugins.setPluginsFetched();
  expect(await plugins.giveTimeToFetchPlugins()).toBe(true);
});
