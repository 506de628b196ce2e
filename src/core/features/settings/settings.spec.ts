/*
 * Tests changing the language, the list of site preferences and the general settings page. The
 * first two open an app with routes of their own through `openApp`, which ends with a logged-in
 * student; the last creates the page class directly. Much of the work goes on after a call
 * returns, so the tests poll for its result.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { RouterModule, type Routes } from '@angular/router';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { buildRoutes } from '@/core/classes/routes';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { CoreConfig } from '@/core/services/config';
import { CoreLang } from '@/core/services/lang';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreScreenService } from '@/core/services/screen';
import { CoreEvents } from '@/core/singletons/events';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, playConnection, useDemoSite, useLoggedInSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { changeLanguage } from './classes/language-change';
import { CoreSettingsGeneralPage } from './pages/general/general';
import { CoreSettingsDelegate } from './services/settings-delegate';
import { CoreSitePreferencesRoutingModule } from './settings-site-routing.module';

@Component({ template: 'Elsewhere' })
class OtherPage {}

/**
 * Searches the whole document, as alerts are drawn outside the pages. The result is null when
 * nothing matches, whatever the type says, and `waitUntil` relies on that.
 */
const find = <T extends Element = HTMLElement>(selector: string): T => document.querySelector<T>(selector)!;

/** Starts the app with these pages and a logged-in user. */
async function openApp(routes: Routes): Promise<CoreSite> {
  // Logging in comes last, as it needs the demo site and the initialised databases.
  const demoSite = await useDemoSite();
  usePages(routes);
  await initializeDatabases();
  return logIn(demoSite, 'student');
}

describe('another language', () => {
  // '/reload' is where a restart leads, and the empty path is where the app stays if the change is
  // undone. English is set first, so that there is a known language to go back to.
  beforeEach(async () => {
    await openApp([
      { path: 'reload', component: OtherPage },
      { path: '', pathMatch: 'full', component: OtherPage },
    ]);
    await CoreLang.changeCurrentLanguage('en');
  });
  // Also runs when a test fails, so faked timers don't leak into the next one.
  afterEach(() => vi.useRealTimers());

  // Starts a change from English to German and returns once the alert with the timed button is
  // open. The promise is handed back inside an object, as an async function would otherwise wait
  // for the user's answer.
  const change = async (): Promise<{ isChanged: Promise<boolean>; changed: string[] }> => {
    const isChanged = changeLanguage('de', 'en');
    const changed: string[] = [];
    CoreEvents.on(CoreEvents.LANGUAGE_CHANGED, (lang) => changed.push(lang));
    await vi.waitUntil(() => find('ion-alert .timed-button'));
    return { isChanged, changed };
  };

  it('restarts the app, also when nobody says so', async () => {
    // Only these two functions are faked. They still advance with real time, so the alert can
    // open, and the test can skip ahead.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
    const { isChanged, changed } = await change();
    // The new language already applies while the alert is waiting for an answer.
    expect(await CoreLang.getCurrentLanguage()).toBe('de');
    // Skips ten seconds per round until the countdown has run out and the app has moved on.
    await vi.waitUntil(async () => {
      await vi.advanceTimersByTimeAsync(10000);
      return CoreNavigator.isCurrent('/reload');
    });
    expect(await isChanged).toBe(true);
    expect([changed, CoreNavigator.getCurrentPath()]).toEqual([['de'], '/reload']);
  });

  it('can be undone', async () => {
    const { isChanged, changed } = await change();
    find('ion-alert .alert-button-role-cancel').click();
    expect(await isChanged).toBe(false);
    // The event is sent only for a change that stays, so listeners hear nothing of one that is
    // undone.
    expect([changed, await CoreLang.getCurrentLanguage(), CoreNavigator.getCurrentPath()]).toEqual([[], 'en', '/']);
  });
});

describe('the preferences of a site', () => {
  // Opens a path with two registered preferences and a screen of the given kind. The overrides
  // come first, as the test bed refuses them once something has been injected.
  const open = async (path: string, isTablet = false): Promise<void> => {
    TestBed.overrideProvider(CoreScreenService, {
      useValue: {
        isTablet,
        isMobile: !isTablet,
        layoutObservable: { subscribe: () => ({ unsubscribe: () => undefined }) },
      },
    });
    TestBed.configureTestingModule({
      imports: [RouterModule, CoreSitePreferencesRoutingModule.forChild([{ path: 'messages', component: OtherPage }])],
      providers: [
        buildRoutes(() => [
          {
            path: 'preferences',
            // not loaded before, as what is left of an earlier test could start the test bed meanwhile
            loadChildren: async () => (await import('./settings-site-lazy.module')).CoreettingsSiteLazyModule,
          },
          { path: '', pathMatch: 'full', component: OtherPage },
        ]),
      ],
    });
    // Needs no routes here, as `buildRoutes` above provides them.
    const site = await openApp([]);
    const isEnabled = async (): Promise<boolean> => true;
    CoreSettingsDelegate.registerHandler({
      name: 'Sound',
      isEnabled,
      getDisplayData: () => ({ title: 'Sound', toggle: vi.fn() }),
    });
    // Registered second but with a priority, so its place at the top of the list can't come from
    // the order of registration.
    CoreSettingsDelegate.registerHandler({
      name: 'Messages',
      priority: 600,
      isEnabled,
      getDisplayData: () => ({ title: 'Messages', page: 'messages' }),
    });
    // Both handlers were registered after the login. The event and the wait let the delegate take
    // them in before the page opens.
    CoreEvents.trigger(CoreEvents.SITE_UPDATED, site.getInfo()!, site.getId());
    await CoreSettingsDelegate.getHandlersWhenLoaded();
    await CoreNavigator.navigate(path);
  };
  const rows = (): string[] =>
    Array.from(document.querySelectorAll('.core-settings-handler'), (row) => row.textContent.trim());

  it('are listed by importance, and can be switched in place', async () => {
    await open('/preferences');
    await expect.poll(rows).toEqual(['Messages', 'Sound']);
    // Index 1 is 'Sound', as in the rows. `getDisplayData` creates a new mock on each call, so the
    // test has to take the one that the delegate holds.
    const { toggle } = CoreSettingsDelegate.getHandlers()[1];
    find('ion-toggle').dispatchEvent(new CustomEvent('ionChange', { detail: { checked: true } }));
    expect(toggle).toHaveBeenCalledWith(true);
    // The first row is 'Messages', which has a page and no switch.
    find('.core-settings-handler').click();
    await vi.waitUntil(() => CoreNavigator.isCurrent('/preferences/messages'));
  });

  it('open beside the list on a tablet', async () => {
    await open('/preferences', true);
    // Nobody has clicked: on a tablet the first preference with a page opens by itself.
    await vi.waitUntil(() => CoreNavigator.isCurrent('/preferences/messages'));
    expect(find('.core-settings-handler').getAttribute('aria-current')).toBe('page');
  });

  it('say when one has to connect to synchronise', async () => {
    await open('/preferences');
    const warning = (): string | undefined => find('.core-warning-item')?.textContent.trim();
    // Without this wait, the next check would also pass on a page that isn't drawn yet.
    await vi.waitUntil(() => rows().length);
    expect(warning()).toBeUndefined();
    playConnection('none');
    await expect.poll(warning).toContain('You are offline');
    playConnection('cellular');
    await expect.poll(warning).toContain('Connect to Wi-Fi');
  });
});

it('shows what the user has chosen, and stores a new choice', async () => {
  await useLoggedInSite();
  await CoreConfig.set(CoreConstants.SETTINGS_ZOOM_LEVEL, 'medium');
  const page = new CoreSettingsGeneralPage();
  // The page loads its choices after it was created, so both lists are empty at first.
  await vi.waitUntil(() => page.zoomLevels.length && page.colorSchemes.length);
  // Only the second level is selected, which is the stored 'medium'.
  expect(page.zoomLevels.map(({ style, selected }) => [style, selected])).toEqual([
    [16, false],
    [18, true],
    [19, false],
  ]);
  expect(page.languages.findIndex(({ code }) => code === 'de')).toBeLessThan(
    page.languages.findIndex(({ code }) => code === 'en'),
  );

  // The handlers read the new choice from the page's own fields, so these are set first; the event
  // carries no value.
  page.selectedZoomLevel = 'high';
  page.zoomLevelChanged(new Event('x'));
  page.richTextEditor = false;
  page.richTextEditorChanged(new Event('x'));
  // The zoom applies at once, whereas storing takes a while and is polled for. The switched-off
  // editor is stored as 0.
  expect(document.documentElement.style.getPropertyValue('--zoom-level')).toBe('120%');
  await expect.poll(() => CoreConfig.get(CoreConstants.SETTINGS_ZOOM_LEVEL)).toBe('high');
  await expect.poll(() => CoreConfig.get(CoreConstants.SETTINGS_RICH_TEXT_EDITOR)).toBe(0);
  // The style sits on the document, which outlives this test.
  document.documentElement.style.removeProperty('--zoom-level');
});
