/*
 * Tests the provider, the helper and the two list sources together against a demo site. The
 * student, user 3, is logged in anew before each test, and the site's data holds 36 unread and 15
 * read notifications for that user, on which the expected numbers rest. Failures are provoked with
 * failNext, and demoSite.received shows which requests really went out.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { notificationsOf } from '../../../../demo-site/data/notifications';
import type { DemoSite } from '../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import { AddonLegacyNotificationsNotificationsSource } from '../classes/legacy-notifications-source';
import { AddonNotificationsNotificationsSource } from '../classes/notifications-source';
import { ADDON_NOTIFICATIONS_READ_CHANGED_EVENT, AddonNotificationsReadFilter } from '../constants';
import type { AddonNotificationsRecord } from '../types';
import { AddonNotifications } from './notifications';
import { AddonNotificationsHelper } from './notifications-helper';

const ADA = 3;
const MEI = 5;
const UNREAD = 36;
const READ = 15;
let demoSite: DemoSite, site: CoreSite;

beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite('student', { schemas: [USER_SITE_SCHEMA] }));
});

/**
 * An unread notification from the no-reply user, in which a test replaces just what matters to it.
 */
const record = (more: Partial<AddonNotificationsRecord>): AddonNotificationsRecord => ({
  id: 1,
  useridfrom: -10,
  userfromfullname: 'Nobody',
  useridto: ADA,
  subject: '',
  text: '',
  fullmessage: 'Plain',
  fullmessagehtml: '',
  smallmessage: 'Short',
  timecreated: 1,
  timeread: null,
  ...more,
});

test('adds what the app shows of a notification', async () => {
  // The first one gets course 42 from the link in its HTML and the sender's name from the user
  // with id 5. Its customdata is broken JSON and must end as an empty object instead of an error.
  const [first, second] = await AddonNotifications.formatNotificationsData([
    record({
      fullmessagehtml: '<a href="https://s.example/course/view.php?id=42">Here</a>',
      component: 'mod_quiz',
      useridfrom: MEI,
      customdata: '{',
    }),
    record({
      customdata: '{"courseid":"7","notificationiconurl":"a.png","notificationpictureurl":"b.png"}',
      component: 'kestro',
      timeread: 5,
    }),
  ]);
  expect(first).toMatchObject({
    courseid: 42,
    read: false,
    userfromfullname: 'Mei Lin',
    profileimageurlfrom: expect.stringContaining('http') as string,
    customdata: {},
  });
  expect([first.iconurl, first.mobiletext]).toEqual([expect.stringContaining('quiz'), expect.stringContaining('Here')]);
  // Here customdata decides: '7' becomes the number 7, and the picture is chosen over the icon.
  // With no HTML the plain message is shown.
  expect(second).toMatchObject({
    courseid: 7,
    read: true,
    imgUrl: 'b.png',
    mobiletext: 'Plain',
    userfromfullname: 'Nobody',
    iconurl: undefined,
  });
});

test('a push looks like any notification', async () => {
  // Has no sender, receiver or picture, so the no-reply user, the current user and senderImage
  // have to fill in.
  const payload = {
    id: '7',
    title: 'Essay',
    message: 'Graded',
    senderImage: 'me.png',
    customdata: { cmid: '3' },
    kestrocomponent: 'mod_assign',
  };
  expect(await AddonNotifications.convertPushToMessage(payload)).toMatchObject({
    id: 7,
    useridfrom: -10,
    userfromfullname: 'No reply',
    useridto: ADA,
    subject: 'Essay',
    mobiletext: 'Graded',
    imgUrl: 'me.png',
    read: false,
  });
  // The sender's image is added to a copy; the caller's object stays as it was.
  expect(payload.customdata).toEqual({ cmid: '3' });
});

test("counts what is unread, also on sites that don't", async () => {
  expect(await AddonNotifications.getUnreadNotificationsCount()).toEqual({ count: UNREAD, hasMore: false });
  demoSite.failNext('accessexception');
  expect(await AddonNotifications.getUnreadNotificationsCount()).toEqual({ count: 0, hasMore: false });
  const info = site.getInfo()!;
  // Without the counting function the site is asked for 21 listed ones instead. 21 of the 36 come
  // back, so the answer is 20 and that there are more.
  site.setInfo({
    ...info,
    functions: info.functions?.filter(({ name }) => !name.includes('unread_notification_count')),
  });
  expect(await AddonNotifications.getUnreadNotificationsCount()).toEqual({ count: 20, hasMore: true });
});

describe('a notification that is read', () => {
  const changed = vi.fn();
  const mark = (notification: object) => AddonNotificationsHelper.markNotificationAsRead(notification);
  // Empties the log of requests as it reads it, so a call tells only what was sent since the last
  // one.
  const takeMarked = () =>
    demoSite.received
      .splice(0)
      .filter(({ name }) => name.includes('mark'))
      .map(({ params }) => params['notificationid']);
  beforeEach(() => {
    changed.mockClear();
    CoreEvents.on(ADDON_NOTIFICATIONS_READ_CHANGED_EVENT, changed, site.getId());
  });

  test('counts as such at once, whatever the site says', async () => {
    const [notification] = await AddonNotifications.getNotificationsWithStatus(AddonNotificationsReadFilter.UNREAD);
    demoSite.failNext('accessexception', { functionName: 'core_message_mark_notification_read' });
    // Elements are evaluated in order: the first call marks despite the refusal, the second finds
    // `read` set and sends nothing.
    expect([await mark(notification), await mark(notification), notification.read]).toEqual([true, false, true]);
    expect(takeMarked()).toEqual([String(notification.id)]);
    expect(changed.mock.calls).toEqual([[expect.objectContaining({ id: notification.id, siteId: site.getId() })]]);
  });

  test('may be a push, whose site and stored id count', async () => {
    expect([
      await mark({ id: '7', savedmessageid: '9', site: site.getId() }),
      await mark({ title: 'Without id' }),
    ]).toEqual([true, false]);
    expect(takeMarked()).toEqual(['9']);
    expect(changed).toHaveBeenCalledWith(expect.objectContaining({ id: 9 }));
  });
});

describe('the list', () => {
  // Gives the ids of the whole list so far, not just of the page that was added.
  const load = async (source: AddonNotificationsNotificationsSource): Promise<number[]> => {
    await source.load();
    return source.getItems()!.map(({ id }) => id);
  };

  test('leaves out nothing when some were read or have come meanwhile', async () => {
    const source = new AddonNotificationsNotificationsSource();
    const all = notificationsOf(demoSite, ADA)
      .filter(({ timeread }) => !timeread)
      .map(({ id }) => id);
    expect(await load(source)).toHaveLength(20);
    // Five of the first 20 are read, which leaves 31 unread on the site. Going on at offset 20
    // there would start at what was offset 25 before and miss five, so the source has to make up
    // for that.
    for (const notification of source.getItems()!.slice(2, 7))
      await AddonNotificationsHelper.markNotificationAsRead(notification);
    await load(source);
    expect([new Set(await load(source)), source.isCompleted()]).toEqual([new Set(all), true]);

    await source.reload();
    expect(source.getItems()!.some(({ read }) => read)).toBe(false);
  });

  test.each([AddonNotificationsNotificationsSource, AddonLegacyNotificationsNotificationsSource])(
    'is as long as before when it is loaded again',
    async (Source) => {
      const source = new Source();
      await load(source);
      const before = await load(source);
      await source.reload();
      // Makes sure that more than one page was compared; a single page would come back with a
      // plain first load, too.
      expect(before.length).toBeGreaterThan(20);
      expect(source.getItems()!.map(({ id }) => id)).toEqual(before);
    },
  );

  test('of the device stands in for that of the site, unless it is empty', async () => {
    // The first source fills the store from the site; the second is new and so can only have what
    // was stored.
    const loadStored = async (): Promise<number | undefined> => {
      await load(new AddonNotificationsNotificationsSource());
      const source = new AddonNotificationsNotificationsSource();
      await source.loadStored();
      return source.getItems()?.length;
    };
    expect(await loadStored()).toBe(20);
    await AddonNotifications.markAllNotificationsAsRead();
    await AddonNotifications.invalidateNotificationsList();
    expect(await loadStored()).toBeUndefined();
  });

  test('of older sites goes on with those that were read', async () => {
    const source = new AddonLegacyNotificationsNotificationsSource();
    const pages: number[] = [];
    // Lengths are totals: the second page brings the last 16 unread and 4 read ones, the third the
    // other 11 read.
    do pages.push((await load(source)).length);
    while (!source.isCompleted());
    expect(pages).toEqual([20, 40, UNREAD + READ]);
    expect(new Set(source.getItems()!.map(({ id }) => id)).size).toBe(UNREAD + READ);
  });
});
