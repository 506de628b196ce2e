import { Component } from '@angular/core';

@Component({ selector: 'core-style', template: '<ng-content></ng-content>', standalone: false })
export class CoreStyleComponent {}
