import { Component } from '@angular/core';

@Component({ selector: 'core-file', template: '<ng-content></ng-content>', standalone: false })
export class CoreFileComponent {}
