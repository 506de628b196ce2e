/*
 * Tests how the handler fetches, stores and drops the style sheet of a site. Each test starts with
 * a student logged in to a demo site that serves STYLES.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import { CoreStylesService } from '@/core/features/styles/services/styles';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { AddonRemoteThemesHandler } from './remotethemes-handler';

const STYLES = 'ion-content { --background: url(/theme/image.php/a/core/1/logo); }';

let demoSite: DemoSite, siteId: string;

beforeEach(async () => {
  demoSite = await useDemoSite();
  await initializeDatabases();
  demoSite.styles = STYLES;
  siteId = (await logIn(demoSite, 'student')).getId();
});

const getStyle = () => AddonRemoteThemesHandler.getStyle(siteId);
/**
 * The component and its id must be those under which the handler stores files. Only what follows
 * the last slash of an address is kept, so '/theme/image.php/a/core/1/logo' becomes 'logo'.
 */
const getStoredFiles = async () =>
  (await CoreFilepool.getFilesByComponent(siteId, 'qzaRemoteStyles', 1)).map(({ url }) => url.replace(/.*\//, ''));

it('keeps the sheet of a site, and the files that it shows, for offline use', async () => {
  expect(await getStyle()).toBe(STYLES);
  // getStyle does not wait for the files in the sheet, so the logo may come later. It must be
  // stored before the site goes offline.
  await vi.waitFor(async () => expect((await getStoredFiles()).sort()).toEqual(['logo', 'mobile.css']));
  demoSite.offline = true;
  await vi.waitFor(async () => expect(await getStyle()).toContain('url(http://localhost'));
});

it('forgets the sheet that a site has given up', async () => {
  await getStyle();
  demoSite.styles = undefined;
  // The handler takes the address of the sheet from the site info, so the change shows only once
  // that is updated.
  await CoreSites.updateSiteInfo(siteId);
  expect(await getStyle()).toBe('');
  await vi.waitFor(async () => expect(await getStoredFiles()).toEqual([]));
});

it('reads the sheet of a site without an account as it is', async () => {
  const config = { mobilecssurl: demoSite.stylesUrl } as CoreSitePublicConfig;
  expect(await AddonRemoteThemesHandler.getStyle(CoreStylesService.TMP_SITE_ID, config)).toBe(STYLES);
  expect(await AddonRemoteThemesHandler.getStyle(CoreStylesService.TMP_SITE_ID)).toBe('');
});
