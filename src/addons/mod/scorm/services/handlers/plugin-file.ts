/*
 * Ties the component mod_scorm to the shared handling of plugin files: the base class brings all
 * the behaviour, and only the two identifying values are set here.
 */
import { Injectable } from '@angular/core';
import { CoreCoursePluginFileHandlerBase } from '@/core/features/course/classes/plugin-file-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Knows the revisions of the files in packages. */
@Injectable({ providedIn: 'root' })
export class AddonModScormPluginFileHandlerService extends CoreCoursePluginFileHandlerBase {
  name = 'AddonModScormPluginFileHandler';
  component = 'mod_scorm';
}

export const AddonModScormPluginFileHandler = makeSingletonProxy(AddonModScormPluginFileHandlerService);
