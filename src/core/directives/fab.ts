import { Directive } from '@angular/core';

@Directive({ selector: 'ion-fab[core-fab]', standalone: false })
export class CoreFabDirective {}
