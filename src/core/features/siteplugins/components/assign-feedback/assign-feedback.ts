import { Component, Input, type OnInit } from '@angular/core';
import { AddonModAssignFeedbackDelegate } from '@/addons/mod/assign/services/feedback-delegate';
import type { AddonModAssignAssign, AddonModAssignPlugin, AddonModAssignSubmission } from '@/addons/mod/assign/types';
import { COMPILE_INIT_TEMPLATE, CoreSitePluginsCompileInitComponent } from '../../classes/compile-init-component';

/** A part of the feedback on an assignment that a plugin brings. */
@Component({ selector: 'core-site-plugins-assign-feedback', template: COMPILE_INIT_TEMPLATE, standalone: false })
export class CoreSitePluginsAssignFeedbackComponent extends CoreSitePluginsCompileInitComponent implements OnInit {
  @Input() assign?: AddonModAssignAssign;
  @Input() submission?: AddonModAssignSubmission;
  @Input() plugin?: AddonModAssignPlugin;
  /** Whose submission is graded. */
  @Input() userId?: number;
  /** Settings of the plugin. */
  @Input() configs?: Record<string, string>;
  /** Whether the feedback can be edited from here. */
  @Input() canEdit = false;
  @Input() edit = false;

  ngOnInit(): void {
    const { assign, submission, plugin, userId, configs, edit, canEdit } = this;
    if (!plugin) return;
    Object.assign(this.jsData, { assign, submission, plugin, userId, configs, edit, canEdit });
    this.getHandlerData(AddonModAssignFeedbackDelegate.getHandlerName(plugin.type) ?? '');
  }

  async invalidate(): Promise<void> {
    // there is nothing to read again, as the template has come when the user logged in
  }
}
