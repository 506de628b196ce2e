import { CorePlatform } from '@/core/services/platform';
import { CoreUtils } from '@/core/services/utils';
import { Zone } from '@/core/singletons';

/** Scrolling counts as ended after a pause of this length, in milliseconds. */
const SCROLL_END = 100;

/** A row of tab buttons that may be wider than the screen. It is scrolled by the user or by the component. */
export class CoreTabsStrip {
  private readonly listening = new AbortController();
  private readonly notifyChange: () => void;
  private readonly resizeObserver: ResizeObserver;

  /**
   * @param onChange Called when the row has stopped scrolling.
   * @param onResize Called when the width of the row changes, which also happens when a hidden page is shown.
   */
  constructor(
    readonly element: HTMLElement,
    onChange: () => void,
    onResize: () => void,
  ) {
    this.notifyChange = CoreUtils.debounce(() => {
      if (!this.listening.signal.aborted) Zone.run(onChange);
    }, SCROLL_END);
    Zone.runOutsideAngular(() =>
      element.addEventListener('scroll', () => this.notifyChange(), { passive: true, signal: this.listening.signal }),
    );

    let { width } = this;
    this.resizeObserver = new ResizeObserver(() => {
      if (this.width === width) return;
      width = this.width;
      Zone.run(onResize);
    });
    this.resizeObserver.observe(element.parentElement!);
  }

  /** How many buttons there are. */
  get length(): number {
    return this.element.children.length;
  }

  /**
   * The width of the row including the arrows at its sides. So the number of buttons doesn't change when an arrow
   * appears.
   */
  get width(): number {
    return this.element.parentElement?.clientWidth ?? 0;
  }

  /** The position of the first visible button. */
  get activeIndex(): number {
    return Math.round(this.offset / (this.buttonWidth || 1));
  }

  get isBeginning(): boolean {
    return this.offset < 1;
  }

  get isEnd(): boolean {
    return this.offset + this.element.clientWidth > this.element.scrollWidth - 1;
  }

  /** Sets how many buttons fill the width of the row. */
  showPerView(count: number): void {
    this.element.style.setProperty('--core-tabs-width', `${100 / count}%`);
  }

  slideTo(index: number, animated = true): void {
    const left = index * this.buttonWidth * (CorePlatform.isRTL ? -1 : 1);
    this.element.scrollTo({ left, behavior: animated && !CorePlatform.prefersReducedMotion() ? 'smooth' : 'instant' });
    // there may be no scrolling, and then no event tells that the row has stopped
    this.notifyChange();
  }

  destroy(): void {
    this.listening.abort();
    this.resizeObserver.disconnect();
  }

  private get buttonWidth(): number {
    return this.element.firstElementChild?.getBoundingClientRect().width ?? 0;
  }

  /**
   * How far the row is scrolled. Languages that are written from right to left count from the right edge, with negative
   * numbers.
   */
  private get offset(): number {
    return Math.abs(this.element.scrollLeft);
  }
}
