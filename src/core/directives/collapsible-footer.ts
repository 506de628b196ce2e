import { Directive, ElementRef, inject, Input, type OnDestroy, type OnInit } from '@angular/core';
import { CoreLoadingComponent } from '@/core/components/loading/loading';
import { isNotOff } from '@/core/directives/flags';
import { CoreFormatTextDirective } from '@/core/directives/format-text';
import type { ScrollCustomEvent } from '@/core/ionic';
import { CoreUtils } from '@/core/services/utils';
import { Zone } from '@/core/singletons';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { CoreDom, type CoreDomListener } from '@/core/singletons/dom';
import { CoreMath } from '@/core/singletons/math';

const DEFAULT_HEIGHT = 48;
const RESIZE_DELAY = 50;
const OWNER_ATTRIBUTE = 'data-collapsible-footer-id';

/**
 * A bar at the bottom of a page. It gets smaller while the user scrolls down, and larger again while the user scrolls
 * up.
 */
@Directive({ selector: '[collapsible-footer]', standalone: false })
export class CoreCollapsibleFooterDirective implements OnInit, OnDestroy {
  /** Whether the whole bar is also shown when the user has reached the end of the page. */
  @Input({ transform: isNotOff }) appearOnBottom = false;

  private readonly id = String(CoreUtils.getUniqueId('CoreCollapsibleFooterDirective'));
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly slotted = CoreDom.slotOnContent(this.element);
  private readonly listening = new AbortController();
  private readonly domListeners: CoreDomListener[] = [];
  private inViewport?: ReturnType<typeof CoreDom.waitToBeInViewport>;
  private content?: HTMLIonContentElement | null;
  private initialPaddingBottom = '0px';

  /** The full height of the bar, and the height of the part that always stays visible. */
  private initialHeight = DEFAULT_HEIGHT;
  private finalHeight = 0;
  private height = 0;
  private previousTop = 0;
  private measuring = false;

  async ngOnInit(): Promise<void> {
    await this.slotted;
    this.content = CoreDom.closest<HTMLIonContentElement>(this.element, 'ion-content');
    await CoreDirectivesRegistry.waitDirectivesReady(
      this.content ?? this.element,
      'core-loading',
      CoreLoadingComponent,
    );
    await CoreDirectivesRegistry.waitDirectivesReady(this.element, 'core-format-text', CoreFormatTextDirective);
    if (this.isDestroyed) return;

    await this.measure();
    if (this.isDestroyed) return;
    this.domListeners.push(CoreDom.onElementSlot(this.element, () => void this.measure()));
    await this.followContent();
  }

  ngOnDestroy(): void {
    this.listening.abort();
    this.slotted.cancel();
    this.inViewport?.cancel();
    this.domListeners.forEach((listener) => listener.off());
    // the element was moved into the content, so Angular doesn't remove it by itself
    this.element.remove();

    if (this.content?.getAttribute(OWNER_ATTRIBUTE) !== this.id) return;
    this.content.style.setProperty('--padding-bottom', this.initialPaddingBottom);
    this.content.classList.remove('has-collapsible-footer');
    this.content.removeAttribute(OWNER_ATTRIBUTE);
  }

  private get isDestroyed(): boolean {
    return this.listening.signal.aborted;
  }

  private async measure(): Promise<void> {
    if (this.measuring) return;
    this.measuring = true;

    this.inViewport = CoreDom.waitToBeInViewport(this.element);
    await this.inViewport;
    this.element.classList.remove('is-active');
    await CoreUtils.nextTick();

    this.initialHeight = this.element.getBoundingClientRect().height || this.initialHeight;
    const moduleNavigation = this.element.querySelector('core-course-module-navigation');
    if (moduleNavigation) {
      this.element.classList.add('has-module-nav');
      this.finalHeight = this.initialHeight - moduleNavigation.getBoundingClientRect().height;
    }

    this.content?.style.setProperty('--core-collapsible-footer-max-height', `${this.initialHeight}px`);
    this.element.classList.add('is-active');
    this.setHeight(this.initialHeight);
    this.measuring = false;
  }

  /**
   * Makes room for the bar below the content, and lets the bar follow the scrolling. Each content can only have one
   * such bar.
   */
  private async followContent(): Promise<void> {
    const { content } = this;
    if (!content || content.classList.contains('has-collapsible-footer')) return;
    content.classList.add('has-collapsible-footer');
    content.setAttribute(OWNER_ATTRIBUTE, this.id);
    if (this.element.parentElement !== content) content.append(this.element);

    this.initialPaddingBottom = content.style.getPropertyValue('--padding-bottom') || '0px';
    content.style.setProperty(
      '--padding-bottom',
      `calc(${this.initialPaddingBottom} + var(--core-collapsible-footer-max-height, 0px))`,
    );

    const scrollElement = await content.getScrollElement();
    if (this.isDestroyed) return;
    content.scrollEvents = true;
    content.classList.toggle('core-footer-shadow', !CoreDom.scrollIsBottom(scrollElement));

    const { signal } = this.listening;
    // outside of the zone, as scrolling changes nothing in the templates
    Zone.runOutsideAngular(() => {
      content.addEventListener(
        'ionScroll',
        (event) => {
          if (event.target === content) this.onScroll((event as ScrollCustomEvent).detail.scrollTop, scrollElement);
        },
        { signal },
      );
      content.addEventListener(
        'ionScrollEnd',
        (event) => {
          if (event.target === content) this.onScrollEnd();
        },
        { signal },
      );
      content.addEventListener('keyup', (event) => this.onKeyUp(event), { signal });
      content.closest('.ion-page')?.addEventListener('ionViewDidEnter', () => void this.measure(), { signal });
      this.domListeners.push(CoreDom.onWindowResize(() => void this.measure(), RESIZE_DELAY));
    });
  }

  private onScroll(top: number, scrollElement: HTMLElement): void {
    // some screens round the end of the page to a pixel less
    const atBottom = this.appearOnBottom && CoreDom.scrollIsBottom(scrollElement, 1);
    const height = top <= 0 || atBottom ? this.initialHeight : this.height - (top - this.previousTop);
    this.previousTop = top;
    this.setHeight(CoreMath.clamp(height, this.finalHeight, this.initialHeight));
  }

  /** When scrolling ends, the bar must not stay half visible. */
  private onScrollEnd(): void {
    if (this.height <= this.finalHeight || this.height >= this.initialHeight) return;
    const isAlmostGone = this.height - this.finalHeight < (this.initialHeight - this.finalHeight) / 2;
    this.setHeight(isAlmostGone ? this.finalHeight : this.initialHeight);
  }

  /** When the Tab key moves the focus to an element that is covered by the bar, scrolls it into view. */
  private onKeyUp({ key }: KeyboardEvent): void {
    const focused = key === 'Tab' && document.activeElement;
    if (!focused || this.element.contains(focused)) return;
    if (focused.getBoundingClientRect().bottom > this.element.getBoundingClientRect().top)
      focused.scrollIntoView({ block: 'center' });
  }

  private setHeight(height: number): void {
    this.element.classList.toggle('footer-collapsed', height <= this.finalHeight);
    this.element.classList.toggle('footer-expanded', height >= this.initialHeight);
    this.height = height;

    // The style sheet registers this property as not inherited. Otherwise, the browser would compute the styles of the
    // whole page again for each step.
    for (const element of [this.content, this.element])
      element?.style.setProperty('--core-collapsible-footer-height', `${height}px`);
    for (const button of this.content?.getElementsByTagName('ion-fab') ?? []) {
      button.style.setProperty('--core-collapsible-footer-hidden-height', `${this.initialHeight - height}px`);
    }
  }
}
