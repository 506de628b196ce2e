/*
 * Shows a conversation and its members in a modal, a page of members at a time. Opening and
 * refreshing both ask for the conversation and the first page together, while loading more asks
 * for members alone and appends them. The number of members held is also the offset of the next
 * page, so the list has to stay as it was received, without filtering.
 */
import { Component, Input, NgModule, type OnInit } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreSharedModule } from '@/core/shared.module';
import { ModalController } from '@/core/singletons';
import { AddonMessages } from '../../services/messages';
import type { AddonMessagesConversation, AddonMessagesConversationMember } from '../../types';

const DEFAULT_ERROR = 'Error getting members.';

/** Who is in a group. Closes with the id of the member that the user has chosen. */
@Component({
  selector: 'page-addon-messages-conversation-info',
  templateUrl: './conversation-info.html',
  styleUrl: './conversation-info.scss',
  standalone: false,
})
export class AddonMessagesConversationInfoComponent implements OnInit {
  @Input() conversationId = 0;
  readonly groupPicture = 'assets/img/group-avatar.svg';

  conversation?: AddonMessagesConversation;
  members: AddonMessagesConversationMember[] = [];
  loaded = false;
  canLoadMore = false;
  loadMoreError = false;

  async ngOnInit(): Promise<void> {
    await this.fetchData();
    // Comes after failures too, as fetchData catches its own errors.
    this.loaded = true;
  }

  async loadMoreMembers(done: () => void): Promise<void> {
    try {
      await this.fetchMembers(true);
    } catch (error) {
      this.loadMoreError = true;
      void CoreDomUtils.showErrorModalDefault(error, DEFAULT_ERROR);
    }
    // Runs after an error as well, as the caller waits for it before it can ask again.
    done();
  }

  async refreshData(refresher?: HTMLIonRefresherElement | null): Promise<void> {
    const { conversationId } = this;
    // Has to end before the data is fetched, or the old answers could come back. A failure here
    // doesn't stop the refresh.
    await CoreUtils.allPromisesIgnoringErrors([
      AddonMessages.invalidateConversation(conversationId),
      AddonMessages.invalidateConversationMembers(conversationId),
    ]);
    await this.fetchData();
    await refresher?.complete();
  }

  closeModal(userId?: number): void {
    void ModalController.dismiss(userId);
  }

  private async fetchData(): Promise<void> {
    try {
      // If only the conversation fails, the members can still arrive and be shown.
      const [conversation] = await Promise.all([
        AddonMessages.getConversation(this.conversationId, false, true, 0, 0),
        this.fetchMembers(),
      ]);
      this.conversation = conversation;
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, DEFAULT_ERROR);
    }
  }

  private async fetchMembers(loadingMore = false): Promise<void> {
    this.loadMoreError = false;
    const { members, canLoadMore } = await AddonMessages.getConversationMembers(
      this.conversationId,
      loadingMore ? this.members.length : 0,
    );
    // With 50 members held, the request starts at 50, and 20 more make 70. A first load or a
    // refresh replaces them all.
    this.members = loadingMore ? [...this.members, ...members] : members;
    this.canLoadMore = canLoadMore;
  }
}

@NgModule({ imports: [CoreSharedModule], declarations: [AddonMessagesConversationInfoComponent] })
export class AddonMessagesConversationInfoComponentModule {}
