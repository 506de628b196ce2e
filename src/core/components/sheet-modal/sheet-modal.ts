import { Component } from '@angular/core';

@Component({ selector: 'core-sheet-modal', template: '<ng-content></ng-content>', standalone: false })
export class CoreSheetModalComponent {}
