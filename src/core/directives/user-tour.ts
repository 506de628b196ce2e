import { Directive } from '@angular/core';

@Directive({ selector: '[userTour]', standalone: false })
export class CoreUserTourDirective {}
