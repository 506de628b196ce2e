import { Component } from '@angular/core';

@Component({ selector: 'core-files', template: '<ng-content></ng-content>', standalone: false })
export class CoreFilesComponent {}
