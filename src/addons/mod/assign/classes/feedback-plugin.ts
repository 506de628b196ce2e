import { Directive, Input } from '@angular/core';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreError } from '@/core/classes/errors/error';
import { CoreDomUtils } from '@/core/services/dom-utils';
import type {
  AddonModAssignAssign,
  AddonModAssignInputData,
  AddonModAssignPlugin,
  AddonModAssignPluginConfig,
  AddonModAssignSubmission,
} from '../types';

/** Base of what shows one plugin of the feedback, and lets teachers edit it. */
@Directive()
export class AddonModAssignFeedbackPluginBaseComponent {
  @Input() assign!: AddonModAssignAssign;
  @Input() submission!: AddonModAssignSubmission;
  /** Its name is the one to show. */
  @Input() plugin!: AddonModAssignPlugin;
  /** Whose submission is graded. */
  @Input() userId!: number;
  @Input() configs: AddonModAssignPluginConfig = {};
  /** Whether the feedback can be edited from here. */
  @Input() canEdit = false;
  /** Whether it is being edited. */
  @Input() edit = false;

  /**
   * Lets the teacher edit the feedback. Rejects when nothing was changed.
   *
   * @param plugin What the form begins with.
   */
  async editFeedback(plugin = this.plugin): Promise<AddonModAssignInputData> {
    if (!this.canEdit) throw new CoreError('Cannot edit feedback');

    const { AddonModAssignEditFeedbackModalComponent: component } = await import('../components/components.module');
    const { assign, submission, userId } = this;
    const data = await CoreDomUtils.openModal<AddonModAssignInputData>({
      component,
      componentProps: { assign, submission, plugin, userId },
    });
    if (!data) throw new CoreCanceledError();
    return data;
  }

  /** Makes everything old that the component has read, so that the site is asked again. */
  async invalidate(): Promise<void> {
    // most components read nothing of their own
  }
}
