import { Directive, ElementRef, inject, type OnInit } from '@angular/core';

/** Switches the scroll events of every page on. Headers and footers need them for their shadows. */
@Directive({ selector: 'ion-content', standalone: false })
export class CoreContentDirective implements OnInit {
  private readonly element = inject<ElementRef<HTMLIonContentElement>>(ElementRef).nativeElement;

  ngOnInit(): void {
    this.element.scrollEvents = true;
  }
}
