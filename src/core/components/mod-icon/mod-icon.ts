import { Component } from '@angular/core';

@Component({ selector: 'core-mod-icon', template: '<ng-content></ng-content>', standalone: false })
export class CoreModIconComponent {}
