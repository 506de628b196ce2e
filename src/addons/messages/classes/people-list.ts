import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { ADDON_MESSAGES_PATIENCE } from '../constants';
import type { AddonMessagesConversationMember } from '../types';

/** People who are loaded page by page, in one tab of the contacts. */
export class AddonMessagesPeopleList {
  people: AddonMessagesConversationMember[] = [];
  loaded = false;
  canLoadMore = false;
  loadMoreError = false;
  private initialising = false;

  /**
   * @param invalidate Makes the stored answer old.
   * @param read Reads a page, from how many are there on. With `onlyCache`, the site is left alone.
   */
  constructor(
    private readonly invalidate: () => Promise<void>,
    private readonly read: (
      from: number,
      onlyCache?: boolean,
    ) => Promise<{ people: AddonMessagesConversationMember[]; canLoadMore: boolean }>,
  ) {}

  /** Loads the first page, once. Answers whether this call did. */
  async initialise(): Promise<boolean> {
    if (this.initialising || this.loaded) return false;
    this.initialising = true;
    void CoreUtils.ignoreErrors(this.showStored());
    await this.fetchData();
    this.initialising = false;
    this.loaded = true;
    return true;
  }

  /** @param refresh Whether to begin anew, in place of adding the next page. */
  async fetchData(refresh = false): Promise<void> {
    const from = refresh ? 0 : this.people.length;
    try {
      if (!from) await this.invalidate();
      const { people, canLoadMore } = await this.read(from);
      this.people = from ? [...this.people, ...people] : people;
      this.canLoadMore = canLoadMore;
      this.loadMoreError = false;
    } catch (error) {
      this.loadMoreError = true;
      void CoreDomUtils.showErrorModalDefault(error, 'addon.messages.errorwhileretrievingcontacts', true);
    }
  }

  /** On a bad line, the user sees the people who were there the last time, until the site answers. */
  private async showStored(): Promise<void> {
    await CoreUtils.wait(ADDON_MESSAGES_PATIENCE);
    if (this.loaded) return;
    const { people } = await this.read(0, true);
    // the site has answered meanwhile, or nobody was there the last time, which may have changed
    if (this.loaded || !people.length) return;
    this.people = people;
    this.loaded = true;
  }

  find(userId: number): AddonMessagesConversationMember | undefined {
    return this.people.find(({ id }) => id === userId);
  }

  remove(userId: number): void {
    this.people = this.people.filter(({ id }) => id !== userId);
  }
}
