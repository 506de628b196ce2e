import { Component, EventEmitter, Input, Output } from '@angular/core';

@Component({ selector: 'core-site-picker', template: '<ng-content></ng-content>', standalone: false })
export class CoreSitePickerComponent {
  @Input() initialSite?: string;

  @Output() readonly siteSelected = new EventEmitter<string>();
}
