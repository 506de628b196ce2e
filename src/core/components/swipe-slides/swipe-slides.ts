import { Component } from '@angular/core';

@Component({ selector: 'core-swipe-slides', template: '<ng-content></ng-content>', standalone: false })
export class CoreSwipeSlidesComponent {}
