import { Component } from '@angular/core';

@Component({ selector: 'core-navigation-bar', template: '<ng-content></ng-content>', standalone: false })
export class CoreNavigationBarComponent {}
