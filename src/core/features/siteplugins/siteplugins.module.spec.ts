/*
 * Runs the loading of site plugins and their content page against a demo site. The first test
 * follows logins: the module's login listener asks for the plugins, loads them and then lets those
 * who wait go on. The other two open the content route, once with live objects in the navigation
 * parameters and once with nothing but texts. Plugins have to be added before the login that is to
 * find them, and the databases are set up before any login.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { expect, it, vi } from 'vitest';
import { loadCompiler } from '@/core/features/compile/testing';
import { type CoreNavigationParams, CoreNavigatorService } from '@/core/services/navigator';
import { CoreEvents } from '@/core/singletons/events';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { toPageArgs } from './classes/plugin-page';
import { CoreSitePlugins } from './services/siteplugins';
import { CoreSitePluginsModule } from './siteplugins.module';
import { addPlugin } from './testing';

loadCompiler();

it('looks for plugins at each login, and lets others wait for them', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  TestBed.configureTestingModule({ imports: [CoreSitePluginsModule] });
  const demoSite = await useDemoSite();
  await initializeDatabases();
  const loaded = vi.fn();
  const handlers = { view: { delegate: 'CoreMainMenuDelegate', method: 'view', displaydata: {} } };
  CoreEvents.on(CoreEvents.SITE_PLUGINS_LOADED, loaded);

  await logIn(demoSite, 'student');
  await CoreSitePlugins.waitFetchPlugins();
  // Without plugins, the login handler returns before it triggers the event, but its `finally`
  // still resolves the promise. So the wait ends with 0 events.
  expect([loaded.mock.calls.length, CoreSitePlugins.hasSitePluginsLoaded]).toEqual([0, false]);

  addPlugin(demoSite, { component: 'local_x', handlers });
  addPlugin(demoSite, { component: 'local_broken', handlers: { view: { ...handlers.view, init: 'missing' } } });
  // Logging out puts a new promise in place of the resolved one. Without this, the wait after the
  // second login would end at once, before the plugins are loaded.
  CoreEvents.trigger(CoreEvents.LOGOUT);
  await logIn(demoSite, 'teacher');
  await CoreSitePlugins.waitFetchPlugins();
  expect([
    loaded.mock.calls.length,
    CoreSitePlugins.hasSitePluginsLoaded,
    CoreSitePlugins.sitePluginsFinishedLoading,
  ]).toEqual([1, true, true]);
  // The list has one entry per registered handler, so `local_x` with its single handler comes
  // once. `local_broken` names an init method that it doesn't have, and must not keep the other
  // from being loaded.
  expect(CoreSitePlugins.getCurrentSitePluginList().map(({ component }) => component)).toEqual(['local_x']);
});

it('passes on to a template what happens to its page, which can refuse to be left', async () => {
  const demoSite = await useDemoSite();
  const calls: string[] = [];
  addPlugin(demoSite, {
    component: 'local_x',
    methods: {
      view: () => ({ templates: { main: 'Stay {{ CONTENT_OTHERDATA.word }}' }, otherdata: { word: 'here' } }),
    },
  });
  const app = usePages([
    {
      path: 'content/:component/:method/:hash',
      loadChildren: async () => (await import('./plugin-lazy.module')).CoreSitePluginsPluginLazyModule,
    },
    { path: '**', children: [] },
  ]);
  await initializeDatabases();
  await logIn(demoSite, 'student');
  const navigator = TestBed.inject(CoreNavigatorService);
  const params: CoreNavigationParams = {
    title: 'A <b>title</b>',
    ptrEnabled: '0',
    initResult: {
      templates: [],
      otherdata: {},
      jsResult: {
        canLeave: () => {
          calls.push('canLeave');
          // The call is recorded before it is counted: lengths 1 and 2 refuse, 3 lets the page go.
          // A leave event during a refusal would add to the same list and shift this count.
          return calls.length > 2;
        },
        ionViewWillLeave: () => {
          calls.push('ionViewWillLeave');
        },
      },
    },
  };
  await navigator.navigate('/content/local_x/view/0', { params });
  const element = app.nativeElement as HTMLElement;
  await vi.waitFor(() => expect(element.textContent).toContain('Stay here'), 20_000);
  expect([
    element.querySelector('h1')?.textContent?.trim(),
    element.querySelector<HTMLIonRefresherElement>('ion-refresher')?.disabled,
  ]).toEqual(['A title', true]);

  expect([await navigator.navigate('/elsewhere'), await navigator.navigate('/elsewhere')]).toEqual([false, false]);
  expect(await navigator.navigate('/elsewhere')).toBe(true);
  expect(calls.slice(0, 3)).toEqual(['canLeave', 'canLeave', 'canLeave']);
});

it('shows the same content after a reload, when only the texts of an address are left', async () => {
  // With the module in place, the login registers the `person` handler together with its init
  // result, which `findInitResult` can find by component and method.
  TestBed.configureTestingModule({ imports: [CoreSitePluginsModule] });
  const demoSite = await useDemoSite();
  addPlugin(demoSite, {
    component: 'local_x',
    lang: { en: { title: 'Their rooms' } },
    handlers: { person: { delegate: 'CoreUserDelegate', init: 'prepare', method: 'view', displaydata: {} } },
    methods: {
      prepare: () => ({ javascript: '({ shout: function(text) { return text + "!"; } })' }),
      view: ({ userid }) => ({
        templates: { main: '{{ shout(CONTENT_OTHERDATA.user) }}' },
        otherdata: { user: `User ${userid as string}` },
      }),
    },
  });
  const app = usePages([
    {
      path: 'content/:component/:method/:hash',
      loadChildren: async () => (await import('./plugin-lazy.module')).CoreSitePluginsPluginLazyModule,
    },
  ]);
  await initializeDatabases();
  await logIn(demoSite, 'student');
  const { argsText } = toPageArgs({ userid: 5 });
  // Nothing has stored objects under these two references, so the user has to come from
  // `argsText`: 5 goes to `view`, which answers "User 5", and `shout` makes it "User 5!".
  await TestBed.inject(Router).navigate(['/content/local_x/view/0'], {
    queryParams: { title: 'plugin.local_x.title', args: 'object-ref-1', argsText, initResult: 'object-ref-2' },
  });
  const element = app.nativeElement as HTMLElement;
  await vi.waitFor(
    () => expect(element.querySelector('core-compile-html')?.textContent?.trim()).toBe('User 5!'),
    20_000,
  );
  expect(element.querySelector('h1')?.textContent?.trim()).toBe('Their rooms');
});
