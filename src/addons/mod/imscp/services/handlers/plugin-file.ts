import { Injectable } from '@angular/core';
import { CoreCoursePluginFileHandlerBase } from '@/core/features/course/classes/plugin-file-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Knows the revisions of the files in content packages, and of the packages themselves. */
@Injectable({ providedIn: 'root' })
export class AddonModImscpPluginFileHandlerService extends CoreCoursePluginFileHandlerBase {
  name = 'AddonModImscpPluginFileHandler';
  component = 'mod_imscp';
  protected override readonly areas = ['content', 'backup'];
}

export const AddonModImscpPluginFileHandler = makeSingletonProxy(AddonModImscpPluginFileHandlerService);
