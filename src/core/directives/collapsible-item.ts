import { Directive } from '@angular/core';

@Directive({ selector: '[collapsible-item]', standalone: false })
export class CoreCollapsibleItemDirective {}
