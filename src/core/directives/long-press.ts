import { Directive } from '@angular/core';

@Directive({ selector: '[longPress]', standalone: false })
export class CoreLongPressDirective {}
