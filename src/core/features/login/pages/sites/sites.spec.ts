import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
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

const rows = (): HTMLElement[] => [...currentPage().querySelectorAll<HTMLElement>('ion-card ion-item')];
const names = (): string[] => rows().map((row) => row.querySelector('.item-heading')!.textContent);

it('opens an account, or asks for its password', async () => {
  expect([names(), currentPage().querySelectorAll('ion-card').length]).toEqual([['Ada Marsh', 'Tomás Ribeiro'], 1]);
  rows()[1].click();
  await expectPath('/main');
  expect(CoreSites.getCurrentSite()?.getInfo()?.username).toBe('teacher');

  await CoreSites.logout({ forceLogout: true });
  await expectPath('/login/sites');
  await eventually(() => expect(rows()).toHaveLength(2));
  rows()[1].click();
  await expectPath('/login/reconnect');
});

it('removes accounts, and then leads to where one is added', async () => {
  const showDeleteConfirm = vi
    .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showDeleteConfirm')
    .mockResolvedValue(undefined);
  for (const [left, header] of [
    [1, 'Ada Marsh'],
    [0, 'Tomás Ribeiro'],
  ]) {
    await press('Edit the list of accounts');
    await press('Remove account');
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
  await eventually(() => expect(names()).toEqual(['Ada Marsh', 'Tomás Ribeiro']));
});
