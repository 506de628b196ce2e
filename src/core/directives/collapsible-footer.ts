import { Directive } from '@angular/core';

@Directive({ selector: '[collapsible-footer]', standalone: false })
export class CoreCollapsibleFooterDirective {}
