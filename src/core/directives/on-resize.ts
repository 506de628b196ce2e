import { Directive, ElementRef, EventEmitter, inject, NgZone, type OnDestroy, type OnInit, Output } from '@angular/core';

/** Tells whenever the element's own size changes. */
@Directive({ selector: '[onResize]:not([core-auto-rows]):not(core-send-message-form)', standalone: false }) // those have an output of this name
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
