/*
 * Plays packages through the real pages of the activity against a demo site and checks what the
 * user sees, what the site receives and what stays on the device. Before each test a new demo site
 * is set up, the pages are routed, the databases are opened and a user is logged in. The helpers
 * open a package, tap its buttons and read back the results that were sent. Pages act on their own
 * time, so the tests wait for an outcome; where nothing may happen, they let some ticks pass or
 * wait for something else first.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreConstants } from '@/core/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import {
  CoreCourseModulePrefetchDelegate,
  CoreCourseModulePrefetchDelegateService,
} from '@/core/features/course/services/course-module-prefetch-delegate';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { CoreFile } from '@/core/services/file';
import { CoreNavigator, CoreNavigatorService } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, playConnection, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { PACKAGES } from '../../../../../demo-site/scorm/packages';
import type { DemoSite } from '../../../../../demo-site/site';
import { ADDON_MOD_SCORM_COMPONENT, AddonModScormPlayEvent } from '../constants';
import { AddonModScormLazyModule } from '../scorm-lazy.module';
import { ADDON_MOD_SCORM_SCHEMA } from '../services/database';
import { AddonModScormModuleHandler } from '../services/handlers/module';
import { AddonModScormPrefetchHandler, AddonModScormPrefetchHandlerService } from '../services/handlers/prefetch';
import { AddonModScorm } from '../services/scorm';
import { AddonModScormHelper } from '../services/scorm-helper';
import { AddonModScormOffline } from '../services/scorm-offline';
import { AddonModScormPlayback } from '../services/scorm-playback';
import { Packages, PRACTICE } from '../testing';

let demoSite: DemoSite;
beforeEach(async () => {
  demoSite = await useDemoSite({ schemas: [...COURSE_SCHEMAS, ADDON_MOD_SCORM_SCHEMA] });
  usePages([{ path: 'main/home/mod_scorm', loadChildren: () => AddonModScormLazyModule }]);
  await initializeDatabases();
  await logIn(demoSite, 'aino');
  // Only the module handler is registered for all tests. The prefetch handler is left to the test
  // that needs the page to offer a download.
  CoreCourseModuleDelegate.registerHandler(AddonModScormModuleHandler);
});

/**
 * Ionic keeps earlier pages in the outlet and hides them, so these are left out. Null while a page
 * is on its way in, which is why callers use `?.` inside their waits.
 */
const pageElement = (): HTMLElement | null =>
  document.querySelector('ion-router-outlet > .ion-page:not(.ion-page-hidden, .ion-page-invisible)');
/**
 * Looks the page up anew at each try, because a navigation may replace it while this waits.
 */
const see = (text: string): Promise<void> => vi.waitFor(() => expect(pageElement()?.textContent).toContain(text));
/**
 * Finds an element by its label, or else by its whole trimmed text, so "Enter" doesn't match a
 * longer caption. `within` is for what lies outside the page, such as alerts.
 */
async function tap(selector: string, text: string, within: () => ParentNode | null = pageElement): Promise<void> {
  const find = (): HTMLElement | undefined =>
    Array.from(within()?.querySelectorAll<HTMLElement>(selector) ?? []).find(
      (element) => (element.ariaLabel || element.textContent.trim()) === text && !element.closest('[hidden]'),
    );
  await vi.waitFor(() => expect(find(), `"${text}"`).toBeTruthy());
  // Searched again, as the page may have been drawn anew since the wait. What the click sets off
  // isn't awaited: callers have to wait for it.
  find()!.click();
}

/**
 * With `/player` as the path, the player opens without a tap on "Enter". `params` come last, so
 * they win over the defaults.
 */
async function openPackage(id: number, path = '', params = {}): Promise<void> {
  const module = await CoreCourse.getModule(id, PRACTICE);
  await CoreNavigator.navigate(`/main/home/mod_scorm/${PRACTICE}/${id}${path}`, {
    params: { module, moduleUrl: module.url, ...params },
  });
}

/** Brings a package to the device, and tells of its page that it is one: files in memory don't say it themselves. */
async function download(cmId: number, page: string): Promise<void> {
  const module = await CoreCourse.getModule(cmId, PRACTICE);
  // Called directly, so it works without the handler being registered.
  await AddonModScormPrefetchHandler.download(module, PRACTICE);
  const path = `${await AddonModScorm.getScormFolder(module.url!)}/${page}`;
  await CoreFile.writeFile(path, new Blob([await CoreFile.readFile(path)], { type: 'text/html' }));
}

/** What has arrived of the parts of a package, by their identifiers. */
async function received(cmId: number): Promise<string[]> {
  // Gives one line for each request, in the order of arrival: `cmi.core.total_time` and
  // `cmi.core.exit` of the part `near` become "near: exit total_time". Elements are sorted, so
  // their order within a request doesn't matter. Others, like `x.start.time`, keep their full
  // name.
  const { id } = await AddonModScorm.getScorm(PRACTICE, cmId);
  const scos = await AddonModScorm.getScos(id);
  return demoSite.received
    .filter(({ name }) => name === 'mod_scorm_insert_scorm_tracks')
    .map(({ params }) => {
      const { scoid, tracks } = params as unknown as { scoid: string; tracks: { element: string; value: string }[] };
      return `${scos.find((sco) => sco.id === Number(scoid))?.identifier}: ${tracks
        .map(({ element }) => element.replace('cmi.core.', ''))
        .sort()
        .join(' ')}`;
    });
}

it('a package plays, part by part, and each part gets to say its last words', async () => {
  await download(Packages.LEADS_ON, 'step.html');
  await openPackage(Packages.LEADS_ON);
  await see('Attempts made');
  await tap('ion-button', 'Enter');
  await vi.waitFor(() => expect(pageElement()?.querySelector('h1')?.textContent).toContain('The near bank'));
  const arrived = (expected: unknown[]): Promise<void> =>
    vi.waitFor(async () => expect(await received(Packages.LEADS_ON)).toEqual(expected));
  // The player awaits the saving of the start time before it loads the part, so that request is
  // first.
  await arrived(['near: x.start.time', 'near: lesson_status']);

  // the part that goes would lead on by itself, but the user has chosen another one
  pageElement()!.querySelector<HTMLElement>('core-navigation-bar ion-button')!.click();
  // The new part begins while the old one ends, so the order of these two isn't fixed.
  await arrived(expect.arrayContaining(['map: lesson_status', 'near: exit total_time']) as unknown as unknown[]);
  // The player ignores a wish to lead on from a part that is no longer the current one.
  expect(pageElement()?.querySelector('h1')?.textContent).toContain('Map');
});

it('goes on with the part that has just been opened, before the site has said so', async () => {
  // This list is shared by the tests of this file, so the added entry is taken out again when the
  // test ends, even if it fails.
  const { items } = PACKAGES['walk.zip']!.organizations[0];
  items.push({ identifier: 'inn', title: 'An inn that is always open', launch: 'step.html' });
  onTestFinished(() => void items.pop());
  const scorm = await AddonModScorm.getScorm(PRACTICE, Packages.WALK);
  const near = (await AddonModScorm.getScos(scorm.id)).find(({ identifier }) => identifier === 'near')!;
  const seeTitle = (text: string): Promise<void> =>
    vi.waitFor(() => expect(pageElement()?.querySelector('h1')?.textContent).toContain(text));
  await download(Packages.WALK, 'step.html');
  await openPackage(Packages.WALK, '/player', { organizationId: 'walk', scoId: near.id });
  await seeTitle('The near bank');
  await vi.waitFor(() => expect(pageElement()?.querySelector('core-navigation-bar ion-button')).toBeTruthy());
  // the part begins by saying that it is incomplete, which must not come after what follows
  await vi.waitFor(async () => expect(await received(Packages.WALK)).toContain('near: lesson_status'));

  const tracks = [{ element: 'cmi.core.lesson_status', value: 'completed' }];
  // Not awaited: the click below has to come while the result is still being stored. At that
  // moment the bridge is still locked, so the player waits, reads the table of contents again and
  // opens the bridge instead of the entry after it.
  void AddonModScormPlayback.store(
    scorm,
    { scoId: near.id, attempt: 1, tracks, events: [AddonModScormPlayEvent.UPDATE_TOC] },
    CoreSites.getCurrentSiteId(),
  );
  Array.from(pageElement()!.querySelectorAll<HTMLElement>('core-navigation-bar ion-button')).at(-1)!.click();
  await seeTitle('The bridge');
});

it('what is done without a line waits on the device', async () => {
  const { id } = await AddonModScorm.getScorm(PRACTICE, Packages.QUESTIONS);
  // Has to come before the line is cut, as the package is fetched from the site.
  await download(Packages.QUESTIONS, 'index.html');
  playConnection('none');
  await openPackage(Packages.QUESTIONS);
  await see('Attempts made');
  await tap('ion-button', 'Enter');
  await vi.waitFor(() => expect(pageElement()?.querySelector('#scorm_object')).toBeTruthy());
  // The player blocks the syncing of its package for as long as it is open.
  expect(CoreSync.isBlocked(ADDON_MOD_SCORM_COMPONENT, id)).toBe(true);
  // The site can't be asked for a new attempt, so attempt 1 begins on the device.
  expect(await AddonModScormOffline.getAttempts(id)).toMatchObject([{ attempt: 1, snapshot: null }]);

  // The line is back before the player closes, so that the sync after it can reach the site.
  playConnection('wifi');
  await CoreNavigator.back();
  await see('Attempts made');
  await vi.waitFor(async () =>
    expect(await received(Packages.QUESTIONS)).toEqual([expect.stringContaining('x.start.time')]),
  );
  // Waited for separately: the site has the results before the device lets go of them.
  await vi.waitFor(async () => expect(await AddonModScormOffline.getAttempts(id)).toEqual([]));
});

it('a new attempt leaves alone what waits on the device', async () => {
  // 2 is `AddonModScormForceAttempt.ALWAYS`.
  demoSite.module(Packages.QUESTIONS).module.record = { forcenewattempt: 2 };
  const scorm = await AddonModScorm.getScorm(PRACTICE, Packages.QUESTIONS);
  const [, { id: scoId }] = await AddonModScorm.getScos(scorm.id);
  await AddonModScorm.saveTracksOnline(scorm.id, scoId, 1, [
    { element: 'cmi.core.lesson_status', value: 'incomplete' },
  ]);
  // Attempt 1 is on the site and attempt 2 on the device; the last argument is the number of
  // attempts on the site.
  await AddonModScormHelper.createOfflineAttempt(scorm, 2, 1);
  await download(Packages.QUESTIONS, 'index.html');
  await openPackage(Packages.QUESTIONS);
  await see('Attempts made');
  await openPackage(Packages.QUESTIONS, '/player', { mode: 'normal' });
  // The new attempt gets number 3 and begins on the device as well, although there is a line.
  await vi.waitFor(async () =>
    expect((await AddonModScormOffline.getAttempts(scorm.id)).map(({ attempt }) => attempt)).toEqual([2, 3]),
  );
  await CoreNavigator.back();
  // released after the last results of the package were stored
  await vi.waitFor(() => expect(CoreSync.isBlocked(ADDON_MOD_SCORM_COMPONENT, scorm.id)).toBe(false));
});

it('who has used all attempts finds the door closed', async () => {
  const { id } = await AddonModScorm.getScorm(PRACTICE, Packages.TWICE);
  const [, sco] = await AddonModScorm.getScos(id);
  for (const attempt of [1, 2])
    await AddonModScorm.saveTracksOnline(id, sco.id, attempt, [{ element: 'cmi.core.lesson_status', value: 'passed' }]);
  await openPackage(Packages.TWICE);
  await see('You have used all your attempts');
  // Can be checked at once, because the text above has shown that the page is there.
  expect(
    Array.from(pageElement()!.querySelectorAll('ion-button')).some(({ textContent }) => textContent.includes('Enter')),
  ).toBe(false);
  // Ionic gives this class to items that can be pressed.
  expect(pageElement()!.querySelector('addon-mod-scorm-items ion-item.ion-activatable')).toBeNull();
});

it('a package that opens at once leaves alone who has gone on meanwhile', async () => {
  await download(Packages.AT_ONCE, 'index.html');
  // Only counts the calls; the navigation still happens.
  const open = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath');
  await openPackage(Packages.AT_ONCE);
  await openPackage(Packages.LEADS_ON);
  await see('Attempts made');
  await CoreNavigator.back();
  await see('Straight into it');
  await tap('ion-button', 'Enter');
  await vi.waitUntil(() => CoreNavigator.getCurrentPath().endsWith(`${Packages.AT_ONCE}/player`));
  // The one call is that of the tap. A second would mean that the first page had opened the player
  // by itself.
  expect(open).toHaveBeenCalledOnce();
});

it('a package that would open at once, but is still on its way to the device, can be entered after that', async () => {
  // Lets the test decide when the download ends.
  const downloaded = new CorePromisedValue<void>();
  vi.spyOn(TestBed.inject(AddonModScormPrefetchHandlerService), 'download').mockReturnValue(downloaded);
  vi.spyOn(TestBed.inject(CoreCourseModulePrefetchDelegateService), 'getModuleStatus').mockResolvedValue(
    CoreConstants.DOWNLOADING,
  );
  await openPackage(Packages.AT_ONCE);
  await vi.waitFor(() => expect(pageElement()?.querySelector('.download')).toBeTruthy());
  // Gives the page time to begin waiting for the download before that ends.
  await CoreUtils.nextTicks(3);
  downloaded.resolve();
  // This is the check itself: it fails if no visible button with this name appears.
  await tap('ion-button', 'Enter');
});

it('a package that was downloaded for somebody leaves him alone when he has gone on meanwhile', async () => {
  const downloaded = new CorePromisedValue<void>();
  const download = vi
    .spyOn(TestBed.inject(AddonModScormPrefetchHandlerService), 'download')
    .mockReturnValue(downloaded);
  // Has to be done before the page opens, or it wouldn't offer the download.
  CoreCourseModulePrefetchDelegate.registerHandler(AddonModScormPrefetchHandler);
  await openPackage(Packages.QUESTIONS);
  await see('This package will be downloaded');
  await tap('ion-button', 'Enter');
  await vi.waitFor(() => expect(download).toHaveBeenCalled());
  await openPackage(Packages.LEADS_ON);
  // Spied on only now, so that nothing before the end of the download counts.
  const open = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath');
  downloaded.resolve();
  // That something doesn't happen can't be waited for, so the page gets a few ticks in which it
  // could go wrong.
  await CoreUtils.nextTicks(3);
  expect(open).not.toHaveBeenCalled();
});

it('a player that can’t open says so, and goes', async () => {
  // Opened first, so that the player has a page to go back to.
  await openPackage(Packages.QUESTIONS);
  await see('Attempts made');
  await CoreNavigator.navigate(`/main/home/mod_scorm/${PRACTICE}/1/player`);
  await vi.waitFor(() => expect(document.querySelector('ion-alert')).toBeTruthy());
  await tap('button', 'OK', () => document.querySelector('ion-alert'));
  await see('Attempts made');
});
