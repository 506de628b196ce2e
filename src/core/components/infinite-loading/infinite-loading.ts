import { Component } from '@angular/core';

@Component({ selector: 'core-infinite-loading', template: '<ng-content></ng-content>', standalone: false })
export class CoreInfiniteLoadingComponent {}
