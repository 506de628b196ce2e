import { Component } from '@angular/core';

@Component({ selector: '[core-mark-required]', template: '<ng-content></ng-content>', standalone: false })
export class CoreMarkRequiredComponent {}
