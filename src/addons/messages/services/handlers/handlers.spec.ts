/*
 * Tests what the message handlers do with counts, pushes, clicks, links and users. Before each
 * test a new log-in gives a demo site and its account, which the tests then alter as they need.
 * The badge is driven by events and pushes, while the handlers for clicks and links are called
 * directly and judged by what they pass to a spy on the navigator.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { MAIN_MENU_HANDLER_BADGE_UPDATED } from '@/core/features/mainmenu/constants';
import { CorePushNotificationsDelegate } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import { ADDON_MESSAGES_CONTACT_REQUESTS_COUNT, ADDON_MESSAGES_UNREAD_CONVERSATION_COUNTS } from '../../constants';
import { AddonMessagesContactRequestLinkHandler } from './contact-request-link';
import { AddonMessagesDiscussionLinkHandler } from './discussion-link';
import { AddonMessagesIndexLinkHandler } from './index-link';
import { AddonMessagesMainMenuHandler } from './mainmenu';
import { AddonMessagesPushClickHandler } from './push-click';
import { AddonMessagesSendMessageUserHandler } from './user-send-message';

let demoSite: DemoSite;
let site: CoreSite;
beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite());
});

/**
 * Makes the demo site one without conversations. The info is fetched again because the app goes by
 * what it has stored of the site's functions.
 */
async function playOldSite(): Promise<void> {
  demoSite.missingFunctions.add('core_message_get_conversations');
  await CoreSites.updateSiteInfo(site.getId());
}

describe('the badge of the tab', () => {
  // Has to be called before the counts change, as it records only the updates that come after it.
  const listen = () => {
    const told = vi.fn();
    CoreEvents.on(MAIN_MENU_HANDLER_BADGE_UPDATED, ({ value }) => told(value));
    return told;
  };
  // Favourites and the user's own conversation stay at 0, so the unread total is `individual` plus
  // `group`.
  const count = (individual: number, group = 0, orMore?: boolean) =>
    CoreEvents.trigger(
      ADDON_MESSAGES_UNREAD_CONVERSATION_COUNTS,
      { favourites: 0, individual, group, self: 0, orMore },
      site.getId(),
    );

  it('counts unread conversations and contact requests', async () => {
    const told = listen();
    const data = AddonMessagesMainMenuHandler.getDisplayData();
    expect(data).toMatchObject({ badge: '', loading: true });
    await vi.waitFor(() => expect(data).toMatchObject({ badge: '5', loading: false }));

    // 2 and 1 unread conversations and 3 contact requests make the 6 expected below.
    count(2, 1);
    CoreEvents.trigger(ADDON_MESSAGES_CONTACT_REQUESTS_COUNT, { count: 3 }, site.getId());
    expect(data.badge).toBe('6');
    const before = told.mock.calls.length;
    // 3 unread and 3 requests are 6 again, so nothing is told. The next line gives 9 + 9 + 3 = 21,
    // and `orMore` adds the plus sign to the badge but not to the value that is told.
    count(3);
    count(9, 9, true);
    expect([data.badge, told.mock.calls.slice(before)]).toEqual(['21+', [[21]]]);
  });

  // The second 0 repeats the first and isn't told. The log-out makes the handler forget it, so the
  // third is told again, and the count of another site is ignored. Nothing is awaited, so no
  // answer of the demo site can come in between.
  it('begins anew for each account', () => {
    const told = listen();
    AddonMessagesMainMenuHandler.getDisplayData();
    count(0);
    count(0);
    CoreEvents.trigger(CoreEvents.LOGOUT, { siteId: site.getId() });
    count(0);
    CoreEvents.trigger(ADDON_MESSAGES_CONTACT_REQUESTS_COUNT, { count: 3 }, 'another site');
    expect(told.mock.calls).toEqual([[0], [0]]);
  });

  it('follows what is pushed for this site', async () => {
    AddonMessagesMainMenuHandler.getDisplayData();
    // The first load asks the site as well; its calls must be out before the list is emptied, or
    // they would be counted below.
    await vi.waitFor(() => expect(demoSite.received.length).toBeGreaterThan(1));
    demoSite.received.length = 0;
    const siteId = site.getId();
    for (const payload of [
      { site: 'other', notif: '0' },
      { site: siteId, notif: 1, name: 'posts' },
    ])
      CorePushNotificationsDelegate.received(payload);
    // Of the three pushes only this one matters: the first is for another site and the second has
    // a name that isn't about messages. It makes the handler ask for both of its counts anew.
    CorePushNotificationsDelegate.received({ site: siteId, notif: 1, name: 'messagecontactrequests' });
    await vi.waitFor(() =>
      expect(
        demoSite.received.filter(({ name }) => name.startsWith('core_message')).map(({ name }) => name),
      ).toHaveLength(2),
    );
  });
});

describe('a message that was pushed', () => {
  // A push without `notif`, or with '0', is a message. With `notif` set, as a number or as text,
  // the name decides, and only contact requests are taken.
  test.each([
    ['0', undefined, true],
    [undefined, undefined, true],
    [1, 'posts', false],
    ['1', 'messagecontactrequests', true],
  ])('notif %s of %s: %s', async (notif, name, handled) => {
    expect(await AddonMessagesPushClickHandler.handles({ site: site.getId(), notif, name })).toBe(handled);
  });

  // Both ids are in the payload, and the site decides which is used: the conversation where there
  // are conversations, the sender on an older site. The texts become numbers in the parameters.
  // Without ids only the list of messages opens.
  it.each([
    [false, { convid: '12', userfromid: '5' }, { path: 'discussion/12', options: { params: { conversationId: 12 } } }],
    [true, { convid: '12', userfromid: '5' }, { path: 'discussion/user/5', options: { params: { userId: 5 } } }],
    [false, {}, undefined],
  ])('opens its conversation (older site: %s, %j)', async (isOld, payload, nextNavigation) => {
    if (isOld) await playOldSite();
    const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
    const siteId = site.getId();
    await AddonMessagesPushClickHandler.handleClick({ site: siteId, ...payload });
    expect(navigate).toHaveBeenCalledWith('messages', { siteId, preferCurrentTab: false, nextNavigation });
  });
});

// The account is user 3, so `user1=4` is somebody else's link. `user1=3` alone opens nothing: it
// names no partner, and the handler for all messages refuses any link with a user's number.
test.each([
  ['/message/index.php', 'messages'],
  ['/message/index.php?view=contacts', 'messages'],
  ['/message/index.php?id=5', '/messages/discussion/user/5'],
  ['/message/index.php?user1=3&user2=5', '/messages/discussion/user/5'],
  ['/message/index.php?user1=4&user2=5', undefined],
  ['/message/index.php?user1=3', undefined],
  ['/message/pendingcontactrequests.php', '/messages/contacts'],
  ['/message/edit.php', undefined],
])('the link %s opens %s', async (url, path) => {
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  const siteId = site.getId();
  const params = Object.fromEntries(new URL(url, demoSite.url).searchParams);
  // All three handlers get each link, so the check at the end also shows that no two of them open
  // the same one.
  for (const handler of [
    AddonMessagesIndexLinkHandler,
    AddonMessagesDiscussionLinkHandler,
    AddonMessagesContactRequestLinkHandler,
  ]) {
    if (!handler.handles(url) || !(await handler.isEnabled(siteId, url, params))) continue;
    for (const { action } of handler.getActions([siteId], url, params)) action(siteId);
  }
  expect(navigate.mock.calls.map(([target]) => target)).toEqual(path ? [path] : []);
});

// User 3 is the account itself and user 5 somebody else, so only the first answer changes with the
// version.
test('people can write to everybody, and to themselves where the site has a place for it', async () => {
  const isEnabled = (id: number) => AddonMessagesSendMessageUserHandler.isEnabledForUser({ id, fullname: '' });
  expect([await isEnabled(3), await isEnabled(5)]).toEqual([true, true]);
  site.setInfo({ ...site.getInfo()!, version: '2018120300' }); // 3.6
  expect([await isEnabled(3), await isEnabled(5)]).toEqual([false, true]);
});
