/*
 * Runs the user services against a demo site, from profiles and participants to preferences and
 * their synchronisation. Tests log in through useSite and then make requests fail, cut the
 * connection or change values on the site directly. Preference tests compare two places: the map
 * of the demo site and what CoreUser answers on the device. Work that the services do in the
 * background is polled for, because no promise for it reaches the caller.
 */
import { expect, test, vi } from 'vitest';
import { preferencesOf } from '../../../../../demo-site/data/profiles';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { logIn, playConnection, useLoggedInSite } from '@/testing/demo-site';
import { CoreUser } from './user';
import { CoreUserOffline } from './user-offline';
import { CoreUserSync } from './user-sync';
import { USER_OFFLINE_SITE_SCHEMA, USER_SITE_SCHEMA } from './user/schema';

const SCHEMAS = { schemas: [USER_SITE_SCHEMA, USER_OFFLINE_SITE_SCHEMA] };
const BRIDGES = 2;
/**
 * The account 'student' belongs to this user, so its preferences are looked up under this id.
 */
const ADA = 3;
const MEI = 5;
const PREFERENCE = 'course_overview_view';

const useSite = () => useLoggedInSite('student', SCHEMAS);
const namesOf = ({ received }: { received: { name: string }[] }): string[] => received.map(({ name }) => name);

test("reads a profile, and remembers name and picture for when the site can't be asked", async () => {
  const { demoSite, site } = await useSite();
  const profile = await CoreUser.getProfile(MEI);
  expect([profile.fullname, profile.country, profile.roles]).toEqual(['Mei Lin', 'Taiwan', undefined]);
  expect((await CoreUser.getProfile(MEI, BRIDGES)).roles?.[0].shortname).toBe('student');
  // The site home counts as no course, so this repeats the first request and is answered from the
  // cache. Three calls therefore leave two names below.
  await CoreUser.getProfile(MEI, site.getSiteHomeId());
  expect(namesOf(demoSite)).toEqual(['core_user_get_users_by_field', 'core_user_get_course_user_profiles']);

  const remembered = { id: MEI, fullname: 'Mei Lin', profileimageurl: profile.profileimageurl };
  // getProfile doesn't wait for the storing, so the record may appear a little later.
  await expect.poll(() => CoreUser.getUserFromLocalDb(MEI).catch(() => undefined)).toEqual(remembered);
  // Without this, a cached answer could hide the failure, and the stored record would not be
  // needed.
  await site.invalidateWsCache();
  demoSite.failNext('servererror');
  expect(await CoreUser.getProfile(MEI, 3)).toEqual(remembered);
  expect(await CoreUser.getUserFullNameWithDefault(MEI)).toBe('Mei Lin');

  // The site answers with an empty list and nothing is stored for 99, so the first error comes
  // through, not the one of the database.
  await expect(CoreUser.getProfile(99)).rejects.toThrow('Cannot retrieve user info.');
  expect(await CoreUser.getUserFullNameWithDefault(99)).toBe('User 99');
});

test('lists and searches the people of a course', async () => {
  await useSite();
  const first = await CoreUser.getParticipants(BRIDGES, 0, 2);
  // Two people for a limit of two mean that there may be more. The next page has three, fewer than
  // the default limit, which ends the list.
  expect([first.participants.map(({ fullname }) => fullname), first.canLoadMore]).toEqual([
    ['Tomás Ribeiro', 'Ada Marsh'],
    true,
  ]);
  expect(await CoreUser.getParticipants(BRIDGES, 2)).toMatchObject({ participants: { length: 3 }, canLoadMore: false });

  const search = async (text: string, anywhere?: boolean) =>
    (await CoreUser.searchParticipants(BRIDGES, text, anywhere)).participants.length;
  // 'mar' is inside 'Ada Marsh' but doesn't begin the name, so it is found only when the text may
  // be anywhere.
  expect([await search('mar'), await search('mar', false), await search('ada', false)]).toEqual([1, 0, 1]);

  expect([await CoreUser.isPluginEnabledForCourse(BRIDGES), await CoreUser.isPluginEnabledForCourse(4)]).toEqual([
    true,
    false,
  ]);
  // An id of 0 is refused before any request, whereas a request that fails, as for course 4, just
  // means false.
  await expect(CoreUser.isPluginEnabledForCourse(0)).rejects.toThrow('Invalid course ID.');
});

test.each([
  [{ userid: MEI }, true],
  [{ userids: [MEI, 7] }, true],
  [{ field: 'id', values: [String(MEI)] }, true],
  [{ field: 'email', values: [String(MEI)] }, false],
  [{ userlist: [{ userid: MEI, courseid: 2 }] }, true],
  [{}, false],
])('the site says that a user is gone, about a request with %j: forgotten is %s', async (params, isForgotten) => {
  const { site } = await useSite();
  // The entry with id 0 is skipped, so the table starts with one row: 0 means forgotten and 1
  // means kept.
  await CoreUser.storeUsers([
    { id: MEI, fullname: 'Mei Lin' },
    { id: 0, fullname: 'Nobody' },
  ]);
  CoreEvents.trigger(CoreEvents.USER_DELETED, { params }, site.getId());
  await expect.poll(async () => (await site.getDb().getAllRecords('users')).length).toBe(isForgotten ? 0 : 1);
});

test('refuses a picture that the site did not take', async () => {
  await useSite();
  await expect(CoreUser.changeProfilePicture(1, ADA)).rejects.toThrow();
});

test('sends preferences, and keeps what does not get through', async () => {
  const { demoSite } = await useSite();
  // This is the map that the demo site itself works with, so setting a value in it acts like a
  // change from another device.
  const onSite = preferencesOf(demoSite, ADA);
  expect(await CoreUser.getUserPreference(PREFERENCE)).toBeNull();
  await CoreUser.setUserPreference(PREFERENCE, 'list');
  expect([onSite.get(PREFERENCE), await CoreUser.getUserPreference(PREFERENCE)]).toEqual(['list', 'list']);

  playConnection('none');
  await CoreUser.setUserPreference(PREFERENCE, 'cards');
  expect([onSite.get(PREFERENCE), await CoreUser.getUserPreference(PREFERENCE)]).toEqual(['list', 'cards']);
  playConnection('wifi');
  // Reading sends nothing. The site still says 'list', the last value known from it, so the unsent
  // 'cards' stays valid.
  expect(await CoreUser.getUserPreference(PREFERENCE)).toBe('cards');
  // When the fresh read fails, the last known site value stands in for it, and the local choice
  // wins again.
  demoSite.failNext('servererror', { functionName: 'core_user_get_user_preferences' });
  expect(await CoreUser.getUserPreference(PREFERENCE)).toBe('cards');

  demoSite.failNext('servererror', { functionName: 'core_user_update_user_preferences' });
  // Doesn't reject although the request fails: the value stays stored for a later sync.
  await CoreUser.setUserPreference(PREFERENCE, 'summary');
  expect([onSite.get(PREFERENCE), await CoreUser.getUserPreference(PREFERENCE)]).toEqual(['list', 'summary']);

  // the user changes the preference on another device
  onSite.set(PREFERENCE, 'cards');
  // 'cards' was chosen here too, but offline, and never sent. The site can't have it from this
  // device, so it counts as a foreign change and replaces 'summary'.
  expect(await CoreUser.getUserPreference(PREFERENCE)).toBe('cards');
  expect(await CoreUserOffline.getChangedPreferences()).toEqual([]);
});

test.each([
  ['is as it was', 'list', 'list', 'cards'],
  ['has none', undefined, null, 'cards'],
  ['was changed elsewhere', 'summary', 'list', 'summary'],
  ['got one elsewhere', 'summary', null, 'summary'],
])("synchronises a preference when the site's %s", async (_, onSite, known, expected) => {
  const { demoSite } = await useSite();
  const preferences = preferencesOf(demoSite, ADA);
  // the test has to read the value of the site, and not a stored one
  await CoreUser.getUserPreferenceOnline(PREFERENCE);
  if (onSite) preferences.set(PREFERENCE, onSite);
  // The last argument is the site value that the device knew when the user chose 'cards'. With
  // 'list' known and 'summary' on the site, the site wins; with 'list' on both sides, 'cards' is
  // sent.
  await CoreUserOffline.setPreference(PREFERENCE, 'cards', known);

  await CoreUserSync.syncPreferences();
  expect(preferences.get(PREFERENCE)).toBe(expected);
  // Whichever side wins, both values agree afterwards and no sent value is left to wait for.
  expect(await CoreUserOffline.getPreference(PREFERENCE)).toEqual({
    name: PREFERENCE,
    value: expected,
    onlinevalue: expected,
    sent: null,
  });
});

test.each(['summary', 'list'])(
  'keeps what the user wants (%s) after the answer to an earlier choice got lost',
  async (wanted) => {
    const { demoSite, site } = await useSite();
    await CoreUser.setUserPreference(PREFERENCE, 'list');
    const write = site.write.bind(site);
    // The request reaches the site and only its answer is lost: the site has 'cards', while the
    // device still knows 'list' and notes 'cards' as sent.
    vi.spyOn(site, 'write').mockImplementationOnce(async (name: string, params?: object, preSets?: object) => {
      await write(name, params, preSets);
      throw new Error('No answer');
    });
    await CoreUser.setUserPreference(PREFERENCE, 'cards');
    playConnection('none');
    await CoreUser.setUserPreference(PREFERENCE, wanted);
    playConnection('wifi');
    // The site's 'cards' is recognised as sent from here, so the newer wish is sent. This matters
    // most for 'list', which equals the last known site value and would otherwise look unchanged.
    await CoreUserSync.syncPreferences();
    expect([preferencesOf(demoSite, ADA).get(PREFERENCE), await CoreUser.getUserPreference(PREFERENCE)]).toEqual([
      wanted,
      wanted,
    ]);
  },
);

test('does not go back to an old value on a bad line', async () => {
  const { demoSite } = await useSite();
  await CoreUser.setUserPreference(PREFERENCE, 'list');
  // Puts 'list' into the cache, the old answer that must not come back below.
  await CoreUser.getUserPreference(PREFERENCE);
  await CoreUser.setUserPreference(PREFERENCE, 'cards');
  // The device still believes that it is online, so the site is asked, fails, and the stored value
  // has to be used instead of a cached one.
  demoSite.offline = true;
  expect(await CoreUser.getUserPreference(PREFERENCE)).toBe('cards');
});

test.each(['read', 'write'] as const)(
  'keeps a preference that the user changes again during the %s of a sync',
  async (step) => {
    const { demoSite, site } = await useSite();
    const preferences = preferencesOf(demoSite, ADA);
    await CoreUser.setUserPreference(PREFERENCE, 'list');
    await CoreUserOffline.setPreference(PREFERENCE, 'cards');
    const call = site[step].bind(site);
    // The new choice falls between the site's answer and the next step of the sync.
    vi.spyOn(site, step).mockImplementationOnce(async <T>(name: string, params?: object, preSets?: object) => {
      const answer = await call<T>(name, params, preSets);
      await CoreUserOffline.setPreference(PREFERENCE, 'summary');
      return answer;
    });
    await CoreUserSync.syncPreferences();
    // During a read, the first pass already sends 'summary', as the value is fetched again just
    // before sending. During a write, it sends 'cards', and this second pass has to bring
    // 'summary'.
    await CoreUserSync.syncPreferences();
    expect([preferences.get(PREFERENCE), await CoreUser.getUserPreference(PREFERENCE)]).toEqual(['summary', 'summary']);
  },
);

test('works on the site that it was asked for, and stays there when that fails', async () => {
  const { demoSite, site: other } = await useSite();
  // The second login makes the teacher's site the current one, so a forgotten site id would show
  // up there.
  const current: CoreSite = await logIn(demoSite, 'teacher');
  await CoreUser.getProfile(MEI, undefined, false, other.getId());
  await expect.poll(async () => (await other.getDb().getAllRecords('users')).length).toBe(1);
  expect(await current.getDb().getAllRecords('users')).toEqual([]);

  await CoreUserOffline.setPreference(PREFERENCE, 'cards', undefined, other.getId());
  await CoreUserSync.syncPreferences(other.getId());
  expect([
    preferencesOf(demoSite, ADA).get(PREFERENCE),
    preferencesOf(demoSite, CoreSites.getCurrentSiteUserId()).size,
  ]).toEqual(['cards', 0]);

  await CoreUserOffline.setPreference(PREFERENCE, 'list', undefined, other.getId());
  demoSite.failNext('servererror', { functionName: 'core_user_get_user_preferences' });
  await expect(CoreUserSync.syncPreferences(other.getId())).rejects.toThrow();
  // The failed read stops the sync before anything is sent. 'list' stays waiting, next to the
  // 'cards' that the earlier sync delivered.
  expect(await CoreUserOffline.getChangedPreferences(other.getId())).toMatchObject([
    { value: 'list', onlinevalue: 'cards' },
  ]);
});
