import { Directive } from '@angular/core';

@Directive({ selector: '[core-user-link]', standalone: false })
export class CoreUserLinkDirective {}
