/*
 * Loads the people in a chat session once, when the modal opens, and closes with that list and at
 * most one choice: a name to write to or an id to beep. The three ways out share one private
 * method, so the opener gets the same kind of result from each. Nothing is sent to anybody from
 * here; acting on the choice is left to the page that opened the modal.
 */
import { Component, Input, type OnDestroy, type OnInit } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { ModalController, Zone } from '@/core/singletons';
import { AddonModChat } from '../../services/chat';
import type { AddonModChatUser } from '../../types';

/** What the list of people closes with. */
export interface AddonModChatUsersModalResult {
  users: AddonModChatUser[];
  /** Name of somebody to talk to. */
  talkTo?: string;
  /** Id of somebody to beep. */
  beepTo?: number;
}

/** Who is in the room. */
@Component({
  selector: 'addon-mod-chat-users-modal',
  templateUrl: './users-modal.html',
  styleUrl: './users-modal.scss',
  standalone: false,
})
export class AddonModChatUsersModalComponent implements OnInit, OnDestroy {
  @Input({ required: true }) sessionId!: string;
  @Input({ required: true }) cmId!: number;

  users: AddonModChatUser[] = [];
  usersLoaded = false;
  isOnline = CoreNetwork.isOnline();
  readonly currentUserId = CoreSites.getCurrentSiteUserId();
  /**
   * Runs in Angular's zone so that the view is updated when the connection changes.
   */
  private readonly onlineSubscription = CoreNetwork.onChange().subscribe(() =>
    Zone.run(() => (this.isOnline = CoreNetwork.isOnline())),
  );

  async ngOnInit(): Promise<void> {
    try {
      this.users = (await AddonModChat.getChatUsers(this.sessionId, { cmId: this.cmId })).users;
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.mod_chat.errorwhilegettingchatusers', true);
    }
    // Also reached after a failure, so that the loading state ends; the list is then still empty.
    this.usersLoaded = true;
  }

  ngOnDestroy(): void {
    this.onlineSubscription.unsubscribe();
  }

  closeModal(): void {
    this.close({});
  }

  talkTo({ fullname }: AddonModChatUser): void {
    this.close({ talkTo: fullname });
  }

  beepTo({ id }: AddonModChatUser): void {
    this.close({ beepTo: id });
  }

  private close(choice: Omit<AddonModChatUsersModalResult, 'users'>): void {
    // The list goes along even if nobody was chosen, as the opener looks up names of beeped users
    // in it.
    const result: AddonModChatUsersModalResult = { ...choice, users: this.users };
    void ModalController.dismiss(result);
  }
}
