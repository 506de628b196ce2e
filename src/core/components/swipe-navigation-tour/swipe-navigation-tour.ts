import { Component } from '@angular/core';

@Component({ selector: 'core-swipe-navigation-tour', template: '<ng-content></ng-content>', standalone: false })
export class CoreSwipeNavigationTourComponent {}
