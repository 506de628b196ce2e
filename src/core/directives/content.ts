import { Directive, ElementRef, inject, type OnInit } from '@angular/core';

/** Lets every page tell that it is scrolled: headers and footers get their shadow then. */
@Directive({ selector: 'ion-content', standalone: false })
export class CoreContentDirective implements OnInit {
  private readonly element = inject<ElementRef<HTMLIonContentElement>>(ElementRef).nativeElement;

  ngOnInit(): void {
    this.element.scrollEvents = true;
  }
}
