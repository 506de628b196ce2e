import { Component } from '@angular/core';

@Component({ selector: 'core-button-with-spinner', template: '<ng-content></ng-content>', standalone: false })
export class CoreButtonWithSpinnerComponent {}
