import { Directive, ElementRef, EventEmitter, inject, type OnDestroy, type OnInit, Output } from '@angular/core';

/** How long a pointer is kept pressed, in milliseconds. */
const PRESS_TIME = 500;

/** How far a finger may tremble meanwhile, in pixels. */
const MAX_MOVE = 10;

/** Tells that the element was pressed for a while. A tap stays a click. */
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
        setTimeout(() => this.pressed = false); // the click of a mouse follows at once, or never
      });
    }

    this.element.addEventListener('contextmenu', (event) => {
      if (!this.start && !this.pressed) return; // a click with the right button
      event.preventDefault(); // it would cover what the press brings
      if (this.start) this.emit(this.start);
    });
    this.element.addEventListener('click', (event) => {
      if (!this.pressed) return;
      event.preventDefault(); // a mouse clicks also after a long press
      event.stopImmediatePropagation();
    }, { capture: true });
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
