import { Component } from '@angular/core';

@Component({ selector: 'core-dynamic-component', template: '<ng-content></ng-content>', standalone: false })
export class CoreDynamicComponent {}
