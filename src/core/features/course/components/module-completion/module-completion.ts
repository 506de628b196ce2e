/*
 * Decides whether a chip is shown for an activity and what a press on it does. ngOnInit settles
 * from the inputs whether there is anything to show, and observes manual changes only where the
 * user can make them. A press toggles a manual completion or else opens a popover with the
 * conditions. calculateData derives the done flag and the label for screen readers from the
 * completion data.
 */
import { Component, Input, type OnDestroy, type OnInit } from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { CoreDomUtils } from '@/core/services/dom-utils';
import type { CoreEventObserver } from '@/core/singletons/events';
import { onManualCompletionChange, toggleManualCompletion } from '../../classes/manual-completion';
import { getManualCompletionLabel } from '../../classes/manual-completion-label';
import { CoreCourseModuleCompletionBaseComponent } from '../../classes/module-completion-base';
import { CoreCourseCompletionState, CoreCourseCompletionTracking } from '../../constants';
import { CoreCourseModuleCompletionDetailsComponent } from '../module-completion-details/module-completion-details';

const { COMPLETION_INCOMPLETE, COMPLETION_COMPLETE_FAIL } = CoreCourseCompletionState;

/** Shows whether an activity is done. If the activity allows it, users can mark it as done themselves. */
@Component({
  selector: 'core-course-module-completion',
  templateUrl: './module-completion.html',
  styleUrl: '../module-completion/chip.scss',
  standalone: false,
})
export class CoreCourseModuleCompletionComponent
  extends CoreCourseModuleCompletionBaseComponent
  implements OnInit, OnDestroy
{
  /** Whether the conditions for completing the activity are shown. */
  @Input({ transform: isOn }) showCompletionConditions = false;
  /** Whether the button for marking the activity as done is always shown. */
  @Input({ transform: isOn }) showManualCompletion = false;

  showCompletionInfo = false;
  completed = false;
  accessibleDescription?: string;

  private completionObserver?: CoreEventObserver;

  ngOnInit(): void {
    if (!this.completion) return;
    const { isautomatic, istrackeduser, details } = this.completion;
    // Manual completion needs no conditions, but automatic completion does: with an empty details
    // list nothing is shown, even if both inputs are on. This is worked out once, so inputs that
    // change later don't alter it.
    this.showCompletionInfo =
      (!isautomatic || !!details?.length) && (this.showCompletionConditions || this.showManualCompletion);
    // From here on the completion is manual and belongs to a tracked user, the same case in which
    // a press toggles it.
    if (!this.showCompletionInfo || isautomatic || !istrackeduser) return;

    this.completionObserver = onManualCompletionChange(
      () => this.completion,
      (completion) => void this.takeOver(completion),
    );
  }

  ngOnDestroy(): void {
    // The observer is missing if ngOnInit returned early.
    this.completionObserver?.off();
  }

  async completionClicked(event: Event): Promise<void> {
    if (!this.completion || !this.showCompletionInfo) return;
    event.preventDefault();
    // a tap elsewhere on the row opens the activity
    event.stopPropagation();

    const { completion } = this;
    // Automatic completion can't be toggled, and neither can that of a user who isn't tracked,
    // such as a teacher. Both get the popover below.
    if (!completion.isautomatic && completion.istrackeduser) return toggleManualCompletion(completion);

    // The target of the click may be an icon or a text inside the button, so the button itself is
    // looked up for placing the popover.
    const chip = (event.target as Element | null)?.closest('button');
    await CoreDomUtils.openPopover({
      component: CoreCourseModuleCompletionDetailsComponent,
      componentProps: { completion },
      showBackdrop: true,
      // Ionic opens the popover beside the element that is named here
      event: new CustomEvent('click', { detail: { ionShadowTarget: chip } }),
    });
  }

  protected override async calculateData(): Promise<void> {
    const { completion } = this;
    if (!completion?.istrackeduser) return;

    const isTracked = completion.tracking !== CoreCourseCompletionTracking.COMPLETION_TRACKING_NONE;
    // An activity without tracking counts as completed. Otherwise a failed one is treated like an
    // incomplete one, while a pass counts as completed.
    this.completed = !isTracked || ![COMPLETION_INCOMPLETE, COMPLETION_COMPLETE_FAIL].includes(completion.state);
    // This comes last because it has to wait, and the flag above shouldn't be held up by it.
    if (!completion.isautomatic)
      this.accessibleDescription = await getManualCompletionLabel(completion, this.moduleName);
  }
}
