/*
 * Adds the file sources to the delegate while the app starts, through an app initializer. The
 * function is separate from the module, so the delegate's spec can call it directly.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreFileUploaderDelegate } from './services/fileuploader-delegate';
import { CoreFileUploaderAlbumHandler } from './services/handlers/album';
import { CoreFileUploaderAudioHandler } from './services/handlers/audio';
import { CoreFileUploaderCameraHandler } from './services/handlers/camera';
import { CoreFileUploaderFileHandler } from './services/handlers/file';
import { CoreFileUploaderVideoHandler } from './services/handlers/video';

/** Registers the sources from which the device can take files. */
export function registerSources(): void {
  // `getHandlers()` sorts by priority, so this order matters at most between equal priorities: the
  // camera is offered before audio although it comes later here.
  for (const handler of [
    CoreFileUploaderAlbumHandler,
    CoreFileUploaderAudioHandler,
    CoreFileUploaderCameraHandler,
    CoreFileUploaderVideoHandler,
    CoreFileUploaderFileHandler,
  ])
    CoreFileUploaderDelegate.registerHandler(handler);
}

@NgModule({ providers: [provideAppInitializer(registerSources)] })
export class CoreFileUploaderModule {}
