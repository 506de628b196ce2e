import { Directive } from '@angular/core';

/** Marks the kit's buttons. They need no help today; what all of them are to have gets its place here. */
@Directive({ selector: 'ion-button', standalone: false })
export class CoreButtonDirective {}
