import { Component } from '@angular/core';

@Component({ selector: 'core-input-errors', template: '<ng-content></ng-content>', standalone: false })
export class CoreInputErrorsComponent {}
