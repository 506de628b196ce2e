import { Component } from '@angular/core';

@Component({ selector: 'core-spacer', template: '<ng-content></ng-content>', standalone: false })
export class CoreSpacerComponent {}
