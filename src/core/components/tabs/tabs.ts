import { Component } from '@angular/core';

@Component({ selector: 'core-tabs', template: '<ng-content></ng-content>', standalone: false })
export class CoreTabsComponent {}
