import { Directive, ElementRef, EventEmitter, inject, type OnDestroy, type OnInit, Output } from '@angular/core';

/** How long an element has to be pressed, in milliseconds. */
const PRESS_TIME = 500;

/** How far the finger may move while it presses, in pixels. */
const MAX_MOVE = 10;

/** Emits when the element was pressed for some time. A short tap is an ordinary click. */
@Directive({ selector: '[longPress]', standalone: false })
export class CoreLongPressDirective implements OnInit, OnDestroy {
  @Output() readonly longPress = new EventEmitter<PointerEvent>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private start?: PointerEvent;
  private timer?: ReturnType<typeof setTimeout>;
  private pressed = false;

  ngOnInit(): void {
    this.element.addEventListener('pointerdown', (event) => this.begin(event));
    this.element.addEventListener('pointermove', (event) => {
      if (this.start && Math.hypot(event.x - this.start.x, event.y - this.start.y) > MAX_MOVE) this.cancel();
    });
    for (const type of ['pointerup', 'pointercancel', 'pointerleave']) {
      this.element.addEventListener(type, () => {
        this.cancel();
        // after a long press with a mouse, the click comes at once, or not at all
        setTimeout(() => (this.pressed = false));
      });
    }

    this.element.addEventListener('contextmenu', (event) => {
      // this was a click with the right mouse button
      if (!this.start && !this.pressed) return;
      // the browser's menu would cover what the page shows after the press
      event.preventDefault();
      if (this.start) this.emit(this.start);
    });
    this.element.addEventListener(
      'click',
      (event) => {
        if (!this.pressed) return;
        // a mouse also sends a click after a long press
        event.preventDefault();
        event.stopImmediatePropagation();
      },
      { capture: true },
    );
  }

  ngOnDestroy(): void {
    this.cancel();
  }

  private begin(event: PointerEvent): void {
    this.pressed = false;
    if (event.button !== 0) return;
    this.start = event;
    this.timer = setTimeout(() => this.emit(event), PRESS_TIME);
  }

  private emit(event: PointerEvent): void {
    this.cancel();
    this.pressed = true;
    this.longPress.emit(event);
  }

  private cancel(): void {
    clearTimeout(this.timer);
    this.start = undefined;
  }
}
