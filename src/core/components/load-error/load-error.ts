import { Component, EventEmitter, Input, Output } from '@angular/core';
import type { CoreRefresher } from './types';

/**
 * Stands where there is nothing to show, because it could not be loaded. A page gives it the function that it has for its
 * refresher: `<core-load-error (retry)="doRefresh($event)">`.
 */
@Component({ selector: 'core-load-error', templateUrl: './load-error.html', standalone: false })
export class CoreLoadErrorComponent {
  /** Default: the content could not be loaded. */
  @Input() message?: string | null;

  /** There is a spinner in place of the button until `complete` is called, as a refresher has it. */
  @Output() readonly retry = new EventEmitter<CoreRefresher>();

  isRetrying = false;

  tryAgain(): void {
    if (this.isRetrying) return;
    this.isRetrying = true;
    this.retry.emit({ complete: () => this.isRetrying = false });
  }
}
