import { Component, Input } from '@angular/core';
import { CorePlatform } from '@/core/services/platform';
import { CoreMath } from '@/core/singletons/math';

/** Two buttons that scroll a row by the width of its visible part. */
@Component({
  selector: 'core-horizontal-scroll-controls',
  templateUrl: './horizontal-scroll-controls.html',
  // in languages that are written from right to left, the button that points to the left must stay on the left
  styles: ':host { display: inline-flex; } :host-context([dir="rtl"]) { flex-direction: row-reverse; }',
  standalone: false,
})
export class CoreHorizontalScrollControlsComponent {
  /** Id of the element that scrolls. */
  // eslint-disable-next-line @angular-eslint/no-input-rename -- what it scrolls is what it controls
  @Input('aria-controls') targetId?: string;

  /** The end that the row has reached, or "hidden" when there is nothing to scroll. */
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
    // in languages that are written from right to left, positions are negative
    const [min, max] = CorePlatform.isRTL ? [-hidden, 0] : [0, hidden];
    const position = CoreMath.clamp(target.scrollLeft + distance, min, max);
    target.scrollBy({ left: distance, behavior: CorePlatform.prefersReducedMotion() ? 'instant' : 'smooth' });
    this.updateScrollPosition(position);
  }

  /**
   * Finds out whether the row can be scrolled, and in which direction.
   *
   * @param position The position of the row, or the one to which it is scrolling. Read from the row by default.
   */
  updateScrollPosition(position?: number): void {
    this.scrollPosition = this.getScrollPosition(position);
  }

  private getScrollPosition(position = this.target?.scrollLeft ?? 0): 'hidden' | 'start' | 'middle' | 'end' {
    const { target } = this;
    if (!target || target.scrollWidth <= target.clientWidth) return 'hidden';

    const scrolled = Math.round(Math.abs(position));
    // the position can be a fraction, so it was rounded
    const isAtEnd = scrolled >= target.scrollWidth - target.clientWidth;
    if (!scrolled) return CorePlatform.isRTL ? 'end' : 'start';
    if (isAtEnd) return CorePlatform.isRTL ? 'start' : 'end';
    return 'middle';
  }
}
