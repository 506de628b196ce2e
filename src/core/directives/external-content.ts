import { Directive } from '@angular/core';

@Directive({ selector: '[core-external-content]', standalone: false })
export class CoreExternalContentDirective {}
