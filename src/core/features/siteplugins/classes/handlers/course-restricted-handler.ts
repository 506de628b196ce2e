import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreSitePlugins } from '../../services/siteplugins';
import type { CoreSitePluginsContent, CoreSitePluginsHandlerData } from '../../types';
import { CoreSitePluginsBaseHandler } from './base-handler';

/**
 * Base of what may be for certain courses only. Which ones, the plugin tells again when the user has got more courses.
 */
export abstract class CoreSitePluginsCourseRestrictedHandler extends CoreSitePluginsBaseHandler {
  private pendingInit?: CorePromisedValue<void>;

  constructor(
    name: string,
    protected readonly handlerSchema: CoreSitePluginsHandlerData,
    protected initResult: CoreSitePluginsContent | null,
  ) {
    super(name);
  }

  /** Announces a new result of the init method. Until it comes, questions about courses wait. */
  updatingInit(): void {
    this.pendingInit ??= new CorePromisedValue();
  }

  /** @param result The new result; without one, the old one stays. */
  setInitResult(result: CoreSitePluginsContent | null = this.initResult): void {
    this.initResult = result;
    this.pendingInit?.resolve();
    this.pendingInit = undefined;
  }

  protected async isForCourse(courseId: number): Promise<boolean> {
    await this.pendingInit;
    return CoreSitePlugins.isHandlerEnabledForCourse(
      courseId,
      this.handlerSchema.restricttoenrolledcourses,
      this.initResult?.restrict,
    );
  }
}
