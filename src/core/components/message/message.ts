import { Component } from '@angular/core';

@Component({ selector: 'core-message', template: '<ng-content></ng-content>', standalone: false })
export class CoreMessageComponent {}
