import { Component, EventEmitter, Input, Output } from '@angular/core';
import { isNotOff, isOn } from '@/core/directives/flags';
import type { CoreWSFile } from '@/core/services/file-helper';

@Component({ selector: 'core-file', template: '<ng-content></ng-content>', standalone: false })
export class CoreFileComponent {
  @Input() file?: CoreWSFile;
  @Input() component?: string;
  @Input() componentId?: string | number;
  @Input({ transform: isOn }) canDelete = false;
  @Input({ transform: isOn }) alwaysDownload = false;
  @Input({ transform: isNotOff }) canDownload = true;
  @Input({ transform: isNotOff }) showSize = true;
  @Input({ transform: isNotOff }) showTime = true;

  @Output() readonly onDelete = new EventEmitter<void>();
}
