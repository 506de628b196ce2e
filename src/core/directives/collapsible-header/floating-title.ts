import { CoreDom } from '@/core/singletons/dom';

const ORIGINAL_CLASS = 'collapsible-header-original-title';
const FLOATING_CLASS = 'collapsible-header-floating-title';
const WRAPPER_CLASS = 'collapsible-header-floating-title-wrapper';

/** What makes a title look as it does. Its colour is left to the page, as dark mode may come while it is open. */
const STYLES = /^(font-.+|letter-.+|overflow.*|white-space.*|text-wrap-mode|text-overflow)$/;

type Styles = [name: string, value: string][];

/** What the movement of a title needs to know. */
export interface TitleMeasures {
  /** How far to scroll until the large title is where the small one is. */
  scrollingHeight: number;
  expandedHeaderHeight: number;
}

/** A copy of a page's large title that moves to where its small title is, and takes on its look on the way. */
export class FloatingTitle {
  private readonly wrapper: HTMLElement;
  private readonly observer: MutationObserver;
  private title: HTMLElement;
  private expandedStyles: Styles = [];
  private collapsedStyles: Styles = [];
  private looksCollapsed?: boolean;

  /** @param onChange Called when the page has changed its title. The copy must be measured again. */
  constructor(private readonly original: HTMLElement, onChange: () => void) {
    this.wrapper = original.parentElement!;
    this.wrapper.classList.add(WRAPPER_CLASS);
    original.classList.add(ORIGINAL_CLASS);
    this.title = this.copy();
    original.before(this.title);

    this.observer = new MutationObserver(() => {
      const title = this.copy();
      this.title.replaceWith(title);
      this.title = title;
      onChange();
    });
    this.observer.observe(original, { childList: true, subtree: true, characterData: true });
  }

  /** Finds the large title in an expanded header. */
  static findOriginal(expandedHeader: HTMLElement): HTMLElement | null {
    return expandedHeader.querySelector<HTMLElement>(`h1.${ORIGINAL_CLASS}`) ?? expandedHeader.querySelector<HTMLElement>('h1');
  }

  /**
   * Compares the two titles, and tells the styles of the page by how much they differ. Reads everything first, then writes.
   *
   * @param scrolls Whether the large title scrolls with the content, which takes it up to the toolbar.
   */
  measure(page: HTMLElement, collapsedHeader: HTMLElement, collapsedTitle: HTMLElement, expandedHeader: HTMLElement, scrolls: boolean): TitleMeasures {
    const [floating, expanded, collapsed] = [this.title, this.original, collapsedTitle].map(getPosition);
    const collapsedHeight = collapsedHeader.clientHeight;
    const expandedHeaderHeight = expandedHeader.clientHeight;
    const expandedWidth = this.original.clientWidth;
    const widthDelta = collapsedTitle.clientWidth - expandedWidth;
    const collapsedStyle = getComputedStyle(collapsedTitle);
    const expandedStyle = getComputedStyle(this.original);
    const names = Array.from(collapsedStyle).filter((name) => STYLES.test(name));
    this.collapsedStyles = names.map((name) => [name, CoreDom.getCSSPropertyValue(collapsedStyle, name)]);
    this.expandedStyles = names.map((name) => [name, CoreDom.getCSSPropertyValue(expandedStyle, name)]);

    const scrollingHeight = expanded.top - collapsed.top;

    const pixels: Record<string, number> = {
      'collapsed-height': collapsedHeight,
      'expanded-y-delta': -collapsedHeight,
      'expanded-height': expandedHeaderHeight,
      'floating-title-top': expanded.top - floating.top,
      'floating-title-left': expanded.left - floating.left,
      'floating-title-width': expandedWidth,
      'floating-title-x-delta': collapsed.left - expanded.left,
      'floating-title-y-delta': scrolls ? 0 : collapsedHeight - scrollingHeight, // the header around it goes up, too
      'floating-title-width-delta': widthDelta,
    };
    for (const [name, value] of Object.entries(pixels)) page.style.setProperty(`--collapsible-header-${name}`, `${value}px`);
    this.looksCollapsed = undefined;
    this.look(false);
    return { scrollingHeight, expandedHeaderHeight };
  }

  /** Makes the copy look like the small title, or like the large one. */
  look(collapsed: boolean): void {
    if (this.looksCollapsed === collapsed) return;
    this.looksCollapsed = collapsed;
    for (const [name, value] of collapsed ? this.collapsedStyles : this.expandedStyles) this.title.style.setProperty(name, value);
  }

  destroy(): void {
    this.observer.disconnect();
  }

  private copy(): HTMLElement {
    const title = this.original.cloneNode(true) as HTMLElement;
    title.classList.remove(ORIGINAL_CLASS);
    title.classList.add(FLOATING_CLASS);
    title.removeAttribute('id');
    title.setAttribute('aria-hidden', 'true'); // the page has this title already
    return title;
  }
}

/** Where an element is, in the pixels of style sheets: for people who have everything shown larger, they differ from those of the window. */
function getPosition(element: HTMLElement): { top: number; left: number } {
  const { top, left } = element.getBoundingClientRect();
  const zoom = element.currentCSSZoom || 1; // older browsers do this themselves
  return { top: top / zoom, left: left / zoom };
}
