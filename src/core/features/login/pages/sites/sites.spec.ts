/*
 * Checks the list of accounts with two accounts of one demo site: opening them, removing them and
 * coming back to them. Before each test both users log in and the last one logs out, so that the
 * list is shown with nobody logged in. The tests then click in the rendered page and follow the
 * route.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CoreCronDelegateService } from '@/core/services/cron-delegate';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites, CoreSitesProvider } from '@/core/services/sites';
import { logIn } from '@/testing/demo-site';
import { currentPage, eventually, expectPath, PATIENCE, press, useLoginPages } from '../../testing';

let demoSite: DemoSite;

beforeEach(async () => {
  demoSite = await useLoginPages();
  for (const name of ['student', 'teacher']) await logIn(demoSite, name);
  await CoreSites.logout();
  await CoreNavigator.navigate('/login/sites', { reset: true });
  await vi.waitUntil(() => rows().length, PATIENCE);
});

/**
 * The rows are looked up anew at each call, as removing accounts and changing pages replaces what
 * an earlier result held.
 */
const rows = (): HTMLElement[] => [...currentPage().querySelectorAll<HTMLElement>('ion-card ion-item')];
const names = (): string[] => rows().map((row) => row.querySelector('.item-heading')!.textContent);

it('opens an account, or asks for its password', async () => {
  expect([names(), currentPage().querySelectorAll('ion-card').length]).toEqual([['Ada Marsh', 'Tomás Ribeiro'], 1]);
  rows()[1].click();
  await expectPath('/main');
  expect(CoreSites.getCurrentSite()?.getInfo()?.username).toBe('teacher');

  // A forced logout keeps the account in the list, but loadSite then answers false, so login
  // leaves the user at the question for the password.
  await CoreSites.logout({ forceLogout: true });
  await expectPath('/login/sites');
  await eventually(() => expect(rows()).toHaveLength(2));
  rows()[1].click();
  await expectPath('/login/reconnect');
});

it('removes accounts once their work was sent, and then leads to where one is added', async () => {
  vi.spyOn(TestBed.inject(CoreSitesProvider), 'hasUnsentWork').mockResolvedValue(true);
  const sync = vi.spyOn(TestBed.inject(CoreCronDelegateService), 'forceSyncExecution').mockResolvedValue();
  // The mock already counts the current call when this runs, so the first question needs one sync
  // before it and the second needs two. Resolving stands for the user's consent.
  const showDeleteConfirm = vi
    .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showDeleteConfirm')
    .mockImplementation(async () => expect(sync).toHaveBeenCalledTimes(showDeleteConfirm.mock.calls.length));
  for (const [left, header] of [
    [1, 'Ada Marsh'],
    [0, 'Tomás Ribeiro'],
  ]) {
    await press('Edit the list of accounts');
    await press('Remove account');
    // The buttons for removing have to be gone too, as the next round switches editing on again.
    await eventually(() =>
      expect([rows().length, currentPage().querySelector('.core-login-delete')]).toEqual([left, null]),
    );
    expect(showDeleteConfirm).toHaveBeenLastCalledWith(
      'core.login.confirmdeletesite',
      { sitename: 'Kestro Demo' },
      { header },
    );
  }
  await expectPath('/login/site');
  expect(await CoreSites.getSitesIds()).toEqual([]);
});

it('shows the accounts when the user comes back without having added one', async () => {
  await CoreNavigator.navigate('/login/site', { reset: true }); // the page is made anew
  await CoreNavigator.navigate('/login/sites', { params: { openAddSite: true }, reset: true });
  await expectPath('/login/site');
  await CoreNavigator.back();
  await expectPath('/login/sites');
  // ngOnInit loads the accounts even after it has opened the page for adding one; otherwise the
  // list would be empty here.
  await eventually(() => expect(names()).toEqual(['Ada Marsh', 'Tomás Ribeiro']));
});
