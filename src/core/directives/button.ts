import { Directive } from '@angular/core';

/** Applies to all buttons of the UI kit. It does nothing at the moment: changes for all buttons belong here. */
@Directive({ selector: 'ion-button', standalone: false })
export class CoreButtonDirective {}
