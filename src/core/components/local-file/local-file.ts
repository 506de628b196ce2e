import { Component } from '@angular/core';

@Component({ selector: 'core-local-file', template: '<ng-content></ng-content>', standalone: false })
export class CoreLocalFileComponent {}
