import { Directive, Input } from '@angular/core';
import type { CoreWSFile } from '@/core/services/file-helper';

@Directive({ selector: '[core-download-file]', standalone: false })
export class CoreDownloadFileDirective {
  @Input({ alias: 'core-download-file' }) file?: CoreWSFile;
  @Input() component?: string;
  @Input() componentId?: string | number;
}
