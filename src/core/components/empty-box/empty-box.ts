import { Component } from '@angular/core';

@Component({ selector: 'core-empty-box', template: '<ng-content></ng-content>', standalone: false })
export class CoreEmptyBoxComponent {}
