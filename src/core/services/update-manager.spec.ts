/*
 * Runs the update step on stored configuration values and checks what it has changed. The version
 * applied last and the app's version code decide together which changes are made, so the tests set
 * these before `initialize`. Moving tokens is replaced by a mock whose calls are counted, while
 * the zoom level and the applied version are read back from storage.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CORE_H5P_SCHEMA } from '@/core/features/h5p/services/database';
import { CoreApp } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { CoreSites, CoreSitesProvider } from '@/core/services/sites';
import { CoreUpdateManager, CoreUpdateManagerProvider } from '@/core/services/update-manager';
import { useLoggedInSite } from '@/testing/demo-site';

const { VERSION_APPLIED } = CoreUpdateManagerProvider;
const { SETTINGS_ZOOM_LEVEL, CONFIG } = CoreConstants;
/**
 * Read before a test changes the shared configuration, so that the original values can be put
 * back.
 */
const { versioncode, sites } = CONFIG;
let moveTokens: ReturnType<typeof vi.fn>;

beforeEach(async () => {
  await useLoggedInSite('student', { schemas: [CORE_H5P_SCHEMA] });
  CONFIG.versioncode = 43100;
  moveTokens = vi.spyOn(TestBed.inject(CoreSitesProvider), 'moveTokensToSecureStorage').mockResolvedValue();
});

afterEach(() => Object.assign(CONFIG, { versioncode, sites }));

// A change is made if the applied version is above 0 but below the change's own version. From
// 40000, both 41000 (zoom) and 43000 (tokens) are passed; from 41000, just the second. With 0
// nothing is converted, yet the version is stored.
it.each([
  [0, 'normal', 'normal', 0],
  [40000, 'normal', 'medium', 1],
  [40000, 'low', 'none', 1],
  [40000, 'high', 'high', 1],
  [41000, 'normal', 'normal', 1],
  [43000, 'normal', 'normal', 0],
])('from version %i: zoom "%s" becomes "%s", tokens are moved %i times', async (applied, zoom, newZoom, moves) => {
  await Promise.all([CoreConfig.set(VERSION_APPLIED, applied), CoreConfig.set(SETTINGS_ZOOM_LEVEL, zoom)]);
  await CoreUpdateManager.initialize();
  expect([await CoreConfig.get(SETTINGS_ZOOM_LEVEL), await CoreConfig.get(VERSION_APPLIED)]).toEqual([newZoom, 43100]);
  expect(moveTokens).toHaveBeenCalledTimes(moves);
});

it('lets the app start when something fails, and tries again at the next start', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await CoreConfig.set(VERSION_APPLIED, 40000);
  moveTokens.mockRejectedValueOnce(new Error('No storage'));
  await CoreUpdateManager.initialize();
  await CoreUpdateManager.donePromise;
  // The version is stored after the changes have succeeded, so a failure leaves 40000 and the next
  // start repeats them.
  expect(await CoreConfig.get(VERSION_APPLIED)).toBe(40000);

  await CoreUpdateManager.initialize();
  expect(moveTokens).toHaveBeenCalledTimes(2);
  expect(await CoreConfig.get(VERSION_APPLIED)).toBe(43100);
});

it('asks for another site when this version is not for the one in use', async () => {
  CONFIG.sites = [{ name: 'Demo', url: CoreSites.getRequiredCurrentSite().getURL() }];
  await CoreUpdateManager.initialize();
  expect(CoreApp.consumeMemoryRedirect()).toBeUndefined();

  CONFIG.sites = [{ name: 'Other', url: 'https://other.example' }];
  // The run above has stored 43100, and the site is checked only if the app's version is higher
  // than that.
  CONFIG.versioncode = 43200;
  await CoreUpdateManager.initialize();
  await expect(CoreSites.getStoredCurrentSiteId()).rejects.toThrow();
  expect(CoreApp.consumeMemoryRedirect()).toEqual({
    siteId: CoreConstants.NO_SITE_ID,
    redirectPath: '/login/sites',
    redirectOptions: { params: { openAddSite: true } },
  });
});
