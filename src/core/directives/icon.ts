import { Directive } from '@angular/core';

@Directive({ selector: 'ion-icon[name]', standalone: false })
export class CoreIconDirective {}
