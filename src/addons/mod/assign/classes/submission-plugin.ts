import { Directive, Input } from '@angular/core';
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

  /** Has the site asked again for what the component has read. */
  async invalidate(): Promise<void> {
    // for those that read something
  }
}
