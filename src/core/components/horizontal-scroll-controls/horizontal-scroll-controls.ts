import { Component } from '@angular/core';

@Component({ selector: 'core-horizontal-scroll-controls', template: '<ng-content></ng-content>', standalone: false })
export class CoreHorizontalScrollControlsComponent {}
