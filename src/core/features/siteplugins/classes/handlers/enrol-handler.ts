/*
 * Represents a plugin's way of enrolling, with its type and action fixed when the handler is made.
 * Icons come from the schema; the other answers are defaults for the plugin's script to replace.
 */
import type { CoreEnrolAction } from '@/core/features/enrol/constants';
import type { CoreEnrolAccessResult, CoreEnrolHandler, CoreEnrolIconRecord } from '@/core/features/enrol/types';
import type { CoreSitePluginsContent, CoreSitePluginsHandlerData } from '../../types';
import { CoreSitePluginsBaseHandler } from './base-handler';

/** A way into courses that a plugin brings. Its script does what the app can't. */
export class CoreSitePluginsEnrolHandler extends CoreSitePluginsBaseHandler implements CoreEnrolHandler {
  constructor(
    name: string,
    readonly type: string,
    readonly enrolmentAction: CoreEnrolAction,
    protected readonly handlerSchema: CoreSitePluginsHandlerData,
    protected readonly initResult: CoreSitePluginsContent | null,
  ) {
    super(name);
  }

  async getInfoIcons(): Promise<CoreEnrolIconRecord[]> {
    return this.handlerSchema.infoIcons ?? [];
  }

  // For the plugin's script to replace.

  async invalidate(): Promise<void> {}

  async enrol(): Promise<boolean> {
    return false;
  }

  /**
   * The default refuses access, as enrol and validateAccess also answer false, so a plugin without
   * a script lets nobody in by this handler.
   */
  async canAccess(): Promise<CoreEnrolAccessResult> {
    return { canAccess: false };
  }

  async validateAccess(): Promise<boolean> {
    return false;
  }
}
