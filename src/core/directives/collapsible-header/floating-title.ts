import { CoreDom } from '@/core/singletons/dom';

const ORIGINAL_CLASS = 'collapsible-header-original-title';
const FLOATING_CLASS = 'collapsible-header-floating-title';
const WRAPPER_CLASS = 'collapsible-header-floating-title-wrapper';

/** The styles that are copied to a title. The colour is not copied, as it changes when dark mode is switched on. */
const STYLES = /^(font-.+|letter-.+|overflow.*|white-space.*|text-wrap-mode|text-overflow)$/;

type Styles = [name: string, value: string][];

/** The measures that are needed to move a title. */
export interface TitleMeasures {
  /** The scroll position at which the large title has reached the place of the small one. */
  scrollingHeight: number;
  expandedHeaderHeight: number;
}

/** A copy of the large title. It moves to the place of the small title, and takes on its size and font on the way. */
export class FloatingTitle {
  private readonly wrapper: HTMLElement;
  private readonly observer: MutationObserver;
  private title: HTMLElement;
  private expandedStyles: Styles = [];
  private collapsedStyles: Styles = [];
  private looksCollapsed?: boolean;

  /** @param onChange Called when the text of the title has changed, so that the copy has to be measured again. */
  constructor(
    private readonly original: HTMLElement,
    onChange: () => void,
  ) {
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
    return (
      expandedHeader.querySelector<HTMLElement>(`h1.${ORIGINAL_CLASS}`) ??
      expandedHeader.querySelector<HTMLElement>('h1')
    );
  }

  /**
   * Measures the two titles, and passes the differences to the styles of the page. All values are read before any is
   * written, as the browser would have to lay out the page several times otherwise.
   *
   * @param scrolls Whether the large title is in the content, which moves it up while the user scrolls.
   */
  measure(
    page: HTMLElement,
    collapsedHeader: HTMLElement,
    collapsedTitle: HTMLElement,
    expandedHeader: HTMLElement,
    scrolls: boolean,
  ): TitleMeasures {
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
      // when the title scrolls, the header around it moves up by the same distance
      'floating-title-y-delta': scrolls ? 0 : collapsedHeight - scrollingHeight,
      'floating-title-width-delta': widthDelta,
    };
    for (const [name, value] of Object.entries(pixels))
      page.style.setProperty(`--collapsible-header-${name}`, `${value}px`);
    this.looksCollapsed = undefined;
    this.look(false);
    return { scrollingHeight, expandedHeaderHeight };
  }

  /** Gives the copy the styles of the small title, or those of the large one. */
  look(collapsed: boolean): void {
    if (this.looksCollapsed === collapsed) return;
    this.looksCollapsed = collapsed;
    for (const [name, value] of collapsed ? this.collapsedStyles : this.expandedStyles)
      this.title.style.setProperty(name, value);
  }

  destroy(): void {
    this.observer.disconnect();
  }

  private copy(): HTMLElement {
    const title = this.original.cloneNode(true) as HTMLElement;
    title.classList.remove(ORIGINAL_CLASS);
    title.classList.add(FLOATING_CLASS);
    title.removeAttribute('id');
    // screen readers read the original title already
    title.setAttribute('aria-hidden', 'true');
    return title;
  }
}

/**
 * The position of an element in CSS pixels. These differ from the pixels of the window when the user has made
 * everything larger.
 */
function getPosition(element: HTMLElement): { top: number; left: number } {
  const { top, left } = element.getBoundingClientRect();
  // older browsers don't have this property, and answer positions in CSS pixels
  const zoom = element.currentCSSZoom || 1;
  return { top: top / zoom, left: left / zoom };
}
