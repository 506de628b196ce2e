import { Directive } from '@angular/core';

@Directive({ selector: 'textarea[core-auto-rows], ion-textarea[core-auto-rows]', standalone: false })
export class CoreAutoRowsDirective {}
