import { Component, EventEmitter, Input, Output } from '@angular/core';
import type { CoreRefresher } from './types';

/**
 * Shown in place of content that could not be loaded. The page passes the function that it also uses for its refresher:
 * `<core-load-error (retry)="doRefresh($event)">`.
 */
@Component({ selector: 'core-load-error', templateUrl: './load-error.html', standalone: false })
export class CoreLoadErrorComponent {
  /** The message; by default, that the content could not be loaded. */
  @Input() message?: string | null;

  /** Emits an object that works like a refresher: the button shows a spinner until its `complete` is called. */
  @Output() readonly retry = new EventEmitter<CoreRefresher>();

  isRetrying = false;

  tryAgain(): void {
    if (this.isRetrying) return;
    this.isRetrying = true;
    this.retry.emit({ complete: () => (this.isRetrying = false) });
  }
}
