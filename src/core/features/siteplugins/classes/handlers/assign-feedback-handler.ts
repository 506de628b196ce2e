/*
 * Connects the assignment feedback delegate with a plugin. The component and the plugin's
 * translated name are settled here; the methods below them give neutral answers that the plugin's
 * script may replace. Until it does, no files are listed, no draft is kept and no change is
 * reported.
 */
import type { Type } from '@angular/core';
import type { AddonModAssignFeedbackHandler } from '@/addons/mod/assign/services/feedback-delegate';
import type { AddonModAssignPlugin } from '@/addons/mod/assign/types';
import type { CoreWSFile } from '@/core/services/file-helper';
import { translatePluginName } from '../plugin-name';
import { CoreSitePluginsBaseHandler } from './base-handler';

/** A kind of feedback on assignments whose template comes from a plugin. */
export class CoreSitePluginsAssignFeedbackHandler
  extends CoreSitePluginsBaseHandler
  implements AddonModAssignFeedbackHandler
{
  constructor(
    name: string,
    readonly type: string,
    private readonly prefix: string,
  ) {
    super(name);
  }

  /**
   * Importing inside the method puts off loading the components until one is asked for.
   */
  async getComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).CoreSitePluginsAssignFeedbackComponent;
  }

  getPluginName(plugin: AddonModAssignPlugin): string {
    return translatePluginName(this.prefix, plugin.name);
  }

  // For the plugin's script to replace.

  getPluginFiles(): CoreWSFile[] {
    return [];
  }

  hasDataChanged(): boolean {
    return false;
  }

  isOnSite(): boolean {
    return false;
  }

  prefetch(): void {}

  prepareFeedbackData(): void {}

  saveDraft(): void {}

  getDraft(): unknown {
    return undefined;
  }

  discardDraft(): void {}
}
