import { Component } from '@angular/core';

@Component({ selector: 'core-user-avatar', template: '<ng-content></ng-content>', standalone: false })
export class CoreUserAvatarComponent {}
