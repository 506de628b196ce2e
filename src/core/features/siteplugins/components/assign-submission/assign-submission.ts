import { Component, Input, type OnInit } from '@angular/core';
import { AddonModAssignSubmissionDelegate } from '@/addons/mod/assign/services/submission-delegate';
import type { AddonModAssignAssign, AddonModAssignPlugin, AddonModAssignSubmission } from '@/addons/mod/assign/types';
import { COMPILE_INIT_TEMPLATE, CoreSitePluginsCompileInitComponent } from '../../classes/compile-init-component';

/** A part of a submission that a plugin brings. */
@Component({ selector: 'core-site-plugins-assign-submission', template: COMPILE_INIT_TEMPLATE, standalone: false })
export class CoreSitePluginsAssignSubmissionComponent extends CoreSitePluginsCompileInitComponent implements OnInit {
  @Input() assign?: AddonModAssignAssign;
  @Input() submission?: AddonModAssignSubmission;
  @Input() plugin?: AddonModAssignPlugin;
  /** Settings of the plugin. */
  @Input() configs?: Record<string, string>;
  @Input() edit = false;
  /** Whether an edit can be stored on the device. */
  @Input() allowOffline = false;

  ngOnInit(): void {
    const { assign, submission, plugin, configs, edit, allowOffline } = this;
    if (!plugin) return;
    Object.assign(this.jsData, { assign, submission, plugin, configs, edit, allowOffline });
    this.getHandlerData(AddonModAssignSubmissionDelegate.getHandlerName(plugin.type));
  }

  async invalidate(): Promise<void> {
    // there is nothing to read again, as the template has come when the user logged in
  }
}
