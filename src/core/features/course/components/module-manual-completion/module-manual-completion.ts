/*
 * Offers the button for manual completion on its own, without deciding whether it should be shown.
 * A press goes to toggleManualCompletion, and changes announced for the activity come back through
 * the observer to takeOver. calculateData prepares the label for screen readers.
 */
import { Component, type OnDestroy } from '@angular/core';
import { onManualCompletionChange, toggleManualCompletion } from '../../classes/manual-completion';
import { getManualCompletionLabel } from '../../classes/manual-completion-label';
import { CoreCourseModuleCompletionBaseComponent } from '../../classes/module-completion-base';

/** A button that marks an activity as done or not done. */
@Component({
  selector: 'core-course-module-manual-completion',
  templateUrl: './module-manual-completion.html',
  styleUrl: '../module-completion/chip.scss',
  standalone: false,
})
export class CoreCourseModuleManualCompletionComponent
  extends CoreCourseModuleCompletionBaseComponent
  implements OnDestroy
{
  accessibleDescription?: string;

  /**
   * It is created with the component, before the inputs are set, so the completion is passed as a
   * function that reads it later.
   */
  private readonly completionObserver = onManualCompletionChange(
    () => this.completion,
    (completion) => void this.takeOver(completion),
  );

  ngOnDestroy(): void {
    this.completionObserver.off();
  }

  async completionClicked(event: Event): Promise<void> {
    if (!this.completion) return;
    event.preventDefault();
    event.stopPropagation();
    await toggleManualCompletion(this.completion);
  }

  protected override async calculateData(): Promise<void> {
    // Automatic completion gets no label here, as the label describes what a press would do.
    if (!this.completion || this.completion.isautomatic) return;
    this.accessibleDescription = await getManualCompletionLabel(this.completion, this.moduleName);
  }
}
