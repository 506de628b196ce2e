import { Directive, ElementRef, inject, type OnDestroy, type OnInit } from '@angular/core';
import { CoreDom } from '@/core/singletons/dom';

/** Keeps a floating button in the bottom corner of its page while the content scrolls. */
@Directive({ selector: 'ion-fab[core-fab]', standalone: false })
export class CoreFabDirective implements OnInit, OnDestroy {
  private readonly element = inject<ElementRef<HTMLIonFabElement>>(ElementRef).nativeElement;
  private slotted?: ReturnType<typeof CoreDom.slotOnContent>;

  ngOnInit(): void {
    this.element.vertical ??= 'bottom';
    this.element.horizontal ??= 'end';
    this.slotted = CoreDom.slotOnContent(this.element);
  }

  ngOnDestroy(): void {
    this.slotted?.cancel();
    // the element was moved to another place in the page, so Angular doesn't remove it by itself
    this.element.remove();
  }
}
