import { Component } from '@angular/core';

@Component({ selector: 'core-navbar-buttons', template: '<ng-content></ng-content>', standalone: false })
export class CoreNavBarButtonsComponent {}
