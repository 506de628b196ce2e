import { Component } from '@angular/core';

@Component({ selector: 'core-recaptcha', template: '<ng-content></ng-content>', standalone: false })
export class CoreRecaptchaComponent {}
