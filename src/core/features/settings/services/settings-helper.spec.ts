/*
 * Tests the settings helper in three areas: text size and colours, deleting what a site stores,
 * and syncing a site. The tests set up their own databases or a demo site, and then check the
 * document, the files or the rejections that result. Services are replaced only in single methods,
 * such as the confirmation, so most of the work runs through the real code. Some effects arrive
 * after the awaited call, which is why several checks wait for them.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, describe, expect, it, test, vi } from 'vitest';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreConstants } from '@/core/constants';
import { CoreConfig } from '@/core/services/config';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFile, CoreFileProvider } from '@/core/services/file';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { FileError, FileErrorCode } from '@/device/files/file-store';
import { useDatabases } from '@/testing/databases';
import { logIn, playConnection, useDemoSite, useLoggedInSite } from '@/testing/demo-site';
import { CoreSettingsHelper } from './settings-helper';

const root = document.documentElement;
const isDark = (): boolean => root.classList.contains('dark');

// The configuration and the document are shared by the tests, so a forced scheme or a leftover
// class would change the result of the next one.
afterEach(() => {
  CoreConstants.CONFIG.forceColorScheme = '';
  root.style.removeProperty('--zoom-level');
  [root, document.body].forEach(({ classList }) => classList.remove('dark'));
});

describe('looks', () => {
  // Each row has the old size and the level expected from it. The last row has no old size, so the
  // level stored beforehand must survive.
  it.each([
    [95, 'high'],
    [80, 'medium'],
    [70, 'none'],
    [130, 'none'],
    [undefined, 'medium'],
  ])('takes over the text size %s of an earlier version as "%s"', async (size, level) => {
    await useDatabases();
    await CoreConfig.set(CoreConstants.SETTINGS_ZOOM_LEVEL, 'medium');
    if (size) await CoreConfig.set('CoreSettingsFontSize', size);
    await CoreSettingsHelper.initialize();
    expect(await CoreSettingsHelper.getZoomLevel()).toBe(level);
    // The old key has to go, or a later start could take it over again and replace a newer choice.
    expect(await CoreConfig.has('CoreSettingsFontSize')).toBe(false);
    await expect.poll(() => root.style.getPropertyValue('--zoom-level')).toBe(`${await CoreSettingsHelper.getZoom()}%`);
  });

  it('follows the user, the device, and a site that shows itself in light colours only', async () => {
    const changes = new EventTarget();
    // Object.assign returns the same event target, so an event sent to changes reaches listeners
    // that were added to device. The matches value can be changed later, unlike that of a real
    // media query.
    const device = Object.assign(changes, { matches: true, media: '(prefers-color-scheme)' });
    vi.spyOn(window, 'matchMedia').mockReturnValue(device as unknown as MediaQueryList);
    const demoSite = await useDemoSite();
    const seen: boolean[] = [];
    await CoreConfig.set(CoreConstants.SETTINGS_COLOR_SCHEME, 'system');
    CoreSettingsHelper.onDarkModeChange().subscribe((dark) => seen.push(dark));
    await CoreSettingsHelper.initialize();
    await vi.waitUntil(isDark);
    CoreSettingsHelper.setColorScheme('dark');
    CoreSettingsHelper.setColorScheme('system');
    // The device is dark, so going from system to dark and back doesn't change the look. Only the
    // first switch to dark may be reported.
    expect(seen).toEqual([true]);

    device.matches = false;
    changes.dispatchEvent(new Event('change'));
    expect(isDark()).toBe(false);
    expect(CoreSettingsHelper.getAllowedColorSchemes()).toEqual(['light', 'dark', 'system']);

    // Stores dark while the device is light, so that the later return to dark can only come from
    // the user's choice.
    await CoreConfig.set(CoreConstants.SETTINGS_COLOR_SCHEME, 'dark');
    await CoreSettingsHelper.initColorScheme();
    // Has to be set before the login, so that the site is already known to allow only light
    // colours when it becomes the current one.
    demoSite.disabledFeatures = ['NoDelegate_DarkMode'];
    await Promise.all([CoreSites.initializeDatabase(), logIn(demoSite, 'student')]);
    await vi.waitUntil(() => !isDark());
    expect(await CoreSettingsHelper.isColorSchemeDisabled(CoreSites.getCurrentSiteId())).toBe(true);
    await CoreSites.logout();
    await vi.waitUntil(isDark);
  });

  it('keeps to the colours that the build forces', async () => {
    await useDatabases();
    // Set before initialize, which applies the scheme at the start.
    CoreConstants.CONFIG.forceColorScheme = 'dark';
    await CoreSettingsHelper.initialize();
    await vi.waitUntil(isDark);
    expect(CoreSettingsHelper.getAllowedColorSchemes()).toEqual(['dark']);
  });
});

describe('what a site stores', () => {
  const useFiles = async () => {
    const { site } = await useLoggedInSite();
    const folder = CoreFile.getSiteFolder(site.getId());
    // Four files of 4 bytes each, in four entries of the site's folder. The last two belong to
    // work that must be kept, so 8 bytes remain after a full deletion.
    for (const path of ['filepool/a.pdf', 'b.txt', 'offlineassign/answer.txt', 'sharedfiles/plan.txt'])
      await CoreFile.writeFile(`${folder}/${path}`, 'text');
    await site.getDb().insertRecord('wscache', { id: 'x', data: '{}' });
    // Sorted, because the order in which a folder lists its contents isn't a rule to rely on.
    const remaining = async (): Promise<string[]> =>
      (await CoreFile.getDirectoryContents(folder)).map(({ name }) => name).sort();
    return { site, remaining, confirm: vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showDeleteConfirm') };
  };

  it('is deleted, apart from what was not sent', async () => {
    const { site, remaining, confirm } = await useFiles();
    const deleted = vi.fn();
    CoreEvents.on(CoreEvents.SITE_STORAGE_DELETED, deleted);
    expect((await CoreSettingsHelper.getSiteSpaceUsage(site.getId())).cacheEntries).toBeGreaterThan(0);

    // Only the first confirmation is cancelled. All four entries must still be there afterwards.
    confirm.mockRejectedValueOnce(new CoreCanceledError());
    await expect(CoreSettingsHelper.deleteSiteStorage('<b>Site</b>', site.getId())).rejects.toThrow(CoreCanceledError);
    expect(await remaining()).toHaveLength(4);

    confirm.mockResolvedValue(undefined);
    expect(await CoreSettingsHelper.deleteSiteStorage('<b>Site</b>', site.getId())).toEqual({
      cacheEntries: 0,
      spaceUsage: 8,
    });
    // The name was passed with tags, and the question must show it as plain text.
    expect(confirm).toHaveBeenLastCalledWith(expect.any(String), { name: 'Site' }, expect.anything());
    expect(await remaining()).toEqual(['offlineassign', 'sharedfiles']);
    // Deletion was asked for twice, so one event shows that the cancelled attempt sent none.
    expect(deleted).toHaveBeenCalledOnce();
  });

  it('leaves its room to the device', async () => {
    const { site, confirm } = await useFiles();
    confirm.mockResolvedValue(undefined);
    const db = site.getDb();
    // The size of the database in bytes, including pages that are free.
    const getSize = () => db.getFieldSql('SELECT page_count * page_size FROM pragma_page_count, pragma_page_size');
    const before = await getSize();
    await db.insertRecord('wscache', { id: 'large', data: 'x'.repeat(1_000_000) });
    await CoreSettingsHelper.deleteSiteStorage('Site', site.getId());
    // By default SQLite keeps the pages of deleted rows for later use. The size falls back after
    // the large row only if the deletion also gives those pages up.
    expect(await getSize()).toBeLessThanOrEqual(Number(before));
  });

  it('says when something could not be deleted', async () => {
    const { site, remaining, confirm } = await useFiles();
    confirm.mockResolvedValue(undefined);
    vi.spyOn(TestBed.inject(CoreFileProvider), 'removeDir').mockRejectedValue(
      new FileError(FileErrorCode.DISK_FULL, 'filepool'),
    );
    const showErrorModal = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
    // The folder filepool can't be removed, so its 4 bytes are added to the 8 that are kept. The
    // call still resolves, and b.txt is gone all the same.
    expect((await CoreSettingsHelper.deleteSiteStorage('Site', site.getId())).spaceUsage).toBe(12);
    expect(showErrorModal).toHaveBeenCalledWith('addon.storagemanager.errordeletedownloadeddata', true);
    expect(await remaining()).toEqual(['filepool', 'offlineassign', 'sharedfiles']);
  });
});

describe('synchronising a site', () => {
  test('runs once, whoever asks, and tells why it failed', async () => {
    const { site } = await useLoggedInSite();
    const id = site.getId();
    const execute = vi.fn(async () => undefined);
    CoreCronDelegate.register({ name: 'sync', execute });
    // The second call starts before the first has ended, so it must get the same promise and not
    // run the handler again.
    const runs = [CoreSettingsHelper.synchronizeSite(true, id), CoreSettingsHelper.synchronizeSite(true, id)];
    expect(CoreSettingsHelper.getSiteSyncPromise(id)).toBe(runs[0]);
    await Promise.all(runs);
    expect(execute).toHaveBeenCalledExactlyOnceWith(id, true);
    // The entry is removed before the returned promise settles, so nothing is left once it has
    // been awaited.
    expect(CoreSettingsHelper.getSiteSyncPromise(id)).toBeUndefined();

    execute.mockRejectedValue(new Error('No answer'));
    await expect(CoreSettingsHelper.synchronizeSite(true, id)).rejects.toMatchObject({
      message: 'No answer',
      title: expect.stringContaining('synchronised') as string,
    });
  });

  // The last row is both offline and logged out. It expects the message about the login, so that
  // check has to come first.
  test.each([
    ['none', true, false, 'You are offline'],
    ['cellular', true, false, 'only synchronises over Wi-Fi'],
    ['cellular', false, false, undefined],
    ['none', true, true, 'Log in to this site again'],
  ] as const)(
    'with the connection "%s", only on Wi-Fi: %s, logged out: %s',
    async (connection, onlyWifi, loggedOut, refusal) => {
      const { site } = await useLoggedInSite();
      // Without a handler for syncing, the helper skips its checks of the connection, and the
      // first two rows wouldn't be refused.
      CoreCronDelegate.register({ name: 'sync', execute: async () => undefined });
      site.setLoggedOut(loggedOut);
      playConnection(connection);
      const sync = CoreSettingsHelper.synchronizeSite(onlyWifi, site.getId());
      if (refusal) await expect(sync).rejects.toThrow(refusal);
      else await sync;
    },
  );
});
