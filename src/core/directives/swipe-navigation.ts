import { type AfterViewInit, Directive, ElementRef, inject, Input, type OnDestroy } from '@angular/core';
import type { CoreSwipeNavigationItemsManager } from '@/core/classes/items-management/swipe-navigation-items-manager';
import { CoreSwipeNavigationTourComponent } from '@/core/components/swipe-navigation-tour/swipe-navigation-tour';
import { CoreUserTours } from '@/core/features/usertours/services/user-tours';
import type { Gesture, GestureDetail } from '@/core/ionic';
import { CoreNavigator } from '@/core/services/navigator';
import { CorePlatform } from '@/core/services/platform';
import { GestureController } from '@/core/singletons';

/** How far the user has to swipe to open another item, in pixels. */
const SWIPE_DISTANCE = 150;

/** The page moves by this part of the swipe, so that it seems to resist a little. */
const FRICTION = 0.6;

/** On the page of an item, lets the user swipe to the next or the previous item of the list. */
@Directive({ selector: 'ion-content[core-swipe-navigation]', standalone: false })
export class CoreSwipeNavigationDirective implements AfterViewInit, OnDestroy {
  @Input({ alias: 'core-swipe-navigation' }) manager?: CoreSwipeNavigationItemsManager;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private gesture?: Gesture;
  private destroyed = false;

  async ngAfterViewInit(): Promise<void> {
    this.gesture = GestureController.create(
      {
        el: this.element,
        gestureName: 'swipe',
        threshold: 10,
        direction: 'x',
        gesturePriority: 10,
        maxAngle: 20,
        canStart: ({ event }) => !!this.manager && !this.scrollsSideways(event.target),
        onStart: () => void (this.element.style.transition = ''),
        onMove: ({ deltaX }) => this.shift(`${deltaX * FRICTION}px`),
        onEnd: (detail) => void this.onRelease(detail),
      },
      true,
    );

    await this.manager?.getSource().waitForLoaded();
    if (this.destroyed || !this.manager?.hasOtherItems()) return;

    this.gesture.enable();
    await CoreUserTours.showIfPending({
      id: 'swipe-navigation',
      component: CoreSwipeNavigationTourComponent,
      watch: this.element,
    });
  }

  ngOnDestroy(): void {
    this.destroyed = true;
    this.gesture?.destroy();
  }

  private async onRelease({ deltaX }: GestureDetail): Promise<void> {
    this.element.style.transition = 'transform .5s ease-out';
    // no other swipe until this one has ended
    this.gesture?.enable(false);
    try {
      if (Math.abs(deltaX) > SWIPE_DISTANCE && (await this.openNeighbour(deltaX > 0))) return;
    } catch {
      // the next items could not be loaded, so the page goes back to its place, as at the end of the list
    }
    this.shift('');
    if (!this.destroyed) this.gesture?.enable();
  }

  /** Opens the item beside this one. Answers true when it is open, and the current page slides out. */
  private async openNeighbour(toRight: boolean): Promise<boolean> {
    const { manager } = this;
    const isPrevious = toRight !== CorePlatform.isRTL;
    if (!manager || !(isPrevious ? await manager.hasPreviousItem() : await manager.hasNextItem())) return false;

    // Lifting the finger at the end of the swipe may count as a click, which must not have an effect on the old page.
    const swiping = new AbortController();
    this.element.addEventListener(
      'click',
      (event) => {
        event.preventDefault();
        event.stopPropagation();
      },
      { capture: true, signal: swiping.signal },
    );

    try {
      const navigating = isPrevious ? manager.navigateToPreviousItem() : manager.navigateToNextItem();
      // The page may ask whether the user wants to leave it. It stays visible then, as the question is about its
      // content.
      if (!CoreNavigator.currentRouteCanBlockLeave()) this.shift(toRight ? '100%' : '-100%');
      const opened = await navigating;
      if (!opened) swiping.abort();
      return opened;
    } catch (error) {
      swiping.abort();
      throw error;
    }
  }

  private shift(distance: string): void {
    this.element.style.transform = distance && `translateX(${distance})`;
  }

  /** Whether the finger is on an element that can itself be scrolled to the side, such as a wide table. */
  private scrollsSideways(target: EventTarget | null): boolean {
    for (let node = target as HTMLElement | null; node && node !== this.element; node = node.parentElement) {
      if (node.scrollWidth > node.clientWidth && /auto|scroll/.test(getComputedStyle(node).overflowX)) return true;
    }
    return false;
  }
}
