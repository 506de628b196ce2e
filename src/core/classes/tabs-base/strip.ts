import { CorePlatform } from '@/core/services/platform';
import { CoreUtils } from '@/core/services/utils';
import { Zone } from '@/core/singletons';

/** Scrolling has ended when it paused for so long. */
const SCROLL_END = 100;

/** A row of tab buttons of which some fit the screen. The others are scrolled to, with a finger or by the program. */
export class CoreTabsStrip {
  private readonly listening = new AbortController();
  private readonly notifyChange: () => void;
  private readonly resizeObserver: ResizeObserver;

  /**
   * @param onChange Called when the strip has come to rest.
   * @param onResize Called when there is another amount of room for buttons, also when a hidden page is shown.
   */
  constructor(readonly element: HTMLElement, onChange: () => void, onResize: () => void) {
    this.notifyChange = CoreUtils.debounce(() => {
      if (!this.listening.signal.aborted) Zone.run(onChange);
    }, SCROLL_END);
    Zone.runOutsideAngular(() => element.addEventListener('scroll', () => this.notifyChange(), { passive: true, signal: this.listening.signal }));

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

  /** The room for buttons while no arrow is beside them: how many fit must not change when one comes. */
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

  /** Makes so many buttons fill the strip. */
  showPerView(count: number): void {
    this.element.style.setProperty('--core-tabs-width', `${100 / count}%`);
  }

  slideTo(index: number, animated = true): void {
    const left = index * this.buttonWidth * (CorePlatform.isRTL ? -1 : 1);
    this.element.scrollTo({ left, behavior: animated && !CorePlatform.prefersReducedMotion() ? 'smooth' : 'instant' });
    this.notifyChange(); // also when there was no way to go
  }

  destroy(): void {
    this.listening.abort();
    this.resizeObserver.disconnect();
  }

  private get buttonWidth(): number {
    return this.element.firstElementChild?.getBoundingClientRect().width ?? 0;
  }

  /** How far the strip is scrolled. Counted from the right edge, in right-to-left scripts it is negative. */
  private get offset(): number {
    return Math.abs(this.element.scrollLeft);
  }
}
