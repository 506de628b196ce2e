import { Component, Input } from '@angular/core';
import { isNotOff, isOn } from '@/core/directives/flags';
import type { CoreFileEntry } from '@/core/services/file-helper';

@Component({ selector: 'core-attachments', template: '<ng-content></ng-content>', standalone: false })
export class CoreAttachmentsComponent {
  @Input() files?: CoreFileEntry[];
  @Input() maxSize?: number | string;
  @Input() maxSubmissions?: number | string;
  @Input() component?: string;
  @Input() componentId?: string | number;
  @Input({ transform: isNotOff }) allowOffline = false;
  @Input() acceptedTypes?: string;
  @Input({ transform: isOn }) required = false;
  @Input() courseId?: number;
}
