/*
 * Tests the page with the details of a user against a demo site and through the real routes, so
 * that navigation, requests and events work together. A new demo site, the pages and the databases
 * are set up before each test. The tests then log in and open a profile with `show`, which waits
 * for a text of that profile. They cover one's own profile and those of others, changed pictures,
 * and loads that fail.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { draftArea } from '../../../../../../demo-site/data/files';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CoreFileUploaderHelperProvider } from '@/core/features/fileuploader/services/fileuploader-helper';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSitesProvider } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { PROFILE_PICTURE_UPDATED } from '../../constants';
import { CoreUser } from '../../services/user';
import { USER_SITE_SCHEMA } from '../../services/user/schema';

const ADA = 3;
const TOMAS = 4;
const SAMUEL = 6;
let demoSite: DemoSite, app: HTMLElement;

beforeEach(async () => {
  demoSite = await useDemoSite({ schemas: [USER_SITE_SCHEMA] });
  app = usePages([
    { path: 'user', loadChildren: async () => (await import('../../user-lazy.module')).CoreUserLazyModule },
  ]).nativeElement as HTMLElement;
  await initializeDatabases();
});

/**
 * Navigating doesn't wait for the profile to load, so this waits for a text. Pass one that the
 * profile before doesn't have, or this may return too early.
 */
async function show(userId: number, text: string, courseId?: number): Promise<void> {
  await CoreNavigator.navigate('/user/about', { params: { userId, courseId } });
  await vi.waitFor(() => expect(app.textContent).toContain(text));
}

const editButton = (): HTMLElement | null => app.querySelector('.picture ion-button');

test('shows more of others, and lets nobody change their picture', async () => {
  await logIn(demoSite, 'student');
  await show(TOMAS, 'Civil engineering');
  expect([editButton(), app.textContent?.includes('Europe/Lisbon')]).toEqual([null, true]);
  // a link opens another profile while the page is open
  await show(SAMUEL, 'samuel@demo.example');
  // The page stays open and only its parameters change, so nothing of the first user may remain.
  expect(app.textContent).not.toContain('Civil engineering');

  await show(ADA, 'R&D');
  // The student who has logged in is this user, so the picture can be changed and the institution
  // is left out.
  expect([editButton(), app.textContent?.includes('Institution')]).toEqual([expect.anything(), false]);
  await show(ADA, 'R&D', 2);
  // The text was already there from the same profile outside of the course, so `show` may return
  // before the page has changed. Within a course the button goes away, even on one's own profile.
  await vi.waitFor(() => expect(editButton()).toBeNull());
});

test('changes the picture everywhere', async () => {
  const site = await logIn(demoSite, 'student');
  // The mocked upload returns this id, so the file has to lie in the draft area with the same id.
  const itemid = 7;
  const updated = vi.fn();
  demoSite.files.add(
    `${draftArea(demoSite.user('student'), itemid)}me.svg`,
    '<svg xmlns="http://www.w3.org/2000/svg"/>',
  );
  vi.spyOn(TestBed.inject(CoreFileUploaderHelperProvider), 'selectAndUploadFile').mockResolvedValue({
    itemid,
  } as never);
  CoreEvents.on(PROFILE_PICTURE_UPDATED, updated);

  await show(ADA, 'R&D');
  editButton()!.click();
  // The page doesn't wait for the update of the site information, so the new address turns up
  // there a little later.
  await vi.waitFor(() => expect(site.getInfo()?.userpictureurl).toMatch(/rev=1$/));
  // The page announces the picture before it starts that update, so the event has come by now.
  expect(updated).toHaveBeenCalledWith({ userId: ADA, picture: expect.stringMatching(/rev=1$/), siteId: site.getId() });
});

test.each([
  ['takes it over', true],
  ["stops asking when the site can't tell", false],
])('a picture was chosen elsewhere: %s', async (_, canUpdate) => {
  const site = await logIn(demoSite, 'student');
  const updated = vi.fn();
  const updateSiteInfo = vi.spyOn(TestBed.inject(CoreSitesProvider), 'updateSiteInfo');
  // The call then succeeds without changing the site information, so the two pictures go on
  // differing.
  if (!canUpdate) updateSiteInfo.mockResolvedValue();
  CoreEvents.on(PROFILE_PICTURE_UPDATED, updated);
  // Set after logging in, so that the site information still has the earlier picture when the page
  // compares the two.
  demoSite.user('student').pictureRevision = 2;

  await show(ADA, 'R&D');
  await vi.waitFor(() =>
    expect(updated).toHaveBeenCalledWith({
      userId: ADA,
      picture: expect.stringMatching(/rev=2$/),
      siteId: site.getId(),
    }),
  );
  // If the update works, the pictures are equal after one call. If it changes nothing, the page
  // reads the user once more, which leads to a second call, and then announces the picture without
  // a third.
  expect([!!site.getInfo()?.userpictureurl.endsWith('rev=2'), updateSiteInfo.mock.calls.length]).toEqual(
    canUpdate ? [true, 1] : [false, 2],
  );
});

test('tells a lost line from somebody without details', async () => {
  await logIn(demoSite, 'student');
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
  // With a stored user, a failed request makes the page show this name instead of passing the
  // error on.
  await CoreUser.storeUser(SAMUEL, 'Samuel Okafor');
  demoSite.offline = true;
  await show(SAMUEL, 'The content could not be loaded.');
  expect(app.textContent).toContain('Samuel Okafor');

  demoSite.offline = false;
  // Trying again has to replace the stored name with the full details.
  app.querySelector<HTMLElement>('core-load-error ion-button')!.click();
  await vi.waitFor(() => expect(app.textContent).toContain('samuel@demo.example'));
});

test('says so when there is nothing to show', async () => {
  await logIn(demoSite, 'student');
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
  // Here the site itself answers with an error and nothing is stored for the id, so the page
  // doesn't speak of a failed load.
  await show(99, 'There are no details');
  expect(showError).toHaveBeenCalledOnce();
});
