import { Directive } from '@angular/core';

@Directive({ selector: '[core-link]', standalone: false })
export class CoreLinkDirective {}
