/*
 * Tests the pages of the settings and preferences against a demo site. Before each test, the site,
 * the routes and the databases are set up afresh; a test then logs in if it needs a user,
 * navigates, and waits for text to appear in the drawn app. Two tests create a page class directly
 * instead, as they only check its data. Spies replace the steps that would synchronise, delete,
 * ask the user or reach the clipboard.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { CoreConstants } from '@/core/constants';
import { CoreConfig } from '@/core/services/config';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreUtilsProvider } from '@/core/services/utils';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, playConnection, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { CoreSettingsAboutPage } from './pages/about/about';
import { CoreSettingsDeviceInfoPage } from './pages/device-info/device-info';
import { CoreSettingsHelperProvider } from './services/settings-helper';

/**
 * Both are replaced before each test, so the helpers below read them at the time of the call and
 * must not keep an element from an earlier test.
 */
let demoSite: DemoSite, app: HTMLElement;

// The order counts: the databases are initialised once the demo site and the pages are in place,
// and the tests log in only after that.
beforeEach(async () => {
  demoSite = await useDemoSite();
  app = usePages([
    { path: 'settings', loadChildren: async () => (await import('./settings-lazy.module')).CoreSettingsLazyModule },
    {
      path: 'preferences',
      loadChildren: async () => (await import('./settings-site-lazy.module')).CoreettingsSiteLazyModule,
    },
  ]).nativeElement as HTMLElement;
  await initializeDatabases();
});

/**
 * Tries again until the text matches, as pages load lazily and draw later. It reads the text of
 * the app's element only, not that of the whole document.
 */
const shows = (text: string | RegExp): Promise<void> => vi.waitFor(() => expect(app.textContent).toMatch(text));
/** Finds buttons by their label. Ionic moves the label to the button inside its element some time after drawing it. */
const buttons = (label: string): HTMLElement[] =>
  Array.from(app.querySelectorAll<HTMLElement>('ion-button')).filter((element) =>
    [element, element.shadowRoot?.querySelector('button')].some((owner) => owner?.getAttribute('aria-label') === label),
  );
/**
 * Undefined as long as no such button is drawn, which lets a test wait for it with `waitUntil`.
 */
const button = (label: string): HTMLElement | undefined => buttons(label)[0];

describe('the accounts', () => {
  // Leaves two accounts: the student, who is the current user, and the teacher, whose site is
  // known but logged out. The teacher's id has to be read before the second login changes the
  // current site.
  beforeEach(async () => {
    await logIn(demoSite, 'teacher');
    const { id } = CoreSites.getRequiredCurrentSite();
    await logIn(demoSite, 'student');
    await CoreSites.setSiteLoggedOut(id!);
  });

  it('can be synchronised while the connection allows it', async () => {
    const sync = vi.spyOn(TestBed.inject(CoreSettingsHelperProvider), 'synchronizeSite').mockResolvedValue();
    await CoreNavigator.navigate('/settings/sync');
    await shows(/Ada Marsh.*Tomás Ribeiro.*Log in again/s);
    // One button for two accounts: the logged-out one offers to log in again instead.
    expect(buttons('Synchronise now')).toHaveLength(1);
    button('Synchronise now')!.click();
    // Nothing is awaited after the click, so the page has to call the helper within the click
    // handler itself.
    expect(sync).toHaveBeenCalledWith(false, CoreSites.getCurrentSiteId());

    // On a cellular connection the accounts give way to a hint, until the user switches off the
    // limit to Wi-Fi.
    playConnection('cellular');
    await shows('Connect to Wi-Fi');
    expect(app.textContent).not.toContain('Ada Marsh');
    // the switch exists after Ionic has drawn it
    (await vi.waitUntil(() => app.querySelector<HTMLElement>('ion-toggle[role=switch]'))).click();
    await shows('Ada Marsh');
    // The setting is stored as a number, 0 for off. The page doesn't wait for the storing before
    // it shows the accounts, hence the polling.
    await expect.poll(() => CoreConfig.get(CoreConstants.SETTINGS_SYNC_ONLY_ON_WIFI)).toBe(0);
  });

  it("tell what they take, also when one of them can't be read", async () => {
    const helper = TestBed.inject(CoreSettingsHelperProvider);
    // Only the current site can be read; for the other, the helper fails.
    vi.spyOn(helper, 'getSiteSpaceUsage').mockImplementation(async (siteId) => {
      if (siteId !== CoreSites.getCurrentSiteId()) throw new Error();
      return { spaceUsage: 3072, cacheEntries: 4 };
    });
    // A cancelled confirmation reaches the page as a rejection. The second call succeeds and
    // leaves 1024 bytes.
    vi.spyOn(helper, 'deleteSiteStorage')
      .mockRejectedValueOnce(new Error())
      .mockResolvedValue({ spaceUsage: 1024, cacheEntries: 0 });
    await CoreNavigator.navigate('/settings/spaceusage');
    // 3072 bytes are 3 KB. The account that can't be read stays in the list without a size and
    // adds nothing to the total.
    await shows(/Ada Marsh *3 KB *TR *Tomás Ribeiro *Total *3 KB/);
    const trash = app.querySelector<HTMLElement>('ion-button[color=danger]')!;
    // the user cancels the first time
    trash.click();
    trash.click();
    // The total follows the answer of the deletion, 1024 bytes, and not the mocked usage, which
    // would still give 3 KB.
    await shows(/Total *1 KB/);
  });
});

test('the preferences list what the site has refused, until the user deletes it', async () => {
  await logIn(demoSite, 'student');
  await CoreRefusedWork.keep('Too late', ['My words']);
  await CoreNavigator.navigate('/preferences');
  await shows(/Synchronise now.*Too late.*My words/s);
  // Resolving stands for a user who confirms; cancelling would reject.
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showDeleteConfirm').mockResolvedValue(undefined);
  (await vi.waitUntil(() => button('Delete'))).click();
  await vi.waitFor(() => expect(app.textContent).not.toContain('My words'));
  // The text has left the page by now; this checks that the stored entry is gone too.
  expect(await CoreRefusedWork.getAll()).toEqual([]);
});

// Each row takes away the source that won in the row before: first the app policy of the site,
// then its general policy, until the one in the app's configuration is left.
test.each([
  [
    "of the app's own page on the site",
    { tool_mobile_apppolicy: 'https://a.example', sitepolicy: 'https://b.example' },
    'https://a.example',
  ],
  ['of the site', { sitepolicy: 'https://b.example' }, 'https://b.example'],
  ['of the app', {}, CoreConstants.CONFIG.privacypolicy],
])('the privacy policy is that %s', async (_, config, url) => {
  // The configuration is set before the page is created, as the links are read right after that.
  (await logIn(demoSite, 'student')).setConfig(config);
  expect(new CoreSettingsAboutPage().links.find(({ label }) => label.endsWith('privacypolicy'))?.url).toBe(url);
});

test('lists what the app is made of', async () => {
  await CoreNavigator.navigate('/settings/about/licenses');
  await shows(/@angular\/core *- *\d+.*Licence: MIT/s);
  await shows(/H5P core *- *in h5p-standalone.*Licence: GPL-3.0/s); // packages may contain parts of other authors
  const search = app.querySelector('ion-searchbar')!;
  search.dispatchEvent(new CustomEvent('ionInput', { detail: { value: ' MPL ' } }));
  // Waits for the filter to work first. The full list may contain the next name as well, so
  // looking for it at once would prove nothing.
  await vi.waitFor(() => expect(app.textContent).not.toContain('@angular'));
  await shows('dompurify');
});

test('tells about the device, and opens the developer options after five quick taps', async () => {
  const { BUILD } = CoreConstants;
  const { isTesting } = BUILD;
  const copy = vi.spyOn(TestBed.inject(CoreUtilsProvider), 'copyToClipboard').mockResolvedValue();
  // `BUILD` is shared by everything that runs in this process, so the old value is put back in
  // `finally`, even if a check fails.
  BUILD.isTesting = false;
  try {
    const page = TestBed.runInInjectionContext(() => new CoreSettingsDeviceInfoPage());
    await page.ngOnInit();
    // Awaits each tap, so that the count and the stored option are up to date before the next one.
    const tap = async (times: number): Promise<boolean> => {
      for (let time = 0; time < times; time++) await page.enableDevOptions();
      return page.showDevOptions;
    };
    // The entries are evaluated in order: four taps do nothing, the fifth switches the options on
    // and stores 1, and five more switch them off and delete the stored value.
    expect([
      await tap(4),
      await tap(1),
      await CoreConfig.get('showDevOptions'),
      await tap(5),
      await CoreConfig.has('showDevOptions'),
    ]).toEqual([false, true, 1, false, false]);

    page.copyInfo();
    const copied = JSON.parse(copy.mock.calls[0][0]) as object;
    expect(Object.keys(copied).slice(0, 5)).toEqual([
      'versionName',
      'versionCode',
      'compilationTime',
      'lastCommit',
      'networkStatus',
    ]);
    // No one is logged in during this test, so there is no site to tell about.
    expect(copied).not.toHaveProperty('siteId');
    // The page was created by hand, so Angular won't destroy it.
    page.ngOnDestroy();
  } finally {
    BUILD.isTesting = isTesting;
  }
});

test('switches the styles of the site off, and no others', async () => {
  const site = await logIn(demoSite, 'student');
  site.setConfig({});
  demoSite.disabledFeatures = ['A', ' B'];
  // The id ties a sheet to its site. The second one belongs to another site and has to stay as it
  // is.
  const sheets = [`mobilecssurl-${site.getId()}`, 'mobilecssurl-another'].map((id) => {
    const sheet = Object.assign(document.createElement('style'), { id, textContent: 'x{}' });
    document.head.append(sheet);
    return sheet;
  });
  await CoreNavigator.navigate('/settings/about/deviceinfo/dev');
  await shows(/Enable remote styles *1.*Disabled features *A *B/s);
  [...app.querySelectorAll('ion-toggle')].find(({ textContent }) => textContent.includes('remote'))!.click();
  // No device matches a medium called 'disabled', so the browser ignores that sheet, while the
  // empty value of the other applies everywhere.
  await vi.waitFor(() => expect(sheets.map(({ media }) => media)).toEqual(['disabled', '']));
  sheets.forEach((sheet) => sheet.remove());
});
