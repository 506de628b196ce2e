import { ChangeDetectorRef, inject, type OnDestroy, Pipe, type PipeTransform } from '@angular/core';

/** The number of rows that are shown at once, which is more than fits on a screen. */
const FIRST = 30;
const STEP = 40;

/**
 * Adds the rows of a long list in small steps, so that the app stays responsive: `@for (row of rows | coreGradually;
 * track row.id)`. The first rows are there at once.
 */
@Pipe({ name: 'coreGradually', pure: false, standalone: false })
export class CoreGraduallyPipe implements PipeTransform, OnDestroy {
  private readonly changeDetector = inject(ChangeDetectorRef);
  private shown: readonly unknown[] = [];
  private source?: readonly unknown[];
  private count = FIRST;
  private timer?: ReturnType<typeof setTimeout>;

  transform<List extends readonly unknown[]>(items: List | null | undefined): List {
    const all: readonly unknown[] = items ?? [];
    if (all.length <= this.count) return all as List;

    if (all !== this.source || this.shown.length !== this.count) {
      this.source = all;
      this.shown = all.slice(0, this.count);
    }
    this.timer ??= setTimeout(() => {
      this.timer = undefined;
      this.count += STEP;
      this.changeDetector.markForCheck();
    });
    return this.shown as List;
  }

  ngOnDestroy(): void {
    clearTimeout(this.timer);
  }
}
