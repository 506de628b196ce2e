/*
 * Fills in what the shared plugin host needs to show feedback: the delegate, the component for a
 * plugin, the data for that component and the text for unsupported plugins. The host class and its
 * template are shared, so only what is particular to feedback belongs here.
 */
import { Component, Input, type Type } from '@angular/core';
import { AddonModAssignPluginHost } from '../../classes/plugin-host';
import { AddonModAssignHelper } from '../../services/assign-helper';
import { AddonModAssignFeedbackDelegate } from '../../services/feedback-delegate';
import type { AddonModAssignPlugin } from '../../types';

/** Shows one part of the feedback, or lets the teacher edit it. */
@Component({ selector: 'addon-mod-assign-feedback-plugin', templateUrl: '../plugin-host.html', standalone: false })
export class AddonModAssignFeedbackPluginComponent extends AddonModAssignPluginHost {
  /** Whose submission is graded. */
  @Input() userId!: number;
  /** Whether the feedback can be edited from here. */
  @Input() canEdit = false;

  readonly notSupportedText = 'addon.mod_assign.feedbacknotsupported';
  protected readonly delegate = AddonModAssignFeedbackDelegate;

  protected findComponent(plugin: AddonModAssignPlugin): Promise<Type<unknown> | undefined> {
    return AddonModAssignFeedbackDelegate.getComponentForPlugin(plugin);
  }

  /**
   * Collects the current inputs into a new object on each call. The settings are looked up under
   * 'assignfeedback' and the type of the plugin.
   */
  protected getData(plugin: AddonModAssignPlugin): object {
    const { assign, submission, userId, canEdit, edit } = this;
    const configs = AddonModAssignHelper.getPluginConfig(assign, 'assignfeedback', plugin.type);
    return { assign, submission, plugin, userId, configs, canEdit, edit };
  }
}
