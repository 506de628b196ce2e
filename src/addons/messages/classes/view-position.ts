import { CoreUtils } from '@/core/services/utils';
import { Zone } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { scrollWhileSettling } from '@/core/singletons/dom/scroll-while-settling';
import type { AddonMessagesBubblesComponent } from '../components/bubbles/bubbles';

/** How many pixels below what is seen still count as the end. */
const END_MARGIN = 5;
/** How many pixels of a message may be below the visible part while it still counts as seen. */
const SEEN_MARGIN = 40;

/**
 * Where in a conversation the user is: at its end, which then stays in view, or further up, with new messages to come.
 */
export class AddonMessagesViewPosition {
  /** Messages from others that came below what is seen. */
  newMessages = 0;
  /** Whether to go to the end once the new messages are drawn. */
  scrollBottom = true;

  private scrollElement?: HTMLElement;
  private wasAtEnd = true;
  private readonly sizeObserver = new ResizeObserver(() => {
    // the size changes when the keyboard opens, or when the bubbles get buttons: the end stays in view
    if (this.wasAtEnd) this.scrollToEnd();
  });

  constructor(private readonly getBubbles: () => AddonMessagesBubblesComponent | undefined) {}

  async watch(content: HTMLIonContentElement): Promise<void> {
    const element = await content.getScrollElement();
    this.scrollElement = element;
    this.sizeObserver.observe(element);
    const list = this.getBubbles()?.element;
    if (list) this.sizeObserver.observe(list);
    Zone.runOutsideAngular(() => element.addEventListener('scroll', this.onScroll, { passive: true }));
  }

  stop(): void {
    this.sizeObserver.disconnect();
    this.scrollElement?.removeEventListener('scroll', this.onScroll);
    this.scrollElement = undefined;
  }

  /** To be called before messages are added. */
  remember(): void {
    this.scrollBottom = !this.scrollElement || CoreDom.scrollIsBottom(this.scrollElement, END_MARGIN);
  }

  /** Shows the newest message, if the user was there before it came. */
  async scrollToBottom(force = false): Promise<void> {
    if (!this.scrollBottom && !force) return;
    this.scrollBottom = false;
    this.newMessages = 0;
    await CoreUtils.nextTicks(5); // until the rows are there
    const list = this.getBubbles()?.element;
    if (force && list)
      scrollWhileSettling(list, () => this.scrollToEnd()); // pictures get their size late
    else this.scrollToEnd();
  }

  async scrollToFirstUnreadMessage(): Promise<void> {
    const bubble = this.getBubbles()?.getReceivedBubbles(this.newMessages).at(-1);
    if (bubble) await CoreDom.scrollToElement(bubble);
  }

  private scrollToEnd(): void {
    const { scrollElement } = this;
    scrollElement?.scrollTo({ top: scrollElement.scrollHeight, behavior: 'instant' });
  }

  private readonly onScroll = (): void => {
    const { scrollElement, newMessages } = this;
    if (!scrollElement) return;
    this.wasAtEnd = CoreDom.scrollIsBottom(scrollElement, SEEN_MARGIN);
    if (!newMessages) return;

    const remaining = this.wasAtEnd ? 0 : this.countBelow(scrollElement.getBoundingClientRect().bottom);
    if (remaining < newMessages && (remaining || this.wasAtEnd)) Zone.run(() => (this.newMessages = remaining));
  };

  /** How many of the new messages end below what is seen. */
  private countBelow(bottom: number): number {
    if (!bottom) return this.newMessages; // the page is not on the screen
    const bubbles = this.getBubbles()?.getReceivedBubbles(this.newMessages) ?? [];
    const seen = bubbles.findIndex((bubble) => bubble.getBoundingClientRect().bottom <= bottom);
    return seen < 0 ? bubbles.length : seen;
  }
}
