import { Component } from '@angular/core';

@Component({ selector: 'core-bs-tooltip', template: '<ng-content></ng-content>', standalone: false })
export class CoreBSTooltipComponent {}
