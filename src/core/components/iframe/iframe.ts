import { Component } from '@angular/core';

@Component({ selector: 'core-iframe', template: '<ng-content></ng-content>', standalone: false })
export class CoreIframeComponent {}
