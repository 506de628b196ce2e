/*
 * Downloads a forum for offline use and sends what waits on the device. prefetch hands
 * prefetchForum to the base class; that reads the forum first, then the access information, the
 * course and the posts side by side. The posts have to be there before their files and avatars can
 * be collected. getFiles reads the forum and its posts in the same way, but only lists the files.
 * getGroupsIdsToPrefetch decides for both which groups are read.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreCourseActivityPrefetchHandlerBase } from '@/core/features/course/classes/activity-prefetch-handler';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreUser } from '@/core/features/user/services/user';
import type { CoreFileEntry, CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreGroups, CoreGroupsProvider } from '@/core/services/groups';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_FORUM_PREFETCH } from '../../constants';
import type { AddonModForumPostItem, AddonModForumReadOptions, AddonModForumRecord } from '../../types';
import { AddonModForum } from '../forum';
import { AddonModForumSync } from '../forum-sync';

/** How many pages of discussions are downloaded for each group. */
const PAGES = 2;

/** Makes forums available offline: the latest discussions of each group, with all that belongs to them. */
@Injectable({ providedIn: 'root' })
export class AddonModForumPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  constructor() {
    super();
    // Runs after super(), so these values replace fields of the same name that the base class has
    // set.
    Object.assign(this, ADDON_MOD_FORUM_PREFETCH);
  }

  override async getFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreWSFile[]> {
    try {
      const forum = await AddonModForum.getForum(courseId, module.id);
      const posts = await this.getPostsForPrefetch(forum, { cmId: module.id });
      // The same two sources as in prefetchForum: a file added in only one of the places would be
      // listed but not downloaded, or the reverse.
      return [...this.getIntroFilesFromInstance(module, forum), ...this.getPostsFiles(posts)];
    } catch {
      // without the posts, the size is not known
      return [];
    }
  }

  /**
   * The HTML of a message is searched for files only if messageinlinefiles is null or undefined;
   * an empty list counts as an answer. Attachments that are file entries of the device are left
   * out.
   */
  getPostsFiles(posts: AddonModForumPostItem[]): CoreWSFile[] {
    return posts.flatMap(({ attachments = [], messageinlinefiles, message }) => [
      ...attachments.filter((file: CoreFileEntry): file is CoreWSFile => !CoreUtils.isFileEntry(file)),
      ...(messageinlinefiles ?? CoreFilepool.extractDownloadableFilesFromHtmlAsFakeFileObjects(message)),
    ]);
  }

  /** The posts of the latest discussions, without duplicates. */
  async getPostsForPrefetch(
    forum: AddonModForumRecord,
    options: AddonModForumReadOptions = {},
  ): Promise<AddonModForumPostItem[]> {
    const [{ value: sortOrder }, groupIds] = await Promise.all([
      AddonModForum.getSelectedSortOrder(),
      this.getGroupsIdsToPrefetch(forum),
    ]);
    // Groups are read in parallel, and so are the discussions within each: 3 groups make at most 6
    // pages of discussions.
    const posts = await Promise.all(
      groupIds.map(async (groupId) => {
        const { discussions, error } = await AddonModForum.getDiscussionsInPages(forum.id, {
          ...options,
          sortOrder,
          groupId,
          numPages: PAGES,
        });
        // The failure comes as a value in the result; unless it is thrown here, an incomplete list
        // would pass for a finished download.
        if (error) throw new CoreError('Failed getting discussions');
        return Promise.all(
          discussions.map(
            async ({ discussion }) => (await AddonModForum.getDiscussionPosts(discussion, options)).posts,
          ),
        );
      }),
    );
    // The nesting is group, discussion, post, so flat(2) leaves single posts. A discussion that is
    // listed for two groups has brought its posts twice.
    return CoreUtils.uniqueArray(posts.flat(2), 'id');
  }

  async getGroupsIdsToPrefetch({ cmid }: AddonModForumRecord): Promise<number[]> {
    const { separateGroups, visibleGroups, groups, defaultGroupId } = await CoreGroups.getActivityGroupInfo(cmid);
    // Without group modes, or with 0 among the groups, one list is enough: groups 0, 4 and 9 give
    // [0]. Groups 4 and 9 alone give [4, 9], or just the default group if
    // isGetDiscussionPostsAvailable says no.
    if ((!separateGroups && !visibleGroups) || groups.some(({ id }) => id === 0)) return [0];
    // who is in no group sees what is for everybody
    return AddonModForum.isGetDiscussionPostsAvailable() && groups.length
      ? groups.map(({ id }) => id)
      : [defaultGroupId];
  }

  override async invalidateContent(moduleId: number, courseId: number): Promise<void> {
    await AddonModForum.invalidateContent(moduleId, courseId);
  }

  override async invalidateModule(module: CoreCourseModuleData, courseId = module.course): Promise<void> {
    await Promise.all([AddonModForum.invalidateForumData(courseId), CoreCourse.invalidateModule(module.id)]);
  }

  override async prefetch(module: CoreCourseModuleData, courseId: number): Promise<void> {
    await this.prefetchPackage(module, courseId, (siteId) => this.prefetchForum(module, courseId, siteId));
  }

  async sync(
    module: CoreCourseModuleData,
    courseId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<CoreCourseModuleSyncResult> {
    const forumId = module.instance ?? (await AddonModForum.getForum(courseId, module.id, { siteId })).id;
    // Discussions and replies go by the forum id, ratings by the module id. If one of the three
    // rejects, sync rejects as well, but the others are not stopped.
    const results = await Promise.all([
      AddonModForumSync.syncForumDiscussions(forumId, undefined, siteId),
      AddonModForumSync.syncForumReplies(forumId, undefined, siteId),
      AddonModForumSync.syncRatings(module.id, undefined, true, siteId),
    ]);
    return { updated: results.some(({ updated }) => updated), warnings: results.flatMap(({ warnings }) => warnings) };
  }

  private async prefetchForum(module: CoreCourseModuleData, courseId: number, siteId: string): Promise<void> {
    // These options go down to each request for discussions and posts, so that the download isn't
    // made up of answers already stored.
    const options = { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, siteId, cmId: module.id };
    const forum = await AddonModForum.getForum(courseId, module.id, options);
    // Only the request for the course may fail without harm; an error in either of the other two
    // parts makes the download fail.
    await Promise.all([
      AddonModForum.getAccessInformation(forum.id, options),
      CoreUtils.ignoreErrors(CoreCourses.getCourseByField('id', courseId, siteId)),
      (async () => {
        const posts = await this.getPostsForPrefetch(forum, options);
        const files = [...this.getIntroFilesFromInstance(module, forum), ...this.getPostsFiles(posts)];
        await Promise.all([
          CoreFilepool.addFilesToQueue(siteId, files, this.component, module.id),
          this.prefetchGroupsInfo(forum, siteId),
          CoreUser.prefetchUserAvatars(
            posts.map(({ author }) => ({ picture: author.urls?.profileimage })),
            'picture',
            siteId,
          ),
        ]);
      })(),
    ]);
  }

  /** Where the user may start discussions. */
  private async prefetchGroupsInfo(
    { id, cmid: cmId, cancreatediscussions }: AddonModForumRecord,
    siteId: string,
  ): Promise<void> {
    const options = { cmId, siteId };
    try {
      const mode = await CoreGroups.getActivityGroupMode(cmId, siteId);
      const hasGroups = mode !== CoreGroupsProvider.NOGROUPS;
      // Without groups, only canAddDiscussionToAll is asked below; with groups 4 and 9 there are
      // three questions.
      const { groups } = hasGroups
        ? await CoreGroups.getActivityAllowedGroups(cmId, undefined, siteId)
        : { groups: [] };
      // Errors of single answers are dropped here, so what reaches the catch is a failure to read
      // the group mode or the allowed groups.
      await CoreUtils.allPromisesIgnoringErrors([
        AddonModForum.canAddDiscussionToAll(id, options),
        ...groups.map((group) => AddonModForum.canAddDiscussion(id, group.id, options)),
      ]);
    } catch (error) {
      // users who can't start discussions don't need these answers
      if (cancreatediscussions) throw error;
    }
  }
}

export const AddonModForumPrefetchHandler = makeSingletonProxy(AddonModForumPrefetchHandlerService);
