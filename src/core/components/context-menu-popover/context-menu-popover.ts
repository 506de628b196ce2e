import { Component } from '@angular/core';

@Component({ selector: 'core-context-menu-popover', template: '<ng-content></ng-content>', standalone: false })
export class CoreContextMenuPopoverComponent {}
