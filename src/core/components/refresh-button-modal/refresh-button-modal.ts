import { Component } from '@angular/core';

@Component({ selector: 'core-refresh-button-modal', template: '<ng-content></ng-content>', standalone: false })
export class CoreRefreshButtonModalComponent {}
