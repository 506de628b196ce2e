import {
  type CoreItemsPage,
  CoreRoutedItemsManagerSource,
} from '@/core/classes/items-management/routed-items-manager-source';
import { CoreSwipeNavigationItemsManager } from '@/core/classes/items-management/swipe-navigation-items-manager';
import { CoreUser } from '@/core/features/user/services/user';
import { type CoreGroupInfo, CoreGroups } from '@/core/services/groups';
import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreError } from '@/core/classes/errors/error';
import { ADDON_MOD_FORUM_DISCUSSIONS_PER_PAGE } from '../constants';
import type { AddonModForumStoredDiscussion } from '../services/database';
import { AddonModForum } from '../services/forum';
import { AddonModForumOffline } from '../services/forum-offline';
import type {
  AddonModForumAddPermission,
  AddonModForumDiscussionItem,
  AddonModForumRecord,
  AddonModForumSortOption,
} from '../types';

/** Stands for the form of a new discussion. */
export interface AddonModForumNewDiscussionForm {
  newDiscussion: true;
}

/** A discussion that waits on the device, as it is listed. */
export type AddonModForumOfflineDiscussion = AddonModForumStoredDiscussion & {
  userfullname?: string;
  userpictureurl?: string;
  groupname?: string;
};

/** A row of the list. */
export type AddonModForumListedDiscussion = AddonModForumDiscussionItem | AddonModForumOfflineDiscussion;

export type AddonModForumListItem = AddonModForumListedDiscussion | AddonModForumNewDiscussionForm;

/**
 * The discussions of a forum: the form of a new one, those that wait on the device, then those of the site, page by
 * page.
 */
export class AddonModForumDiscussionsSource extends CoreRoutedItemsManagerSource<AddonModForumListItem> {
  static readonly NEW_DISCUSSION: AddonModForumNewDiscussionForm = { newDiscussion: true };

  forum?: AddonModForumRecord;
  /** Whether the site notes what the user has read. */
  trackPosts = false;
  groupInfo?: CoreGroupInfo;
  /** Whether the user may start discussions for all participants; nothing when the site hasn't told. */
  allPartsPermissions?: AddonModForumAddPermission;
  usesGroups = false;
  supportsChangeGroup = false;
  selectedSortOrder: AddonModForumSortOption | null = null;
  /** 0 for all participants. */
  groupId = 0;
  canAddDiscussionToGroup = true;
  /** Whether the site could not be asked for its discussions, and the device has none of them. */
  errorLoadingDiscussions = false;

  /** How many pages the next load brings. */
  pagesToReload = 1;

  /**
   * @param DISCUSSIONS_PATH_PREFIX What comes before the paths of the items, where the list stands among the contents
   * of a course.
   */
  constructor(
    readonly COURSE_ID: number,
    readonly CM_ID: number,
    readonly DISCUSSIONS_PATH_PREFIX: string,
  ) {
    super();
  }

  isNewDiscussionForm(item: AddonModForumListItem): item is AddonModForumNewDiscussionForm {
    return 'newDiscussion' in item;
  }

  isOnlineDiscussion(item: AddonModForumListItem): item is AddonModForumDiscussionItem {
    return 'id' in item;
  }

  isOfflineDiscussion(item: AddonModForumListItem): item is AddonModForumOfflineDiscussion {
    return !this.isNewDiscussionForm(item) && !this.isOnlineDiscussion(item);
  }

  override getItemPath(item: AddonModForumListItem): string {
    if (this.isOnlineDiscussion(item)) return this.DISCUSSIONS_PATH_PREFIX + item.discussion;
    return `${this.DISCUSSIONS_PATH_PREFIX}new/${this.isNewDiscussionForm(item) ? 0 : item.timecreated}`;
  }

  override getItemQueryParams(item: AddonModForumListItem): CoreNavigationParams {
    const { COURSE_ID: courseId, CM_ID: cmId, forum, trackPosts, usesGroups, groupId } = this;
    const params = { courseId, cmId, forumId: forum?.id };
    if (this.isOnlineDiscussion(item)) return { ...params, discussion: item, trackPosts };
    return this.isNewDiscussionForm(item) && usesGroups ? { ...params, groupId } : params;
  }

  async loadForum(): Promise<void> {
    this.forum = await AddonModForum.getForum(this.COURSE_ID, this.CM_ID);
    this.trackPosts = this.forum.istracked ?? this.trackPosts;
  }

  async loadGroupInfo(forumId: number): Promise<void> {
    const [groupInfo, permissions] = await Promise.all([
      CoreGroups.getActivityGroupInfo(this.CM_ID),
      CoreUtils.ignoreErrors(AddonModForum.canAddDiscussionToAll(forumId, { cmId: this.CM_ID })),
    ]);
    this.groupInfo = groupInfo;
    this.allPartsPermissions = permissions;
    this.supportsChangeGroup = AddonModForum.isGetDiscussionPostsAvailable();
    this.usesGroups = groupInfo.separateGroups || groupInfo.visibleGroups;
    this.groupId = CoreGroups.validateGroupId(this.groupId, groupInfo);
    await this.loadSelectedGroupData();
  }

  async loadSelectedGroupData(): Promise<void> {
    const { usesGroups, groupId, forum, CM_ID: cmId, allPartsPermissions } = this;
    if (!usesGroups) this.canAddDiscussionToGroup = true;
    else if (!groupId) this.canAddDiscussionToGroup = allPartsPermissions?.status ?? true;
    else
      this.canAddDiscussionToGroup =
        !forum || (await AddonModForum.canAddDiscussion(forum.id, groupId, { cmId })).status;
  }

  async invalidateCache(): Promise<void> {
    const { forum } = this;
    await Promise.all([
      AddonModForum.invalidateForumData(this.COURSE_ID),
      ...(forum
        ? [
            AddonModForum.invalidateDiscussionsList(forum.id),
            AddonModForum.invalidateCanAddDiscussion(forum.id),
            CoreGroups.invalidateActivityGroupInfo(forum.cmid),
          ]
        : []),
    ]);
  }

  async invalidateList(): Promise<void> {
    if (this.forum) await AddonModForum.invalidateDiscussionsList(this.forum.id);
  }

  protected override getPageLength(): number {
    return ADDON_MOD_FORUM_DISCUSSIONS_PER_PAGE;
  }

  /** Only those of the site come in pages. */
  override getPagesLoaded(): number {
    return Math.ceil((this.items ?? []).filter((item) => this.isOnlineDiscussion(item)).length / this.getPageLength());
  }

  protected override async loadPageItems(page: number): Promise<CoreItemsPage<AddonModForumListItem>> {
    const first = page ? [] : [AddonModForumDiscussionsSource.NEW_DISCUSSION, ...(await this.loadOfflineDiscussions())];
    const end = page + this.pagesToReload;
    this.pagesToReload = 1;
    const items: AddonModForumListItem[] = first;
    let hasMoreItems = true;
    for (let next = page; next === page || (hasMoreItems && next < end); next++) {
      const { discussions, canLoadMore } = await this.loadOnlineDiscussions(next);
      items.push(...discussions);
      hasMoreItems = canLoadMore;
    }
    return { items, hasMoreItems };
  }

  async loadOnlineDiscussions(
    page: number,
  ): Promise<{ discussions: AddonModForumDiscussionItem[]; canLoadMore: boolean }> {
    const { forum, selectedSortOrder, groupId, usesGroups } = this;
    if (!forum || !selectedSortOrder)
      throw new CoreError("Can't load discussions without a forum or selected sort order");

    try {
      const options = { cmId: forum.cmid, sortOrder: selectedSortOrder.value, page, groupId };
      const { discussions: answered, canLoadMore } = await AddonModForum.getDiscussions(forum.id, options);
      this.errorLoadingDiscussions = false;
      const discussions = usesGroups ? await AddonModForum.formatDiscussionsGroups(forum.cmid, answered) : answered;
      if (forum.type === 'single') {
        const first = discussions.find(({ userfullname, parent }) => userfullname && parent === 0);
        // the first post of such a forum is its own description, so no author is shown
        if (first) first.userfullname = false;
      }
      this.trackPosts ||= forum.istracked === undefined && discussions.some(({ numunread }) => numunread > 0);
      return { discussions, canLoadMore };
    } catch (error) {
      if (page > 0 || CoreUtils.isWebServiceError(error)) throw error;
      this.errorLoadingDiscussions = true;
      return { discussions: [], canLoadMore: false };
    }
  }

  async loadOfflineDiscussions(): Promise<AddonModForumOfflineDiscussion[]> {
    const { forum, usesGroups } = this;
    if (!forum) throw new CoreError("Can't load discussions without a forum");

    const stored: AddonModForumOfflineDiscussion[] = (await AddonModForumOffline.getNewDiscussions(forum.id))
      .filter(({ message }) => message) // the others are deleted
      // sites send subjects as HTML, so this one has to be HTML as well
      .map((discussion) => ({ ...discussion, subject: CoreTextUtils.escapeHTML(discussion.subject) }));
    const discussions = usesGroups ? await AddonModForum.formatDiscussionsGroups(forum.cmid, stored) : stored;
    if (forum.type !== 'single') {
      await Promise.all(
        discussions.map(async (discussion) => {
          const user = await CoreUtils.ignoreErrors(CoreUser.getProfile(discussion.userid, this.COURSE_ID, true));
          if (user) Object.assign(discussion, { userfullname: user.fullname, userpictureurl: user.profileimageurl });
        }),
      );
    }
    return discussions.sort((a, b) => b.timecreated - a.timecreated);
  }
}

/** Goes from one discussion to the next, past the form of a new one. */
export class AddonModForumDiscussionsSwipeManager extends CoreSwipeNavigationItemsManager<
  AddonModForumListItem,
  AddonModForumDiscussionsSource
> {
  protected override skipItemInSwipe(item: AddonModForumListItem): boolean {
    return this.getSource().isNewDiscussionForm(item);
  }
}
