import { Directive } from '@angular/core';

@Directive({ selector: 'ion-button', standalone: false })
export class CoreButtonDirective {}
