import { Component } from '@angular/core';

@Component({ selector: 'core-timer', template: '<ng-content></ng-content>', standalone: false })
export class CoreTimerComponent {}
