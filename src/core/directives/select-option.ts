import { type AfterContentChecked, Directive, ElementRef, inject } from '@angular/core';

/**
 * Shows names of groups, categories and the like as plain text. Ionic 9.0.5 shows the text of a selected option as
 * HTML, and would run code in it. It doesn't do that when the option contains an element, so this directive adds one.
 */
@Directive({ selector: 'ion-select-option', standalone: false })
export class CoreSelectOptionDirective implements AfterContentChecked {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngAfterContentChecked(): void {
    const { childElementCount, textContent } = this.element;
    if (!childElementCount && /[<&]/.test(textContent ?? '')) this.element.append(document.createElement('span'));
  }
}
