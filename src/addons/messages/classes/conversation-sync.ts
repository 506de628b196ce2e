import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreUtils } from '@/core/services/utils';
import { AddonMessagesSync } from '../services/messages-sync';
import type { AddonMessagesOpenConversation } from './open-conversation';

/** Sends what waits on the device for an open conversation, and tells what the site didn't want. */
export class AddonMessagesConversationSync {
  private running?: Promise<boolean>;
  private isStopped = false;

  constructor(
    private readonly open: AddonMessagesOpenConversation,
    private readonly siteId: string,
  ) {}

  /**
   * Sends the messages that wait. Answers whether none is left. Calls during a sync get the result of that sync, so
   * that each warning is shown once. Never rejects.
   */
  start(): Promise<boolean> {
    this.running ??= this.sendAll().finally(() => (this.running = undefined));
    return this.running;
  }

  /** Shows why the site has refused messages while the conversation was closed, or before it existed. */
  showKeptWarnings(): void {
    const { conversationId, userId } = this.open;
    if (this.isStopped) return;
    if (conversationId)
      void AddonMessagesSync.showSyncWarnings(AddonMessagesSync.getSyncId(conversationId), this.siteId);
    if (userId) void AddonMessagesSync.showSyncWarnings(AddonMessagesSync.getSyncId(undefined, userId), this.siteId);
  }

  /** To be called when the page is left: what is refused after that is told at the next visit. */
  stop(): void {
    this.isStopped = true;
  }

  private async sendAll(): Promise<boolean> {
    const { conversationId, userId } = this.open;
    // Messages from before there was a conversation wait for the person. They are older, so they are sent first.
    const isPersonDone = !conversationId || !userId || (await this.send(undefined, userId));
    return isPersonDone && this.send(conversationId, userId);
  }

  private async send(conversationId?: number, userId?: number): Promise<boolean> {
    const result = await CoreUtils.ignoreErrors(AddonMessagesSync.syncDiscussion(conversationId, userId, this.siteId));
    // the sync has failed: the messages stay on the device, and are shown as waiting
    if (!result) return false;
    const { warnings } = result;
    const id = AddonMessagesSync.getSyncId(conversationId, userId);
    if (this.isStopped) void CoreUtils.ignoreErrors(AddonMessagesSync.keepSyncWarnings(id, warnings, this.siteId));
    else void CoreRefusedWork.showWarnings(warnings, this.siteId);
    return true;
  }
}
