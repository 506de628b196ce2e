/*
 * Checks where CoreWindow.open sends an address: to the features of the app, out of the app, or to
 * the viewer for files. One mock stands for each way, and all three are put behind the injected
 * services before each test. A test then opens addresses and reads which mocks were called.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreContentLinksHelperProvider } from '@/core/features/contentlinks/services/contentlinks-helper';
import { CoreSitesProvider } from '@/core/services/sites';
import { CoreUtilsProvider } from '@/core/services/utils';
import { CoreWindow } from './window';

const handleLink = vi.fn();
const openOutside = vi.fn();
const openFile = vi.fn();

beforeEach(() => {
  // Clearing only the calls would let the answers that one test gives to handleLink reach the
  // next.
  [handleLink, openOutside, openFile].forEach((fn) => fn.mockReset());
  const site = {
    getURL: () => 'https://school.example/learn',
    openInBrowserWithAutoLogin: openOutside,
  } as unknown as CoreSite;
  vi.spyOn(TestBed.inject(CoreSitesProvider), 'getCurrentSite').mockReturnValue(site);
  vi.spyOn(TestBed.inject(CoreContentLinksHelperProvider), 'handleLink').mockImplementation(handleLink);
  vi.spyOn(TestBed.inject(CoreUtilsProvider), 'openFile').mockImplementation(openFile);
});

it('opens a page of the site in the app when a feature knows it, else outside', async () => {
  handleLink.mockResolvedValueOnce(true).mockResolvedValue(false);
  await CoreWindow.open('/learn/mod/forum/view.php?id=1');
  expect(handleLink.mock.lastCall?.[0]).toBe('https://school.example/learn/mod/forum/view.php?id=1');
  expect(openOutside).not.toHaveBeenCalled();
  // The site's address has no slash at the end, so open has to add one. Otherwise "mod" would take
  // the place of "learn".
  await CoreWindow.open('mod/forum/view.php?id=2');
  expect(handleLink.mock.lastCall?.[0]).toBe('https://school.example/learn/mod/forum/view.php?id=2');
  // The address before also went outside, and that call would break the count of one below.
  openOutside.mockClear();

  await CoreWindow.open('https://other.example');
  expect(openOutside).toHaveBeenCalledExactlyOnceWith('https://other.example');
});

it('opens files of the device in a viewer, and no scripts', async () => {
  await CoreWindow.open(`${location.origin}/_local/a.pdf`);
  // URL parsers strip the blank in front and the line break within, so this is still a script
  // address.
  await CoreWindow.open(' java\nscript:alert(1)');
  expect(openFile).toHaveBeenCalledExactlyOnceWith(`${location.origin}/_local/a.pdf`);
  expect([handleLink, openOutside].flatMap((fn) => fn.mock.calls)).toEqual([]);
});
