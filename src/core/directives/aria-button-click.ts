import { Directive } from '@angular/core';

@Directive({ selector: '[ariaButtonClick]', standalone: false })
export class CoreAriaButtonClickDirective {}
