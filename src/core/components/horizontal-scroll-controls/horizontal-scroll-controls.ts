import { Component, Input } from '@angular/core';
import { CorePlatform } from '@/core/services/platform';
import { CoreMath } from '@/core/singletons/math';

/** Two buttons that scroll a row by what is seen of it. */
@Component({
  selector: 'core-horizontal-scroll-controls',
  templateUrl: './horizontal-scroll-controls.html',
  // the button that points to the left stays on the left
  styles: ':host { display: inline-flex; } :host-context([dir="rtl"]) { flex-direction: row-reverse; }',
  standalone: false,
})
export class CoreHorizontalScrollControlsComponent {
  /** Id of the element that scrolls. */
  // eslint-disable-next-line @angular-eslint/no-input-rename -- what it scrolls is what it controls
  @Input('aria-controls') targetId?: string;

  /** The edge of the screen that the row has reached, if it can be scrolled at all. */
  scrollPosition: 'hidden' | 'start' | 'middle' | 'end' = 'hidden';

  private get target(): HTMLElement | null {
    return document.getElementById(this.targetId ?? '');
  }

  /** Scrolls to the left (-1) or to the right (1). */
  scroll(event: Event, direction: -1 | 1): void {
    const { target } = this;
    if (!target) return;
    event.preventDefault();
    event.stopPropagation();

    const distance = direction * target.clientWidth;
    const hidden = target.scrollWidth - target.clientWidth;
    const [min, max] = CorePlatform.isRTL ? [-hidden, 0] : [0, hidden]; // positions are negative there
    const position = CoreMath.clamp(target.scrollLeft + distance, min, max);
    target.scrollBy({ left: distance, behavior: CorePlatform.prefersReducedMotion() ? 'instant' : 'smooth' });
    this.updateScrollPosition(position);
  }

  /**
   * Looks again whether there is something to scroll to.
   *
   * @param position Where the row is, or is going to be. Read from the row when not given.
   */
  updateScrollPosition(position?: number): void {
    this.scrollPosition = this.getScrollPosition(position);
  }

  private getScrollPosition(position = this.target?.scrollLeft ?? 0): 'hidden' | 'start' | 'middle' | 'end' {
    const { target } = this;
    if (!target || target.scrollWidth <= target.clientWidth) return 'hidden';

    const scrolled = Math.round(Math.abs(position));
    const isAtEnd = scrolled >= target.scrollWidth - target.clientWidth; // may be a fraction
    if (!scrolled) return CorePlatform.isRTL ? 'end' : 'start';
    if (isAtEnd) return CorePlatform.isRTL ? 'start' : 'end';
    return 'middle';
  }
}
