import { Directive, Input } from '@angular/core';

@Directive({ selector: '[core-user-link]', standalone: false })
export class CoreUserLinkDirective {
  @Input() userId?: number;
  @Input() courseId?: number;
}
