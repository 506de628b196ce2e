import {
  ChangeDetectorRef,
  Directive,
  type DoCheck,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  Output,
  type SimpleChanges,
} from '@angular/core';
import type { CoreCourseModuleCompletionData } from '../types';

/** Base of the components that show whether an activity is done. */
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

  /** The state may change inside the same object, when a change that waits on the device is added to it. */
  ngDoCheck(): void {
    if (this.completion && this.completion.state !== this.shownState) void this.update();
  }

  /** Prepares the data that the component shows. */
  protected abstract calculateData(): Promise<void>;

  /** Uses the data that another component has changed. */
  protected async takeOver(completion: CoreCourseModuleCompletionData): Promise<void> {
    this.completion = completion;
    await this.update();
    this.completionChanged.emit(completion);
  }

  /** Updates the component. In long lists, Angular only checks components that ask for it, so this does. */
  private async update(): Promise<void> {
    this.shownState = this.completion?.state;
    const calculated = this.calculateData();
    // shown before the calculation has ended, as it may have to load the name of another user
    this.changeDetector.markForCheck();
    await calculated;
    this.changeDetector.markForCheck();
  }
}
