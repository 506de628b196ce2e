import {
  Directive,
  ElementRef,
  EventEmitter,
  inject,
  NgZone,
  type OnDestroy,
  type OnInit,
  Output,
} from '@angular/core';

/** Emits when the size of the element changes. The excluded elements have an output of their own with this name. */
@Directive({ selector: '[onResize]:not([core-auto-rows]):not(core-send-message-form)', standalone: false })
export class CoreOnResizeDirective implements OnInit, OnDestroy {
  @Output() readonly onResize = new EventEmitter<void>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly zone = inject(NgZone);
  private readonly observer = new ResizeObserver(() => this.zone.run(() => this.onResize.emit()));

  ngOnInit(): void {
    this.observer.observe(this.element);
  }

  ngOnDestroy(): void {
    this.observer.disconnect();
  }
}
