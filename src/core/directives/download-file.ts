import { Directive } from '@angular/core';

@Directive({ selector: '[core-download-file]', standalone: false })
export class CoreDownloadFileDirective {}
