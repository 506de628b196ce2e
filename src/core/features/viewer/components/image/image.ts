/*
 * Shows one image in a Swiper that is loaded only once the view exists, and zooms it by buttons.
 * The buttons' own zoom level is kept apart from Swiper's.
 */
import {
  type AfterViewInit,
  Component,
  ElementRef,
  inject,
  Input,
  type OnDestroy,
  type OnInit,
  ViewChild,
} from '@angular/core';
import type { Swiper } from 'swiper';
import { ModalController, Translate, Zone } from '@/core/singletons';
import { CoreMath } from '@/core/singletons/math';

const MAX_RATIO = 8;

/** Shows an image on the whole screen, to look at closely. */
@Component({ selector: 'core-viewer-image', templateUrl: './image.html', styleUrl: './image.scss', standalone: false })
export class CoreViewerImageComponent implements OnInit, AfterViewInit, OnDestroy {
  @Input() title?: string;
  @Input() image?: string;
  @Input() component?: string;
  @Input() componentId?: string | number;

  swiper?: Swiper;
  private destroyed = false;
  /** The zoom that the buttons have set. Zooming with two fingers doesn't change it. */
  private ratio = 1;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  @ViewChild('slider') private slider!: ElementRef<HTMLElement>;

  ngOnInit(): void {
    this.title ||= Translate.instant('core.imageviewer');
  }

  async ngAfterViewInit(): Promise<void> {
    const [{ Swiper }, { Zoom }] = await Promise.all([import('swiper'), import('swiper/modules')]);
    // The component can be destroyed while the imports load. `ngOnDestroy` then finds no Swiper to
    // destroy, so one created now would stay behind.
    if (this.destroyed) return;
    // Outside Angular's zone, the events that Swiper handles don't each start change detection.
    this.swiper = Zone.runOutsideAngular(
      () =>
        new Swiper(this.slider.nativeElement, {
          modules: [Zoom],
          slidesPerView: 1,
          centeredSlides: true,
          zoom: { maxRatio: MAX_RATIO, minRatio: 0.5 },
        }),
    );
  }

  ngOnDestroy(): void {
    this.destroyed = true;
    this.swiper?.destroy();
  }

  closeModal(): void {
    void ModalController.dismiss();
  }

  zoom(zoomIn: boolean): void {
    const image = this.element.querySelector('img');
    // Until Swiper has loaded, the buttons do nothing and the ratio stays as it is.
    if (!this.swiper || !image) return;

    // From 1, zooming in gives 2, 4 and 8, and then stays at 8; zooming out halves it down to 1.
    this.ratio = CoreMath.clamp(zoomIn ? this.ratio * 2 : this.ratio / 2, 1, MAX_RATIO);
    if (this.ratio === 1) {
      this.swiper.zoom.out();
    } else {
      this.swiper.zoom.in();
      // Swiper's `in` chooses a scale itself, so this must come after it to put the buttons' ratio
      // in its place.
      image.style.transform = `translate3d(0, 0, 0) scale(${this.ratio})`;
    }
  }
}
