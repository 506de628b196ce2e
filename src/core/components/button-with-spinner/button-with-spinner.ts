import { Component, Input } from '@angular/core';
import { isNotOff } from '@/core/directives/flags';

/** Shows a spinner in place of a button while what it started goes on. */
@Component({
  selector: 'core-button-with-spinner',
  templateUrl: './button-with-spinner.html',
  styleUrl: './button-with-spinner.scss',
  standalone: false,
})
export class CoreButtonWithSpinnerComponent {
  @Input({ transform: isNotOff }) loading = true;
  /** Key of the spinner's label. */
  @Input() loadingLabel = 'core.loading';
}
