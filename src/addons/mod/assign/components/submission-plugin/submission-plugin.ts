import { Component, Input, type Type } from '@angular/core';
import { AddonModAssignPluginHost } from '../../classes/plugin-host';
import { AddonModAssignHelper } from '../../services/assign-helper';
import { AddonModAssignSubmissionDelegate } from '../../services/submission-delegate';
import type { AddonModAssignPlugin } from '../../types';

/** Shows one part of a submission, or lets the user edit it. */
@Component({ selector: 'addon-mod-assign-submission-plugin', templateUrl: '../plugin-host.html', standalone: false })
export class AddonModAssignSubmissionPluginComponent extends AddonModAssignPluginHost {
  /** Whether changes can be stored on the device if there is no connection. */
  @Input() allowOffline = false;

  readonly notSupportedText = 'addon.mod_assign.submissionnotsupported';
  protected readonly delegate = AddonModAssignSubmissionDelegate;

  protected findComponent(plugin: AddonModAssignPlugin): Promise<Type<unknown> | undefined> {
    return AddonModAssignSubmissionDelegate.getComponentForPlugin(plugin, this.edit);
  }

  protected getData(plugin: AddonModAssignPlugin): object {
    const { assign, submission, edit, allowOffline } = this;
    const configs = AddonModAssignHelper.getPluginConfig(assign, 'assignsubmission', plugin.type);
    return { assign, submission, plugin, configs, edit, allowOffline };
  }
}
