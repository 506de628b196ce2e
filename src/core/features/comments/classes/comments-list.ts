import { CoreUser } from '@/core/features/user/services/user';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreComments } from '../services/comments';
import type {
  CoreCommentsData,
  CoreCommentsGetCommentsResult,
  CoreCommentsItem,
  CoreCommentsShownComment,
} from '../types';

/**
 * The comments of an item that were loaded so far, with the oldest first. The site sends them in pages, with the newest
 * first.
 */
export class CoreCommentsList {
  comments: CoreCommentsShownComment[] = [];
  canLoadMore = false;

  /** How many pages were loaded. */
  private pages = 0;
  /**
   * Whether comments were added or deleted since the last load. The pages of the site then begin with other comments.
   */
  private hasMoved = false;
  /** Ids of deleted comments, which stored answers of the site may still contain. */
  private readonly removedIds = new Set<number>();
  private loading?: Promise<CoreCommentsGetCommentsResult>;

  constructor(private readonly item: CoreCommentsItem) {}

  /**
   * Loads the next page with older comments. If that fails, the next call loads the same page. A call during a load
   * waits for the same load.
   */
  loadMore(): Promise<CoreCommentsGetCommentsResult> {
    this.loading ??= this.loadNextPage().finally(() => (this.loading = undefined));
    return this.loading;
  }

  async add(comment: CoreCommentsData): Promise<void> {
    await this.putIn([comment]);
    this.hasMoved = true;
  }

  /** Removes a comment. Answers whether it was in the list. */
  remove(id: number): boolean {
    const remaining = this.comments.filter((comment) => comment.id !== id);
    const wasThere = remaining.length < this.comments.length;
    this.removedIds.add(id);
    this.show(remaining);
    this.hasMoved ||= wasThere;
    return wasThere;
  }

  /** To be called when comments were added or deleted in another way than with this list. */
  siteHasChanged(): void {
    this.hasMoved = !!this.pages;
  }

  async invalidate(): Promise<void> {
    const { contextLevel, instanceId, component, itemId, area } = this.item;
    await CoreComments.invalidateCommentsData(contextLevel, instanceId, component, itemId, area);
  }

  private async loadNextPage(): Promise<CoreCommentsGetCommentsResult> {
    if (this.hasMoved) await this.loadAgain();

    const result = await this.getPage(this.pages);
    const { comments, count } = result;
    await this.putIn(comments);
    this.pages++;
    this.canLoadMore =
      !!comments.length &&
      (count === undefined ? comments.length >= CoreComments.pageSize : this.comments.length < count);
    return result;
  }

  private getPage(page: number): Promise<CoreCommentsGetCommentsResult> {
    const { contextLevel, instanceId, component, itemId, area } = this.item;
    return CoreComments.getComments(contextLevel, instanceId, component, itemId, area, page);
  }

  /** Loads the pages again that were loaded before, as comments may have moved from one to another. */
  private async loadAgain(): Promise<void> {
    const pages = await Promise.all(Array.from({ length: this.pages }, (_, page) => this.getPage(page)));
    await this.putIn(pages.flatMap(({ comments }) => comments));
    this.hasMoved = false;
  }

  /** Adds the comments that are not in the list yet. */
  private async putIn(comments: CoreCommentsData[]): Promise<void> {
    const shown = await withAuthors(comments);
    // read after the wait above, as comments may have been added or removed meanwhile
    const known = new Set([...this.removedIds, ...this.comments.map(({ id }) => id)]);
    this.show([
      ...this.comments,
      ...CoreUtils.uniqueArray(
        shown.filter(({ id }) => !known.has(id)),
        'id',
      ),
    ]);
  }

  private show(comments: CoreCommentsShownComment[]): void {
    this.comments = comments.sort((a, b) => a.timecreated - b.timecreated || a.id - b.id);
    this.comments.forEach((comment, index) => describe(comment, this.comments[index - 1]));
  }
}

/**
 * Sets what is shown with a comment. Its sender and the date are left out when they are the same as in the comment
 * before.
 */
function describe(comment: CoreCommentsShownComment, previous?: CoreCommentsShownComment): void {
  const isOtherUser = comment.userid !== previous?.userid;
  comment.showDate = !previous || dayOf(comment) !== dayOf(previous);
  comment.showUserData = comment.userid !== CoreSites.getCurrentSiteUserId() && (isOtherUser || comment.showDate);
  comment.showTail = isOtherUser || !!previous?.showDate;
  comment.delete ??= false;
}

const dayOf = ({ timecreated }: CoreCommentsData): string => new Date(timecreated * 1000).toDateString();

async function withAuthors(comments: CoreCommentsData[]): Promise<CoreCommentsShownComment[]> {
  return Promise.all(
    comments.map(async (comment) => {
      const user = comment.userid
        ? await CoreUtils.ignoreErrors(CoreUser.getProfile(comment.userid, undefined, true))
        : undefined;
      return { ...comment, ...(user && { fullname: user.fullname, profileimageurl: user.profileimageurl }) };
    }),
  );
}
