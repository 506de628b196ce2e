import { Component } from '@angular/core';

@Component({ selector: 'core-loading', template: '<ng-content></ng-content>', standalone: false })
export class CoreLoadingComponent {}
