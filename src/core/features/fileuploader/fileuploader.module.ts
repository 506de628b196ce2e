import { NgModule, provideAppInitializer, type Type } from '@angular/core';
import { CoreFileUploaderProvider } from './services/fileuploader';
import { CoreFileUploaderDelegate, CoreFileUploaderDelegateService } from './services/fileuploader-delegate';
import { CoreFileUploaderHelperProvider } from './services/fileuploader-helper';
import { CoreFileUploaderAlbumHandler } from './services/handlers/album';
import { CoreFileUploaderAudioHandler } from './services/handlers/audio';
import { CoreFileUploaderCameraHandler } from './services/handlers/camera';
import { CoreFileUploaderFileHandler } from './services/handlers/file';
import { CoreFileUploaderVideoHandler } from './services/handlers/video';

/** What the scripts of site plugins can use of this feature. */
export const CORE_FILEUPLOADER_SERVICES: Type<unknown>[] = [
  CoreFileUploaderProvider, CoreFileUploaderHelperProvider, CoreFileUploaderDelegateService,
];

/** Offers the device's own sources of files. */
export function registerSources(): void {
  for (const handler of [
    CoreFileUploaderAlbumHandler, CoreFileUploaderAudioHandler, CoreFileUploaderCameraHandler, CoreFileUploaderVideoHandler,
    CoreFileUploaderFileHandler,
  ]) CoreFileUploaderDelegate.registerHandler(handler);
}

@NgModule({ providers: [provideAppInitializer(registerSources)] })
export class CoreFileUploaderModule {}
