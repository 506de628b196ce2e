import { Directive } from '@angular/core';

@Directive({ selector: 'core-format-text', standalone: false })
export class CoreFormatTextDirective {}
