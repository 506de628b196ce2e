import type { Type } from '@angular/core';
import { CoreListItemsManager } from '@/core/classes/items-management/list-items-manager';
import { type AddonModForumDiscussionsSource, type AddonModForumListItem } from './discussions-source';

/** The discussions of a forum, with the open one beside them on a tablet. */
export class AddonModForumDiscussionsManager extends CoreListItemsManager<
  AddonModForumListItem,
  AddonModForumDiscussionsSource
> {
  /** @param logView Tells the site that the user looks at the forum. */
  constructor(
    source: AddonModForumDiscussionsSource,
    pageComponent: Type<unknown>,
    private readonly logView: () => Promise<void>,
  ) {
    super(source, pageComponent);
  }

  hasDiscussions(): boolean {
    return this.items.some((item) => !this.getSource().isNewDiscussionForm(item));
  }

  /** The discussion that is shown beside the list after another one was deleted. */
  getItemInsteadOf(discussionId: number): AddonModForumListItem | null {
    const source = this.getSource();
    return (
      this.items.find(
        (item) =>
          !source.isNewDiscussionForm(item) && !(source.isOnlineDiscussion(item) && item.discussion === discussionId),
      ) ?? null
    );
  }

  protected override getDefaultItem(): AddonModForumListItem | null {
    const source = this.getSource();
    return this.items.find((item) => !source.isNewDiscussionForm(item)) ?? null;
  }

  protected override async logActivity(): Promise<void> {
    await this.logView();
  }
}
