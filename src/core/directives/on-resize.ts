import { Directive } from '@angular/core';

@Directive({ selector: '[onResize]', standalone: false })
export class CoreOnResizeDirective {}
