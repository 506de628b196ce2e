/*
 * Sets up the shared file handler for "mod_folder", the site's name for the component.
 * ADDON_MOD_FOLDER_COMPONENT, used for data stored in the app, has a different value.
 */
import { Injectable } from '@angular/core';
import { CoreCoursePluginFileHandlerBase } from '@/core/features/course/classes/plugin-file-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Knows the revisions of the files in folders. */
@Injectable({ providedIn: 'root' })
export class AddonModFolderPluginFileHandlerService extends CoreCoursePluginFileHandlerBase {
  name = 'AddonModFolderPluginFileHandler';
  component = 'mod_folder';
}

export const AddonModFolderPluginFileHandler = makeSingletonProxy(AddonModFolderPluginFileHandlerService);
