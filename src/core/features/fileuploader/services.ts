import type { Type } from '@angular/core';
import { CoreFileUploaderProvider } from './services/fileuploader';
import { CoreFileUploaderDelegateService } from './services/fileuploader-delegate';
import { CoreFileUploaderHelperProvider } from './services/fileuploader-helper';

/** What the scripts of site plugins can use of this feature. */
export const CORE_FILEUPLOADER_SERVICES: Type<unknown>[] = [
  CoreFileUploaderProvider,
  CoreFileUploaderHelperProvider,
  CoreFileUploaderDelegateService,
];
