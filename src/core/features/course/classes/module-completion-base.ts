import { ChangeDetectorRef, Directive, type DoCheck, EventEmitter, inject, Input, type OnChanges, Output, type SimpleChanges } from '@angular/core';
import type { CoreCourseModuleCompletionData } from '../types';

/** Base of what shows whether an activity is done. */
@Directive()
export abstract class CoreCourseModuleCompletionBaseComponent implements DoCheck, OnChanges {
  @Input() completion?: CoreCourseModuleCompletionData;
  /** Name of the activity. */
  @Input() moduleName?: string;
  /** Id of the course module. */
  @Input() moduleId?: number;
  @Output() readonly completionChanged = new EventEmitter<CoreCourseModuleCompletionData>();

  private readonly changeDetector = inject(ChangeDetectorRef);
  private shownState?: CoreCourseModuleCompletionData['state'];

  ngOnChanges({ completion }: SimpleChanges): void {
    if (completion && this.completion) void this.update();
  }

  /** What waits on the device is put into data that are shown already. */
  ngDoCheck(): void {
    if (this.completion && this.completion.state !== this.shownState) void this.update();
  }

  /** Works out what to show of the current data. */
  protected abstract calculateData(): Promise<void>;

  /** Takes over what another component has changed. */
  protected async takeOver(completion: CoreCourseModuleCompletionData): Promise<void> {
    this.completion = completion;
    await this.update();
    this.completionChanged.emit(completion);
  }

  /** Rows of a long list are only looked at when something in them says so. */
  private async update(): Promise<void> {
    this.shownState = this.completion?.state;
    const calculated = this.calculateData();
    this.changeDetector.markForCheck(); // names of other users may take longer
    await calculated;
    this.changeDetector.markForCheck();
  }
}
