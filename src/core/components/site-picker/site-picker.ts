import { Component } from '@angular/core';

@Component({ selector: 'core-site-picker', template: '<ng-content></ng-content>', standalone: false })
export class CoreSitePickerComponent {}
