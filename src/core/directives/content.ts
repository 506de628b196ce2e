import { Directive } from '@angular/core';

@Directive({ selector: 'ion-content', standalone: false })
export class CoreContentDirective {}
