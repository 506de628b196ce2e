import { Directive } from '@angular/core';

@Directive({ selector: '[core-auto-focus]', standalone: false })
export class CoreAutoFocusDirective {}
