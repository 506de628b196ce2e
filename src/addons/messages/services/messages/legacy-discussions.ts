/*
 * Reads messages between people from sites that have no conversations, and builds from them either
 * one discussion or a list with the newest message per person. A request covers one direction and
 * either read or unread messages, so a full picture takes up to four of them: one method joins
 * unread and read, and its callers join received and sent. Messages that wait on the device are
 * added last. Times are turned into milliseconds as soon as an answer arrives, so all later
 * comparisons use that unit.
 */
import { CoreError } from '@/core/classes/errors/error';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreUser } from '@/core/features/user/services/user';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { ADDON_MESSAGES_LIMIT } from '../../constants';
import type {
  AddonMessagesDiscussion,
  AddonMessagesDiscussionMessage,
  AddonMessagesLegacyMessage,
  AddonMessagesOfflineUserMessage,
} from '../../types';
import { AddonMessagesOffline } from '../messages-offline';
import { AddonMessagesChanges } from './changes';
import { toMilliseconds } from './conversations';
import { cacheUse, FROM_SITE_ONCE } from './presets';

interface GetMessagesParams {
  /**
   * May be 0 as well, when asking for what the user has sent to no matter whom.
   */
  useridto: number;
  /** 0 for anybody. */
  useridfrom: number;
  read: boolean;
  limitfrom: number;
  limitnum: number;
}

/**
 * The keys are the ids of the other people, never of the message.
 */
type Discussions = Record<number, AddonMessagesDiscussion>;

/** The messages of sites without conversations: there, people write to one another only. */
export class AddonMessagesLegacyDiscussions extends AddonMessagesChanges {
  async getMessages(
    params: GetMessagesParams,
    preSets: CoreSiteWSPreSets,
    siteId?: string,
  ): Promise<{ messages: AddonMessagesLegacyMessage[] }> {
    const site = await CoreSites.getSite(siteId);
    const result = await site.read<{ messages?: AddonMessagesLegacyMessage[] }>(
      'core_message_get_messages',
      { ...params, type: 'conversations', newestfirst: true },
      preSets,
    );
    // An empty list is a valid answer and passes; only a missing one is an error.
    if (!result.messages) throw new CoreError('Error fetching recent messages');
    for (const message of result.messages) {
      message.read = params.read;
      message.timecreated = toMilliseconds(message.timecreated);
      message.timeread = toMilliseconds(message.timeread);
    }
    return { messages: result.messages };
  }

  /** The unread ones, and then as many others as there is room for. */
  async getRecentMessages(
    params: Pick<GetMessagesParams, 'useridto' | 'useridfrom' | 'limitnum'>,
    preSets: CoreSiteWSPreSets,
    limitFromUnread = 0,
    limitFromRead = 0,
    _toDisplay?: boolean,
    siteId?: string,
  ): Promise<AddonMessagesLegacyMessage[]> {
    const { limitnum } = params;
    const { messages: unread } = await this.getMessages(
      { ...params, read: false, limitfrom: limitFromUnread },
      preSets,
      siteId,
    );
    // A failure of this first request reaches the caller, unlike one of the second. When the
    // unread messages fill the limit, the second request is spared.
    if (unread.length >= limitnum) return unread;

    // With a limit of 50 and 12 unread messages, this asks for 38 read ones. The offset is
    // separate, as the site counts the two kinds apart.
    const rest = { ...params, limitnum: limitnum - unread.length, read: true, limitfrom: limitFromRead };
    // without these, the unread ones are still of use
    const read = await CoreUtils.ignoreErrors(this.getMessages(rest, preSets, siteId));
    // Unread ones come first whatever their time, so the list as a whole isn't in order of time.
    // getDiscussions relies on unread before read.
    return [...unread, ...(read?.messages ?? [])];
  }

  /** The newest messages exchanged with somebody. The four numbers tell how many of each kind are there already. */
  async getDiscussion(
    userId: number,
    excludePending?: boolean,
    limitFromReceivedUnread = 0,
    limitFromReceivedRead = 0,
    limitFromSentUnread = 0,
    limitFromSentRead = 0,
    toDisplay = true,
    siteId?: string,
  ): Promise<{ messages: (AddonMessagesLegacyMessage | AddonMessagesOfflineUserMessage)[]; canLoadMore: boolean }> {
    const site = await CoreSites.getSite(siteId);
    const me = site.getUserId();
    const limitnum = ADDON_MESSAGES_LIMIT;
    // One number above 0 is enough, as a page may have brought only one kind of message.
    const isLaterPage = [limitFromReceivedUnread, limitFromReceivedRead, limitFromSentUnread, limitFromSentRead].some(
      (from) => from > 0,
    );
    // The first page may come from the cache. Later ones are asked from the site each time and not
    // stored.
    const preSets = { cacheKey: this.getCacheKeyForDiscussion(userId), ...(isLaterPage && FROM_SITE_ONCE) };
    const read = (
      useridto: number,
      useridfrom: number,
      fromUnread: number,
      fromRead: number,
    ): Promise<AddonMessagesLegacyMessage[]> =>
      this.getRecentMessages(
        { useridto, useridfrom, limitnum },
        preSets,
        fromUnread,
        fromRead,
        toDisplay,
        site.getId(),
      );
    // Each direction may fill the whole limit by itself, so together they can bring up to twice as
    // many.
    const [received, sent] = await Promise.all([
      read(me, userId, limitFromReceivedUnread, limitFromReceivedRead),
      read(userId, me, limitFromSentUnread, limitFromSentRead),
    ]);

    const all = [...received, ...sent];
    const isFull = all.length > limitnum;
    // With a limit of 50, 30 received and 20 sent mean that both directions ran out before their
    // own limit, so nothing is left. 50 received and none sent only show that the limit was
    // reached, so there may be more.
    const canLoadMore = isFull || (all.length === limitnum && !(received.length && sent.length));
    // 30 received and 40 sent make 70, of which the last 50 stay. This needs sortMessages to put
    // the newest at the end. Lists that aren't cut stay unsorted.
    const messages = isFull ? this.sortMessages(all).slice(-limitnum) : all;
    // These come on top of the limit and have no influence on canLoadMore.
    const pending = excludePending ? [] : await AddonMessagesOffline.getMessages(userId, site.getId());
    return { messages: [...messages, ...pending], canLoadMore };
  }

  /** The newest message with each person, by their ids. */
  async getDiscussions(siteId?: string): Promise<Discussions> {
    const site = await CoreSites.getSite(siteId);
    const me = site.getUserId();
    const id = site.getId();
    const preSets = { cacheKey: this.getCacheKeyForDiscussions() };
    const limitnum = ADDON_MESSAGES_LIMIT;
    // Only the latest messages of each direction are looked at, so somebody whose messages are all
    // older than those doesn't appear.
    const [received, sent, waiting] = await Promise.all([
      this.getRecentMessages({ useridto: me, useridfrom: 0, limitnum }, preSets, 0, 0, false, id),
      this.getRecentMessages({ useridto: 0, useridfrom: me, limitnum }, preSets, 0, 0, false, id),
      AddonMessagesOffline.getAllMessages(id),
    ]);

    const discussions: Discussions = {};
    // The first message of a person creates the entry and settles its name and unread mark; later
    // ones can only replace the message. So received messages have to be added before sent ones:
    // if a sent one came first, the unread mark would be lost.
    const add = (
      user: number,
      fullname: string,
      message: Omit<AddonMessagesDiscussionMessage, 'user'>,
      isUnread = false,
    ): void => {
      const discussion = (discussions[user] ??= { fullname, profileimageurl: '', ...(isUnread && { unread: true }) });
      if (!discussion.message || isNewer(message, discussion.message)) discussion.message = { ...message, user };
    };
    const describe = ({ id: messageId, text, timecreated }: AddonMessagesLegacyMessage) => ({
      id: messageId,
      message: text,
      timecreated,
      pending: false,
    });
    // A message without a time of reading is unread, except when the user wrote it to themselves.
    for (const message of received)
      add(
        message.useridfrom,
        message.userfromfullname ?? '',
        describe(message),
        !message.timeread && message.useridfrom !== me,
      );
    for (const message of sent) add(message.useridto, message.usertofullname ?? '', describe(message));
    // Messages to conversations have no touserid and are left out. The empty name matters only
    // when nothing was exchanged with that person before.
    for (const message of waiting) {
      if ('touserid' in message)
        add(message.touserid, '', { id: 0, message: message.text, timecreated: message.timecreated, pending: true });
    }

    // Has to end before the users are stored, as the images are stored with them.
    await this.getDiscussionsUserImg(discussions, id);
    this.storeUsersFromDiscussions(discussions, id);
    return discussions;
  }

  /**
   * Fills in the images in the given object itself and returns that same object. If a profile
   * can't be read, its discussion is left without an image and the others aren't affected.
   */
  async getDiscussionsUserImg(discussions: Discussions, siteId?: string): Promise<Discussions> {
    await Promise.all(
      Object.values(discussions).map(async (discussion) => {
        if (discussion.profileimageurl || !discussion.message) return;
        const user = await CoreUtils.ignoreErrors(CoreUser.getProfile(discussion.message.user, 0, true, siteId));
        discussion.profileimageurl = user?.profileimageurl;
      }),
    );
    return discussions;
  }

  /**
   * Only those with a name: somebody to whom the user has only written offline has none there, but may have one on the
   * device.
   */
  storeUsersFromDiscussions(discussions: Discussions, siteId?: string): void {
    const users = Object.entries(discussions)
      .filter(([, { fullname }]) => fullname)
      .map(([id, { fullname, profileimageurl }]) => ({ id: Number(id), fullname, profileimageurl }));
    // Nobody waits for this, and a failure goes unnoticed: the discussions can be shown without
    // it.
    void CoreUtils.ignoreErrors(CoreUser.storeUsers(users, siteId));
  }

  /**
   * Brings one page at most. It shares its cache key with getDiscussions, so invalidating that key
   * affects both. If both flags are set, forceCache wins.
   */
  getUnreadReceivedMessages(
    _toDisplay?: boolean,
    forceCache = false,
    ignoreCache = false,
    siteId?: string,
  ): Promise<{ messages: AddonMessagesLegacyMessage[] }> {
    return CoreSites.getSite(siteId).then((site) =>
      this.getMessages(
        { useridto: site.getUserId(), useridfrom: 0, read: false, limitfrom: 0, limitnum: ADDON_MESSAGES_LIMIT },
        { cacheKey: this.getCacheKeyForDiscussions(), ...cacheUse(forceCache, ignoreCache) },
        siteId,
      ),
    );
  }
}

type Comparable = Pick<AddonMessagesDiscussionMessage, 'id' | 'timecreated' | 'pending'>;

/** What waits on the device is newer than anything that the site has. */
function isNewer(message: Comparable, other: Comparable): boolean {
  // With equal times the higher id wins, so 9 beats 7. Two waiting messages both have id 0, so on
  // equal times the one added first stays.
  if (message.pending !== other.pending) return message.pending;
  return (
    message.timecreated > other.timecreated || (message.timecreated === other.timecreated && message.id > other.id)
  );
}
