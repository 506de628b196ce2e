import type { Type } from '@angular/core';
import type { AddonModAssignSubmissionHandler } from '@/addons/mod/assign/services/submission-delegate';
import type { AddonModAssignPlugin } from '@/addons/mod/assign/types';
import type { CoreWSFile } from '@/core/services/file-helper';
import { translatePluginName } from '../plugin-name';
import { CoreSitePluginsBaseHandler } from './base-handler';

/** A kind of work that people hand in whose template comes from a plugin. */
export class CoreSitePluginsAssignSubmissionHandler
  extends CoreSitePluginsBaseHandler
  implements AddonModAssignSubmissionHandler
{
  constructor(
    name: string,
    readonly type: string,
    private readonly prefix: string,
  ) {
    super(name);
  }

  async getComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).CoreSitePluginsAssignSubmissionComponent;
  }

  getPluginName(plugin: AddonModAssignPlugin): string {
    return translatePluginName(this.prefix, plugin.name);
  }

  // For the plugin's script to replace. Until it does, the work is only shown: nobody may lose what they have entered.

  isEnabledForEdit(): boolean {
    return false;
  }

  canEditOffline(): boolean {
    return false;
  }

  isEmpty(): boolean {
    return true;
  }

  clearTmpData(): void {}

  copySubmissionData(): void {}

  deleteOfflineData(): void {}

  getPluginFiles(): CoreWSFile[] {
    return [];
  }

  getSizeForCopy(): number {
    return 0;
  }

  getSizeForEdit(): number {
    return 0;
  }

  hasDataChanged(): boolean {
    return false;
  }

  isOnSite(): boolean {
    return false;
  }

  prefetch(): void {}

  prepareSubmissionData(): void {}

  prepareSyncData(): void {}
}
