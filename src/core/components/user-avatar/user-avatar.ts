import { Component, Input } from '@angular/core';
import { isNotOff, isOn } from '@/core/directives/flags';

@Component({ selector: 'core-user-avatar', template: '<ng-content></ng-content>', standalone: false })
export class CoreUserAvatarComponent {
  @Input() user?: object | null;
  @Input() profileUrl?: string | null;
  @Input({ transform: isNotOff }) linkProfile = true;
  @Input() fullname?: string;
  @Input() userId?: number;
  @Input() courseId?: number;
  @Input({ transform: isOn }) checkOnline = false;
  @Input() siteId?: string;
}
