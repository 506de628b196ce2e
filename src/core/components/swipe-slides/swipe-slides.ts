import {
  ChangeDetectorRef,
  Component,
  ContentChild,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  Output,
  TemplateRef,
  ViewChild,
} from '@angular/core';
import type { Swiper } from 'swiper';
import type { CoreSwipeSlidesItemsManager } from '@/core/classes/items-management/swipe-slides-items-manager';
import { CoreDomUtils, VerticalPoint } from '@/core/services/dom-utils';
import { CorePlatform } from '@/core/services/platform';
import { Zone } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import type { CoreSwipeCurrentItemData, CoreSwipeSlidesOptions } from './types';

export type * from './types';

/**
 * Shows the items of a manager as slides. Each slide has the full width:
 *
 *     <core-swipe-slides [manager]="manager">
 *       <ng-template let-item="item" let-active="active">…</ng-template>
 *     </core-swipe-slides>
 */
@Component({
  selector: 'core-swipe-slides',
  templateUrl: './swipe-slides.html',
  styleUrl: './swipe-slides.scss',
  standalone: false,
})
export class CoreSwipeSlidesComponent<Item = unknown> implements OnChanges, OnDestroy {
  @Input() manager?: CoreSwipeSlidesItemsManager<Item>;
  @Input() options: CoreSwipeSlidesOptions = {};
  /** Emits when the next slide begins to move in. */
  @Output() readonly onWillChange = new EventEmitter<CoreSwipeCurrentItemData<Item>>();
  /** Emits when the next slide is in its place. */
  @Output() readonly onDidChange = new EventEmitter<CoreSwipeCurrentItemData<Item>>();

  @ContentChild(TemplateRef) template?: TemplateRef<{ item: Item; active: boolean }>;

  /** Whether there are slides to show, and the library for sliding is loaded. */
  ready = false;
  /** The items that have a slide. They are only updated while no slide is moving. */
  items: Item[] = [];

  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly resizeListener = CoreDom.onWindowResize(() => this.swiper?.update());
  private activeIndexes: number[] = [];
  private swiperClass?: typeof Swiper;
  private swiper?: Swiper;
  private stopFollowingSource?: () => void;
  private updating?: Promise<void>;
  private destroyed = false;

  @ViewChild('slider')
  protected set slider(slider: ElementRef<HTMLElement> | undefined) {
    if (slider && !this.swiper) this.createSwiper(slider.nativeElement);
  }

  ngOnChanges(): void {
    if (this.manager && !this.stopFollowingSource) void this.initialize(this.manager);
  }

  ngOnDestroy(): void {
    this.destroyed = true;
    this.stopFollowingSource?.();
    this.resizeListener.off();
    this.swiper?.destroy();
  }

  /** Whether a slide is visible. During a change, both slides are. */
  isActive(index: number): boolean {
    return this.activeIndexes.includes(index);
  }

  /** @param runCallbacks Whether `onWillChange` and `onDidChange` emit. */
  async slideToIndex(index: number, speed?: number, runCallbacks?: boolean): Promise<void> {
    await this.updating;
    if (this.swiper && this.swiper.slides.length !== this.items.length) this.swiper.update();
    this.swiper?.slideTo(index, speed, runCallbacks);
  }

  /** Slides to the item with the same id, if there is one. */
  async slideToItem(item: Partial<Item>, speed?: number, runCallbacks?: boolean): Promise<void> {
    const index = this.manager?.getSource().getItemIndex(item) ?? -1;
    if (index >= 0) await this.slideToIndex(index, speed, runCallbacks);
  }

  slideNext(speed?: number, runCallbacks?: boolean): void {
    this.swiper?.slideNext(speed, runCallbacks);
  }

  slidePrev(speed?: number, runCallbacks?: boolean): void {
    this.swiper?.slidePrev(speed, runCallbacks);
  }

  private async initialize(manager: CoreSwipeSlidesItemsManager<Item>): Promise<void> {
    const source = manager.getSource();
    this.stopFollowingSource = source.addListener({ onItemsUpdated: () => void this.onItemsUpdated() });

    const [{ Swiper: swiperClass }] = await Promise.all([import('swiper'), source.waitForLoaded()]);
    if (this.destroyed) return;
    this.swiperClass = swiperClass;
    this.showFirst(manager);
  }

  private showFirst(manager: CoreSwipeSlidesItemsManager<Item>): void {
    const source = manager.getSource();
    this.items = source.getItems() ?? [];
    if (!this.items.length) return; // items may be added later

    const initial = this.options.initialSlide ?? source.getInitialItemIndex();
    const index = Math.min(this.items.length - 1, Math.max(0, initial));
    this.activeIndexes = [index];
    this.ready = true;
    manager.setSelectedItem(this.items[index]);
    this.onWillChange.emit({ index, item: this.items[index] });
    this.onDidChange.emit({ index, item: this.items[index] });
  }

  private createSwiper(slider: HTMLElement): void {
    if (!this.swiperClass) return;
    const swiperClass = this.swiperClass;
    const inZone = (callback: () => void) => () => Zone.run(callback);
    this.swiper = Zone.runOutsideAngular(
      () =>
        new swiperClass(slider, {
          ...this.options,
          ...(CorePlatform.prefersReducedMotion() ? { speed: 0 } : {}),
          initialSlide: this.activeIndexes[0],
          // the events for the first slide were emitted before
          runCallbacksOnInit: false,
        }),
    );
    this.swiper.on(
      'slideChangeTransitionStart',
      inZone(() => this.slideWillChange()),
    );
    this.swiper.on(
      'slideChangeTransitionEnd',
      inZone(() => this.slideDidChange()),
    );
  }

  private slideWillChange(): void {
    const index = this.swiper?.activeIndex ?? 0;
    const item = this.items[index];
    if (item === undefined) return;
    this.activeIndexes = [...this.activeIndexes, index];
    this.manager?.setSelectedItem(item);
    this.onWillChange.emit({ index, item });
    void this.applyScrollOnChange();
  }

  private slideDidChange(): void {
    const index = this.swiper?.activeIndex ?? 0;
    const item = this.items[index];
    this.activeIndexes = item === undefined ? [] : [index];
    if (item === undefined) return;
    this.onDidChange.emit({ index, item });
    void this.applyScrollOnChange();
  }

  /** Scrolls back to the top of the slides, as the user may have scrolled down in a long one. */
  private async applyScrollOnChange(): Promise<void> {
    if (this.options.scrollOnChange !== 'top') return;
    const scrollElement = await CoreDom.closest<HTMLIonContentElement>(this.element, 'ion-content')?.getScrollElement();
    if (scrollElement && !CoreDomUtils.isElementOutsideOfScreen(scrollElement, this.element, VerticalPoint.TOP)) return;
    this.element.scrollIntoView({ behavior: CorePlatform.prefersReducedMotion() ? 'instant' : 'smooth' });
  }

  private async onItemsUpdated(): Promise<void> {
    if (!this.ready) {
      if (this.manager && this.swiperClass) this.showFirst(this.manager);
      return;
    }
    const previous = this.updating;
    const updating = (async () => {
      await previous;
      await this.waitForRest();
      if (!this.destroyed) this.updateSlides();
    })();
    this.updating = updating;
    await updating;
    if (this.updating === updating) this.updating = undefined;
  }

  /** Updates the slides after a change of the items. The selected slide stays the same. */
  private updateSlides(): void {
    const source = this.manager?.getSource();
    const selected = this.manager?.getSelectedItem();
    const index = source && selected ? source.getItemIndex(selected) : -1;
    this.items = [...(source?.getItems() ?? [])];
    if (index >= 0) this.activeIndexes = [index];

    // the library measures the slides that are in the page
    this.changeDetector.detectChanges();
    this.swiper?.update();
    if (index >= 0) {
      if (this.swiper?.activeIndex !== index) this.swiper?.slideTo(index, 0, false);
    } else {
      // the selected item is gone, so another one is shown now
      this.slideWillChange();
      this.slideDidChange();
    }
  }

  /** Waits until no slide is moving. Adding slides before that would make them jump. */
  private async waitForRest(): Promise<void> {
    const { swiper } = this;
    if (swiper?.animating) await new Promise<void>((resolve) => swiper.once('transitionEnd', () => resolve()));
  }
}
