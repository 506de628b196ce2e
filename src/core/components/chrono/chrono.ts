import { Component } from '@angular/core';

@Component({ selector: 'core-chrono', template: '<ng-content></ng-content>', standalone: false })
export class CoreChronoComponent {}
