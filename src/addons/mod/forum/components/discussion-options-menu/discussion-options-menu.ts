/*
 * Lets the user lock, pin or star one discussion from a popover. The three public methods all go
 * through `change`, which passes the request to `changeDiscussion` and then closes the popover
 * with a result. The list that opened the menu copies this result into its own item.
 */
import { Component, Input, type OnInit } from '@angular/core';
import { PopoverController } from '@/core/singletons';
import { type AddonModForumDiscussionSwitch, changeDiscussion } from '../../classes/discussion-changes';
import { canPinDiscussions } from '../../classes/discussion-loader';
import type { AddonModForumDiscussionItem } from '../../types';

/** What the menu has changed. */
export interface AddonModForumDiscussionOptionsResult {
  action: 'lock' | 'pin' | 'star';
  value: boolean;
}

/**
 * Translates the field that changes into the action that is reported: pinning gives `{ action:
 * 'pin', value: true }`, unpinning the same action with `false`.
 */
const ACTIONS = { locked: 'lock', pinned: 'pin', starred: 'star' } as const;

/** What can be done with a discussion of the list. */
@Component({
  selector: 'addon-forum-discussion-options-menu',
  templateUrl: './discussion-options-menu.html',
  standalone: false,
})
export class AddonModForumDiscussionOptionsMenuComponent implements OnInit {
  @Input({ required: true }) discussion!: AddonModForumDiscussionItem;
  @Input({ required: true }) forumId!: number;
  @Input({ required: true }) cmId!: number;

  /**
   * Stays false until `canPinDiscussions` has answered.
   */
  canPin = false;

  async ngOnInit(): Promise<void> {
    this.canPin = await canPinDiscussions(this.forumId, this.cmId);
  }

  setLockState(locked: boolean): Promise<void> {
    return this.change('locked', locked);
  }

  setPinState(pinned: boolean): Promise<void> {
    return this.change('pinned', pinned);
  }

  toggleFavouriteState(starred: boolean): Promise<void> {
    return this.change('starred', starred);
  }

  private async change(name: AddonModForumDiscussionSwitch, value: boolean): Promise<void> {
    const {
      discussion: { discussion: discussionId },
      forumId,
      cmId,
    } = this;
    // When no state comes back, the popover closes without a result and the list leaves its item
    // as it was.
    const state = await changeDiscussion(name, value, { discussionId, forumId, cmId });
    const result: AddonModForumDiscussionOptionsResult | undefined =
      state === undefined ? undefined : { action: ACTIONS[name], value };
    await PopoverController.dismiss(result);
  }
}
