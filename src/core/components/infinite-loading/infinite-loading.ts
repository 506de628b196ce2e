import { Component, ElementRef, EventEmitter, inject, Input, type OnChanges, Output, type SimpleChanges, ViewChild } from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { IonInfiniteScroll } from '@/core/ionic';
import { CoreUtils } from '@/core/services/utils';
import { CoreDom } from '@/core/singletons/dom';
import type { CoreRefresher } from '../load-error/types';

/** How near the end of the list the next page is loaded, as a part of what is seen. */
const THRESHOLD = 0.15;

/** Older items are put above: the list needs a moment to keep its place. */
const TOP_DELAY = 400;

/** Asks for the next page of a list when the user comes near its end, or taps the button there. */
@Component({ selector: 'core-infinite-loading', templateUrl: './infinite-loading.html', styleUrl: './infinite-loading.scss', standalone: false })
export class CoreInfiniteLoadingComponent implements OnChanges {
  /** Whether there is more to load. */
  @Input({ transform: isOn }) enabled = false;
  /** Whether the last page could not be loaded. It stays so until one has been: an empty list would say that there is nothing. */
  @Input({ transform: isOn }) error = false;
  /** Where the list grows. */
  @Input() position: 'bottom' | 'top' = 'bottom';

  /** Carries a function to call when the page has been loaded, or could not be. */
  @Output() readonly action = new EventEmitter<() => void>();

  @ViewChild(IonInfiniteScroll, { read: ElementRef }) private infiniteScroll?: ElementRef<HTMLIonInfiniteScrollElement>;

  readonly hostElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  loadingMore = false;
  private isRetryingFirst = false;

  /** Whether there is no page yet, because the first one could not be loaded. It stays so while that is tried again. */
  get isEmpty(): boolean {
    return this.isRetryingFirst || (this.error && !this.enabled);
  }

  get infiniteScrollElement(): HTMLIonInfiniteScrollElement | undefined {
    return this.infiniteScroll?.nativeElement;
  }

  ngOnChanges({ enabled, error }: SimpleChanges): void {
    if ((enabled || error) && this.enabled && this.position === 'bottom') void this.checkScrollDistance();
  }

  loadMore(refresher?: CoreRefresher): void {
    if (this.loadingMore) return;
    this.isRetryingFirst = this.isEmpty;
    this.loadingMore = true;
    this.action.emit(() => {
      refresher?.complete();
      void this.complete();
    });
  }

  private async complete(): Promise<void> {
    if (this.position === 'top') await CoreUtils.wait(TOP_DELAY);
    this.loadingMore = this.isRetryingFirst = false;
    await this.infiniteScrollElement?.complete();
    await this.checkScrollDistance();
  }

  /** The kit waits for a scroll, which never comes while the list does not fill the screen. */
  private async checkScrollDistance(): Promise<void> {
    if (!this.canLoad()) return;
    await CoreUtils.nextTick();
    // the kit's rows have no height before they are ready
    await Array.from(this.hostElement.parentElement?.querySelectorAll<HTMLIonItemElement>('ion-item') ?? []).at(-1)?.componentOnReady?.();

    const scrollElement = await CoreDom.closest<HTMLIonContentElement>(this.hostElement, 'ion-content')?.getScrollElement();
    if (!scrollElement) return;

    const { scrollTop, scrollHeight, offsetHeight } = scrollElement;
    const ownHeight = this.hostElement.offsetHeight;
    const before = this.position === 'top' ? scrollTop : scrollHeight - scrollTop - offsetHeight;
    if (before - ownHeight - THRESHOLD * offsetHeight < 0 && this.canLoad()) this.loadMore();
  }

  private canLoad(): boolean {
    return this.enabled && !this.error && !this.loadingMore;
  }
}
