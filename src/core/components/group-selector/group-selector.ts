import { Component } from '@angular/core';

@Component({ selector: 'core-group-selector', template: '<ng-content></ng-content>', standalone: false })
export class CoreGroupSelectorComponent {}
