import { Component } from '@angular/core';

@Component({ selector: 'core-progress-bar', template: '<ng-content></ng-content>', standalone: false })
export class CoreProgressBarComponent {}
