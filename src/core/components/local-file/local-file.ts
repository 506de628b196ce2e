import { Component, EventEmitter, Input, Output } from '@angular/core';
import { isOn } from '@/core/directives/flags';
import type { FileEntry } from '@/core/services/file';

@Component({ selector: 'core-local-file', template: '<ng-content></ng-content>', standalone: false })
export class CoreLocalFileComponent {
  @Input() file?: FileEntry;
  @Input({ transform: isOn }) manage = false;
  @Input({ transform: isOn }) overrideClick = false;

  @Output() readonly onDelete = new EventEmitter<void>();
  @Output() readonly onRename = new EventEmitter<{ file: FileEntry }>();
  @Output() readonly onClick = new EventEmitter<void>();
}
