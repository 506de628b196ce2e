import { Component } from '@angular/core';

@Component({ selector: 'core-download-refresh', template: '<ng-content></ng-content>', standalone: false })
export class CoreDownloadRefreshComponent {}
