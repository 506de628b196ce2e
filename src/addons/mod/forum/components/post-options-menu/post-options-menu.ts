import { Component, Input, type OnInit } from '@angular/core';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { PopoverController } from '@/core/singletons';
import { AddonModForum } from '../../services/forum';
import type { AddonModForumPostItem } from '../../types';

/** What the user has chosen. */
export interface AddonModForumPostOptionsResult {
  action: 'edit' | 'delete' | 'deleteoffline';
}

/** What can be done with a post. Whoever has opened the menu does it. */
@Component({ selector: 'addon-forum-post-options-menu', templateUrl: './post-options-menu.html', standalone: false })
export class AddonModForumPostOptionsMenuComponent implements OnInit {
  @Input({ required: true }) post!: AddonModForumPostItem;
  @Input() forumId?: number;
  @Input() cmId?: number;

  /** Whether the post waits on the device. */
  offlinePost = false;
  canEdit = false;
  canDelete = false;
  loaded = false;
  /** The post on the site, for those who can do nothing here. */
  url?: string;

  async ngOnInit(): Promise<void> {
    this.offlinePost = this.post.id < 0;
    if (!this.offlinePost) await this.findPermissions();
    this.loaded = true;
  }

  async editPost(): Promise<void> {
    await this.choose('edit');
  }

  async deletePost(): Promise<void> {
    await this.choose(this.offlinePost ? 'deleteoffline' : 'delete');
  }

  async dismiss(): Promise<void> {
    await PopoverController.dismiss();
  }

  setOpenInBrowserUrl(): void {
    const { id, discussionid } = this.post;
    this.url = CoreSites.getRequiredCurrentSite().createSiteUrl(
      '/mod/forum/discuss.php',
      { d: discussionid },
      `p${id}`,
    );
  }

  /** Reads what the user may do with the post. Older sites only tell it of single posts, and not in lists. */
  private async findPermissions(): Promise<void> {
    const { post, forumId, cmId } = this;
    if (post.capabilities.delete === undefined && forumId) {
      try {
        const options = { cmId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
        this.post = await AddonModForum.getDiscussionPost(forumId, post.discussionid, post.id, options);
      } catch (error) {
        void CoreDomUtils.showErrorModalDefault(error, 'Error getting discussion post.');
      }
    }
    const { capabilities } = this.post;
    this.canDelete = !!capabilities.delete && AddonModForum.isDeletePostAvailable();
    this.canEdit = !!capabilities.edit && AddonModForum.isUpdatePostAvailable();
    if (!this.canDelete && !this.canEdit) this.setOpenInBrowserUrl();
  }

  private async choose(action: AddonModForumPostOptionsResult['action']): Promise<void> {
    if (!this.offlinePost && !CoreNetwork.isOnline()) {
      void CoreDomUtils.showErrorModal(new CoreNetworkError());
      return;
    }
    await PopoverController.dismiss({ action } satisfies AddonModForumPostOptionsResult);
  }
}
