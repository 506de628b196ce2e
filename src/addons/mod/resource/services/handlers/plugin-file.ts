/*
 * Ties the shared handler for plugin files of course modules to `mod_resource`: this class gives
 * only the two names, and all behaviour comes from the base class.
 */
import { Injectable } from '@angular/core';
import { CoreCoursePluginFileHandlerBase } from '@/core/features/course/classes/plugin-file-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Knows the revisions of the files in file resources. */
@Injectable({ providedIn: 'root' })
export class AddonModResourcePluginFileHandlerService extends CoreCoursePluginFileHandlerBase {
  name = 'AddonModResourcePluginFileHandler';
  component = 'mod_resource';
}

export const AddonModResourcePluginFileHandler = makeSingletonProxy(AddonModResourcePluginFileHandlerService);
