import { Component } from '@angular/core';

@Component({ selector: 'core-combobox', template: '<ng-content></ng-content>', standalone: false })
export class CoreComboboxComponent {}
