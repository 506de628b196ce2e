import { Component } from '@angular/core';

@Component({ selector: 'core-chart', template: '<ng-content></ng-content>', standalone: false })
export class CoreChartComponent {}
