import { Directive, Input } from '@angular/core';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { AddonModAssignOffline, type AddonModAssignOfflineSubmission } from '../services/assign-offline';
import type { AddonModAssignAssign, AddonModAssignPlugin, AddonModAssignPluginConfig, AddonModAssignSubmission } from '../types';

/** Base of what shows one plugin of a submission, and lets the user edit it. */
@Directive()
export class AddonModAssignSubmissionPluginBaseComponent {
  @Input() assign!: AddonModAssignAssign;
  @Input() submission!: AddonModAssignSubmission;
  /** Its name is the one to show. */
  @Input() plugin!: AddonModAssignPlugin;
  @Input() configs: AddonModAssignPluginConfig = {};
  @Input() edit = false;
  /** Whether an edit can be stored on the device. */
  @Input() allowOffline = false;

  /** Whether it has what it edits. Before that, a form holds nothing of it. */
  get isReady(): boolean {
    return true;
  }

  /** What waits on the device. Nothing when a teacher looks at somebody else's work. */
  protected async getOffline(): Promise<AddonModAssignOfflineSubmission | undefined> {
    const { userid } = this.submission; // a group has none
    if (userid && userid !== CoreSites.getCurrentSiteUserId()) return undefined;
    return CoreUtils.ignoreErrors(AddonModAssignOffline.getSubmission(this.assign.id));
  }

  /** Has the site asked again for what the component has read. */
  async invalidate(): Promise<void> {
    // for those that read something
  }
}
