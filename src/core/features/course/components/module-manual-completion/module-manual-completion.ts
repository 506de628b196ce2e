import { Component, EventEmitter, Input, type OnChanges, type OnDestroy, Output, type SimpleChanges } from '@angular/core';
import { onManualCompletionChange, toggleManualCompletion } from '../../classes/manual-completion';
import { getManualCompletionLabel } from '../../classes/manual-completion-label';
import type { CoreCourseModuleCompletionData } from '../../types';

/** A button that marks an activity as done or not done. */
@Component({
  selector: 'core-course-module-manual-completion',
  templateUrl: './module-manual-completion.html',
  styleUrl: '../module-completion/chip.scss',
  standalone: false,
})
export class CoreCourseModuleManualCompletionComponent implements OnChanges, OnDestroy {
  @Input() completion?: CoreCourseModuleCompletionData;
  /** Name of the activity. */
  @Input() moduleName?: string;
  @Output() readonly completionChanged = new EventEmitter<CoreCourseModuleCompletionData>();

  accessibleDescription?: string;

  private readonly completionObserver = onManualCompletionChange(() => this.completion, async (completion) => {
    this.completion = completion;
    await this.calculateData();
    this.completionChanged.emit(completion);
  });

  ngOnChanges({ completion }: SimpleChanges): void {
    if (completion && this.completion) void this.calculateData();
  }

  ngOnDestroy(): void {
    this.completionObserver.off();
  }

  async completionClicked(event: Event): Promise<void> {
    if (!this.completion) return;
    event.preventDefault();
    event.stopPropagation();
    await toggleManualCompletion(this.completion);
  }

  private async calculateData(): Promise<void> {
    if (!this.completion || this.completion.isautomatic) return;
    this.accessibleDescription = await getManualCompletionLabel(this.completion, this.moduleName);
  }
}
