import {
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  Output,
  type SimpleChanges,
  ViewChild,
} from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { IonInfiniteScroll } from '@/core/ionic';
import { CoreUtils } from '@/core/services/utils';
import { CoreDom } from '@/core/singletons/dom';
import type { CoreRefresher } from '../load-error/types';

/** The next page is loaded when the end of the list is closer than this part of the visible height. */
const THRESHOLD = 0.15;

/** When older items are added at the top, the list needs this time to keep its scroll position, in milliseconds. */
const TOP_DELAY = 400;

/** Asks for the next page of a list when the user scrolls near its end, or taps the button there. */
@Component({
  selector: 'core-infinite-loading',
  templateUrl: './infinite-loading.html',
  styleUrl: './infinite-loading.scss',
  standalone: false,
})
export class CoreInfiniteLoadingComponent implements OnChanges {
  /** Whether there are more pages. */
  @Input({ transform: isOn }) enabled = false;
  /**
   * Whether the last page could not be loaded. This stays true until a page was loaded, as an empty list would look as
   * if there was nothing to show.
   */
  @Input({ transform: isOn }) error = false;
  /** The end of the list at which items are added. */
  @Input() position: 'bottom' | 'top' = 'bottom';

  /** Emits a function that must be called when the page was loaded, or could not be. */
  @Output() readonly action = new EventEmitter<() => void>();

  @ViewChild(IonInfiniteScroll, { read: ElementRef }) private infiniteScroll?: ElementRef<HTMLIonInfiniteScrollElement>;

  readonly hostElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  loadingMore = false;
  private isRetryingFirst = false;

  /**
   * Whether the first page could not be loaded, so that the list is empty. This stays true while the page is being
   * tried again.
   */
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

  /**
   * Loads the next page if the end of the list is near. Ionic 9.0.5 only checks that after scrolling, which isn't
   * possible while the list is shorter than the screen.
   */
  private async checkScrollDistance(): Promise<void> {
    if (!this.canLoad()) return;
    await CoreUtils.nextTick();
    // The list items of Ionic 9.0.5 have no height until they are ready.
    await Array.from(this.hostElement.parentElement?.querySelectorAll<HTMLIonItemElement>('ion-item') ?? [])
      .at(-1)
      ?.componentOnReady?.();

    const scrollElement = await CoreDom.closest<HTMLIonContentElement>(
      this.hostElement,
      'ion-content',
    )?.getScrollElement();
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
