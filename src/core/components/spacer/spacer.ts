import { Component } from '@angular/core';

/** A line between two things. */
@Component({
  selector: 'core-spacer',
  template: '',
  styles:
    ':host { display: block; margin: var(--spacer-vertical) var(--spacer-horizontal); border-block-end: 1px solid var(--spacer-color); }',
  standalone: false,
})
export class CoreSpacerComponent {}
