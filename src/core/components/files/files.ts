import { Component, Input } from '@angular/core';
import { isNotOff, isOn } from '@/core/directives/flags';
import type { CoreFileEntry } from '@/core/services/file-helper';

@Component({ selector: 'core-files', template: '<ng-content></ng-content>', standalone: false })
export class CoreFilesComponent {
  @Input() files?: CoreFileEntry[];
  @Input() component?: string;
  @Input() componentId?: string | number;
  @Input({ transform: isOn }) alwaysDownload = false;
  @Input({ transform: isNotOff }) canDownload = true;
  @Input({ transform: isNotOff }) showSize = true;
  @Input({ transform: isNotOff }) showTime = true;
  @Input({ transform: isOn }) showInline = false;
  @Input() extraHtml?: string[];
}
