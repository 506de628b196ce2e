import { Component } from '@angular/core';

@Component({ selector: 'core-context-menu', template: '<ng-content></ng-content>', standalone: false })
export class CoreContextMenuComponent {}
