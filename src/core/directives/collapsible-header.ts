import { Directive } from '@angular/core';

@Directive({ selector: 'ion-header[collapsible]', standalone: false })
export class CoreCollapsibleHeaderDirective {}
