import { Component } from '@angular/core';

@Component({ selector: 'core-split-view', template: '<ng-content></ng-content>', standalone: false })
export class CoreSplitViewComponent {}
