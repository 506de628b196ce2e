import {
  Directive,
  ElementRef,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  type SimpleChanges,
} from '@angular/core';
import type { Subscription } from 'rxjs';
import { CoreLoadingComponent } from '@/core/components/loading/loading';
import { CoreTabsOutletComponent } from '@/core/components/tabs-outlet/tabs-outlet';
import { CoreTabsComponent } from '@/core/components/tabs/tabs';
import { isNotOff } from '@/core/directives/flags';
import { CoreFormatTextDirective } from '@/core/directives/format-text';
import { CoreSettingsHelper } from '@/core/features/settings/services/settings-helper';
import type { ScrollCustomEvent } from '@/core/ionic';
import { CoreUtils } from '@/core/services/utils';
import { Zone } from '@/core/singletons';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { CoreDom, type CoreDomListener } from '@/core/singletons/dom';
import { SCROLLED_BY_APP } from '@/core/singletons/dom/scroll-while-settling';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreMath } from '@/core/singletons/math';
import { FloatingTitle, type TitleMeasures } from './collapsible-header/floating-title';

/** The title of a page has moved into the toolbar, or out of it. */
export const COLLAPSIBLE_HEADER_UPDATED = 'collapsible_header_updated';

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [COLLAPSIBLE_HEADER_UPDATED]: { collapsed: boolean };
  }
}

const RESIZE_DELAY = 50;
/** Time until the page shows what a change of `collapsible` leads to, in milliseconds. */
const ENABLE_DELAY = 200;
const PREFIX = 'collapsible-header-';
const EXPANDED_HEADER = 'ion-item[collapsible]';
const SCROLLING_CONTENT = 'ion-content:not(.disable-scroll-y)';

/**
 * Lets the large title of a page, in an `<ion-item collapsible>`, shrink into the toolbar while the user scrolls. The
 * styles are in the theme. This directive measures the titles, and passes the progress to the styles.
 */
@Directive({ selector: 'ion-header[collapsible]', standalone: false })
export class CoreCollapsibleHeaderDirective implements OnInit, OnChanges, OnDestroy {
  @Input({ transform: isNotOff }) collapsible = true;

  private readonly collapsedHeader = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly logger = CoreLogger.getInstance('CoreCollapsibleHeaderDirective');
  private readonly listening = new AbortController();
  private readonly subscriptions: Subscription[] = [];
  private page?: HTMLElement;
  private entered?: Promise<void>;
  private expandedHeader?: HTMLElement;
  private floatingTitle?: FloatingTitle;
  private measures?: TitleMeasures;
  private content?: HTMLIonContentElement;
  private scrollElement?: HTMLElement;
  private contentListening?: AbortController;
  private resizeListener?: CoreDomListener;
  private visible?: ReturnType<typeof CoreDom.waitToBeVisible>;
  private enabled = true;
  private isWithinContent = false;
  private measuring = false;
  private progress = 0;
  /**
   * The scroll position at which a title outside of the content begins to shrink. It is further down when the app has
   * scrolled there by itself: buttons below the title only move when the user scrolls on.
   */
  private shrinksFrom = 0;

  async ngOnInit(): Promise<void> {
    // the page around the tabs has the title for all of them
    if (CoreDom.closest(this.collapsedHeader, 'core-tabs-outlet')) this.collapsible = false;
    await this.setUp();
  }

  async ngOnChanges({ collapsible }: SimpleChanges): Promise<void> {
    if (!collapsible || collapsible.firstChange) return;
    this.enabled = this.collapsible;
    void this.setUp();
    await CoreUtils.wait(ENABLE_DELAY);
    this.setEnabled(this.enabled);
  }

  ngOnDestroy(): void {
    this.listening.abort();
    this.contentListening?.abort();
    this.subscriptions.forEach((subscription) => subscription.unsubscribe());
    this.resizeListener?.off();
    this.visible?.cancel();
    this.floatingTitle?.destroy();
  }

  private async setUp(): Promise<void> {
    if (!this.collapsible || this.expandedHeader) return;
    try {
      this.entered ??= this.initializePage();
      await Promise.all([this.initializeCollapsedHeader(), this.initializeExpandedHeader(), this.entered]);
      if (this.listening.signal.aborted) return;
      this.watchLook();
      await this.measure();
      this.trackContents();
    } catch (error) {
      // without this effect, the toolbar always shows the title
      if (!this.listening.signal.aborted) this.logger.error('The header does not collapse', error);
    }
  }

  /** Answers a promise that ends when the page has slid in. Before that, positions can't be measured. */
  private initializePage(): Promise<void> {
    const page = this.collapsedHeader.parentElement;
    if (!page) throw new Error("[collapsible-header] Couldn't get page");
    this.page = page;
    page.classList.add(`${PREFIX}page`);
    return new Promise((resolve) =>
      page.addEventListener('ionViewDidEnter', () => resolve(), { once: true, signal: this.listening.signal }),
    );
  }

  private async initializeCollapsedHeader(): Promise<void> {
    this.collapsedHeader.classList.add(`${PREFIX}collapsed`);
    await CoreDirectivesRegistry.waitDirectivesReady(this.collapsedHeader, 'core-format-text', CoreFormatTextDirective);
  }

  private async initializeExpandedHeader(): Promise<void> {
    const page = this.page!;
    await CoreDirectivesRegistry.waitDirectivesReady(page, 'core-loading', CoreLoadingComponent);
    // When a page is opened by its address, it first asks the site for its data, and then has a second `core-loading`.
    await CoreDirectivesRegistry.waitDirectivesReady(page, 'core-loading', CoreLoadingComponent);
    await CoreDirectivesRegistry.waitDirectivesReady(page, 'core-tabs', CoreTabsComponent);
    await CoreDirectivesRegistry.waitDirectivesReady(page, 'core-tabs-outlet', CoreTabsOutletComponent);
    await CoreDirectivesRegistry.waitDirectivesReady(
      page,
      'core-tab core-loading, ion-router-outlet core-loading',
      CoreLoadingComponent,
    );

    const expandedHeader = page.querySelector<HTMLElement>(EXPANDED_HEADER);
    if (!expandedHeader) {
      this.enabled = false;
      this.setEnabled(false);
      this.tryAgainOnceThereIsOne(page);
      throw new Error("[collapsible-header] Couldn't initialize expanded header");
    }
    this.expandedHeader = expandedHeader;
    expandedHeader.classList.add(`${PREFIX}expanded`);
    await CoreDirectivesRegistry.waitDirectivesReady(expandedHeader, 'core-format-text', CoreFormatTextDirective);
  }

  /**
   * Waits for the large title. When a page is opened by its address, the title only appears after the site has
   * answered.
   */
  private tryAgainOnceThereIsOne(page: HTMLElement): void {
    const observer = new MutationObserver(() => {
      if (!page.querySelector(EXPANDED_HEADER)) return;
      observer.disconnect();
      this.enabled = this.collapsible;
      void this.setUp();
    });
    observer.observe(page, { childList: true, subtree: true });
    this.listening.signal.addEventListener('abort', () => observer.disconnect());
  }

  /** Measures again whenever the size or the look of the titles may have changed. */
  private watchLook(): void {
    this.resizeListener = CoreDom.onWindowResize(() => void this.measure(), RESIZE_DELAY);
    this.subscriptions.push(CoreSettingsHelper.onDarkModeChange().subscribe(() => void this.measure()));
  }

  private async measure(): Promise<void> {
    const { page, expandedHeader } = this;
    if (!page || !expandedHeader || this.measuring) return;
    this.measuring = true;

    this.visible = CoreDom.waitToBeVisible(expandedHeader);
    await this.visible;
    page.classList.remove(`${PREFIX}page-is-active`);
    await CoreUtils.nextTick();

    const collapsedTitle = this.collapsedHeader.querySelector('h1');
    const original = FloatingTitle.findOriginal(expandedHeader);
    if (collapsedTitle && original) {
      this.floatingTitle ??= new FloatingTitle(original, () => void this.measure());
      const scrolls = !!expandedHeader.closest('ion-content');
      this.measures = this.floatingTitle.measure(page, this.collapsedHeader, collapsedTitle, expandedHeader, scrolls);
      this.floatingTitle.look(this.progress > 0.5);
      page.classList.add(`${PREFIX}page-is-active`);
    }
    this.measuring = false;
  }

  private trackContents(): void {
    const tabs = CoreDirectivesRegistry.resolve(this.page!.querySelector('core-tabs-outlet'), CoreTabsOutletComponent);
    if (!tabs) {
      const content = this.page!.querySelector<HTMLIonContentElement>(SCROLLING_CONTENT);
      if (!content) throw new Error("[collapsible-header] Couldn't get content");
      void this.trackContent(content);
      return;
    }

    const outlet = tabs.getOutlet();
    const trackTab = (): void => {
      const tabPage = outlet.nativeEl.querySelector('.ion-page:not(.ion-page-hidden)');
      void this.trackContent(tabPage?.querySelector<HTMLIonContentElement>(SCROLLING_CONTENT) ?? undefined);
    };
    trackTab();
    this.subscriptions.push(outlet.activateEvents.subscribe(trackTab));
  }

  /** Follows the scrolling of a content, and stops following the one before. */
  private async trackContent(content?: HTMLIonContentElement): Promise<void> {
    if (content === this.content) return;
    this.contentListening?.abort();
    this.content = content;
    this.scrollElement = undefined;
    if (!content) return;

    const { signal } = (this.contentListening = new AbortController());
    const scrollElement = await content.getScrollElement();
    if (signal.aborted) return;
    this.scrollElement = scrollElement;
    if (!this.measures?.scrollingHeight || !this.measures.expandedHeaderHeight) {
      this.page?.classList.remove(`${PREFIX}page-is-active`);
      this.logger.error("[collapsible-header] Couldn't set up scrolling");
      return;
    }

    this.isWithinContent = content.contains(this.expandedHeader!);
    this.page!.classList.toggle(`${PREFIX}page-is-within-content`, this.isWithinContent);
    this.setEnabled(this.enabled);
    if (this.enabled) this.floatingTitle?.look(false);
    this.keepTitle();

    content.scrollEvents = true;
    // outside of the zone, as scrolling changes nothing in the templates
    Zone.runOutsideAngular(() => {
      content.addEventListener(
        'ionScroll',
        (event) => {
          if (event.target === content && this.enabled)
            this.onScroll((event as ScrollCustomEvent).detail.scrollTop, scrollElement);
        },
        { signal },
      );
      content.addEventListener(
        'ionScrollEnd',
        (event) => {
          if (event.target === content && this.enabled) this.onScrollEnd(content, scrollElement);
        },
        { signal },
      );
      content.addEventListener(SCROLLED_BY_APP, () => this.keepTitle(), { signal });
    });
  }

  /** Leaves the title as it is, although the app has scrolled the content. */
  private keepTitle(): void {
    this.shrinksFrom = this.isWithinContent || this.progress === 1 ? 0 : this.scrollElement!.scrollTop;
  }

  private onScroll(top: number, scrollElement: HTMLElement): void {
    const { scrollingHeight, expandedHeaderHeight } = this.measures!;
    const scrollable = scrollElement.scrollHeight - scrollElement.clientHeight;
    // A header outside of the content gets smaller while the user scrolls, which makes the content higher.
    const frozen = this.isWithinContent
      ? scrollable <= scrollingHeight
      : scrollable + (expandedHeaderHeight - this.expandedHeader!.clientHeight) <= 2 * expandedHeaderHeight;

    this.shrinksFrom = Math.min(this.shrinksFrom, top);
    const progress = frozen ? 0 : CoreMath.clamp((top - this.shrinksFrom) / scrollingHeight, 0, 1);
    this.setCollapsed(progress === 1);
    this.setProgress(progress);
    this.page!.classList.toggle(`${PREFIX}page-is-frozen`, frozen);
    this.floatingTitle?.look(progress > 0.5);
  }

  /** When scrolling ends, the title must not stay between its two places. */
  private onScrollEnd(content: HTMLIonContentElement, scrollElement: HTMLElement): void {
    if (this.page!.classList.contains(`${PREFIX}page-is-frozen`)) return;
    const collapse = this.progress > 0.5;
    const { scrollingHeight } = this.measures!;
    const top = scrollElement.scrollTop;
    this.setCollapsed(collapse);
    this.setProgress(collapse ? 1 : 0);

    if (scrollingHeight <= 0) return;
    if (collapse && top < scrollingHeight) void content.scrollToPoint(undefined, scrollingHeight);
    else if (!collapse && this.shrinksFrom > 0) this.shrinksFrom = top;
    else if (!collapse && top > 0) void content.scrollToTop();
  }

  private setEnabled(enabled: boolean): void {
    if (!this.page || (enabled && this.scrollElement && this.scrollElement.scrollTop > 0)) return;
    this.setCollapsed(!enabled);
    this.setProgress(enabled ? 0 : 1);
    this.floatingTitle?.look(!enabled);
  }

  private setCollapsed(collapsed: boolean): void {
    const className = `${PREFIX}page-is-collapsed`;
    if (!this.page || this.page.classList.contains(className) === collapsed) return;
    this.page.classList.toggle(className, collapsed);
    CoreEvents.trigger(COLLAPSIBLE_HEADER_UPDATED, { collapsed });
  }

  private setProgress(progress: number): void {
    this.progress = progress;
    if (progress === 1) this.shrinksFrom = 0;
    // The style sheet registers this property as not inherited. Otherwise, the browser would compute the styles of the
    // whole page again for each step.
    this.page?.style.setProperty(`--${PREFIX}progress`, String(progress));
    this.expandedHeader?.style.setProperty(`--${PREFIX}title-progress`, String(progress));
  }
}
