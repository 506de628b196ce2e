import { Directive, EventEmitter, Input, type OnChanges, Output, type SimpleChanges } from '@angular/core';
import type { CoreCourseModuleCompletionData } from '../types';

/** Base of what shows whether an activity is done. */
@Directive()
export abstract class CoreCourseModuleCompletionBaseComponent implements OnChanges {
  @Input() completion?: CoreCourseModuleCompletionData;
  /** Name of the activity. */
  @Input() moduleName?: string;
  /** Id of the course module. */
  @Input() moduleId?: number;
  @Output() readonly completionChanged = new EventEmitter<CoreCourseModuleCompletionData>();

  ngOnChanges({ completion }: SimpleChanges): void {
    if (completion && this.completion) void this.calculateData();
  }

  /** Works out what to show of the current data. */
  protected abstract calculateData(): Promise<void>;

  /** Takes over what another component has changed. */
  protected async takeOver(completion: CoreCourseModuleCompletionData): Promise<void> {
    this.completion = completion;
    await this.calculateData();
    this.completionChanged.emit(completion);
  }
}
