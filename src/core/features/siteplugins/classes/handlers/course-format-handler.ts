import type { Type } from '@angular/core';
import type { CoreCourseFormatHandler } from '@/core/features/course/services/course-format-delegate';
import type { CoreSitePluginsHandlerData } from '../../types';
import { CoreSitePluginsBaseHandler } from './base-handler';

/** A format of courses that a plugin brings. Without a method, the contents look as in any course. */
export class CoreSitePluginsCourseFormatHandler extends CoreSitePluginsBaseHandler implements CoreCourseFormatHandler {
  constructor(
    name: string,
    readonly format: string,
    protected readonly handlerSchema: CoreSitePluginsHandlerData,
  ) {
    super(name);
  }

  async getCourseFormatComponent(): Promise<Type<unknown> | undefined> {
    return this.handlerSchema.method
      ? (await import('../../components/components.module')).CoreSitePluginsCourseFormatComponent
      : undefined;
  }
}
