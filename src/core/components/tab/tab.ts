import { Component } from '@angular/core';

@Component({ selector: 'core-tab', template: '<ng-content></ng-content>', standalone: false })
export class CoreTabComponent {}
