import { Component } from '@angular/core';

@Component({ selector: 'core-show-password', template: '<ng-content></ng-content>', standalone: false })
export class CoreShowPasswordComponent {}
