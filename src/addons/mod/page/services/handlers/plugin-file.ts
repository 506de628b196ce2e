/*
 * Ties files of `mod_page` to the shared handling of revisions, so that the `3` in
 * `/15/mod_page/content/3/a.png` is recognised as one.
 */
import { Injectable } from '@angular/core';
import { CoreCoursePluginFileHandlerBase } from '@/core/features/course/classes/plugin-file-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Knows the revisions of the files in pages. */
@Injectable({ providedIn: 'root' })
export class AddonModPagePluginFileHandlerService extends CoreCoursePluginFileHandlerBase {
  name = 'AddonModPagePluginFileHandler';
  component = 'mod_page';
}

export const AddonModPagePluginFileHandler = makeSingletonProxy(AddonModPagePluginFileHandlerService);
