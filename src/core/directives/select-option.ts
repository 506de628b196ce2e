import { type AfterContentChecked, Directive, ElementRef, inject } from '@angular/core';

/**
 * Keeps names of groups, categories and the like what they are: the kit reads the text of a chosen option as HTML, and would run what is in
 * it, unless there is an element in the option as well.
 */
@Directive({ selector: 'ion-select-option', standalone: false })
export class CoreSelectOptionDirective implements AfterContentChecked {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngAfterContentChecked(): void {
    const { childElementCount, textContent } = this.element;
    if (!childElementCount && /[<&]/.test(textContent ?? '')) this.element.append(document.createElement('span'));
  }
}
