import { Directive } from '@angular/core';

@Directive({ selector: '[core-suppress-events]', standalone: false })
export class CoreSupressEventsDirective {}
