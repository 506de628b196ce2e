import { Directive, Input } from '@angular/core';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { AddonModAssignOffline, type AddonModAssignOfflineSubmission } from '../services/assign-offline';
import type {
  AddonModAssignAssign,
  AddonModAssignPlugin,
  AddonModAssignPluginConfig,
  AddonModAssignSubmission,
} from '../types';

/** Base of what shows one plugin of a submission, and lets the user edit it. */
@Directive()
export class AddonModAssignSubmissionPluginBaseComponent {
  @Input() assign!: AddonModAssignAssign;
  @Input() submission!: AddonModAssignSubmission;
  /** Its name is the one to show. */
  @Input() plugin!: AddonModAssignPlugin;
  @Input() configs: AddonModAssignPluginConfig = {};
  @Input() edit = false;
  /** Whether changes can be stored on the device if there is no connection. */
  @Input() allowOffline = false;

  /** Whether the plugin has loaded what it edits. Before that, an empty field doesn't mean that there is nothing. */
  get isReady(): boolean {
    return true;
  }

  /** What the user has stored on the device. Nothing when a teacher looks at somebody else's work. */
  protected async getOffline(): Promise<AddonModAssignOfflineSubmission | undefined> {
    // the submission of a group has no user
    const { userid } = this.submission;
    if (userid && userid !== CoreSites.getCurrentSiteUserId()) return undefined;
    return CoreUtils.ignoreErrors(AddonModAssignOffline.getSubmission(this.assign.id));
  }

  /** Makes everything old that the component has read, so that the site is asked again. */
  async invalidate(): Promise<void> {
    // most components read nothing of their own
  }
}
