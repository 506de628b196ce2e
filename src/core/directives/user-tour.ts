/*
 * Waits until the element is in the viewport, then shows its tour if that is still pending. The
 * tour points at the element, or at a part of it that the options choose. Destroying the directive
 * cancels both the wait and the tour.
 */
import { Directive, ElementRef, inject, Input, type OnDestroy, type OnInit } from '@angular/core';
import { CoreUserTours } from '@/core/features/usertours/services/user-tours';
import type { CoreUserTourDirectiveOptions, CoreUserTourHandle } from '@/core/features/usertours/types';
import { CoreDom } from '@/core/singletons/dom';

/** Explains an element the first time that the user sees it. */
@Directive({ selector: '[userTour]', standalone: false })
export class CoreUserTourDirective implements OnInit, OnDestroy {
  @Input() userTour!: CoreUserTourDirectiveOptions;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly seen = CoreDom.waitToBeInViewport(this.element);
  private isDestroyed = false;
  private tour?: CoreUserTourHandle;

  async ngOnInit(): Promise<void> {
    await this.seen;
    const { getFocusedElement, ...tour } = this.userTour;
    this.tour = await CoreUserTours.showIfPending({
      ...tour,
      focus: getFocusedElement?.(this.element) ?? this.element,
    });
    // The directive may be destroyed while the tour is being requested, when `ngOnDestroy` has no
    // handle to cancel yet.
    if (this.isDestroyed) this.tour?.cancel();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.seen.cancel();
    this.tour?.cancel();
  }
}
