import { Component } from '@angular/core';

@Component({ selector: 'core-context-menu-item', template: '<ng-content></ng-content>', standalone: false })
export class CoreContextMenuItemComponent {}
