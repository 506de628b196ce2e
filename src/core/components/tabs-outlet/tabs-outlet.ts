import { Component } from '@angular/core';

@Component({ selector: 'core-tabs-outlet', template: '<ng-content></ng-content>', standalone: false })
export class CoreTabsOutletComponent {}
