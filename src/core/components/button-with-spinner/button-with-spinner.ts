import {
  afterNextRender,
  Component,
  ElementRef,
  inject,
  Injector,
  Input,
  type OnChanges,
  type SimpleChanges,
} from '@angular/core';
import { isNotOff } from '@/core/directives/flags';
import { getFocused } from '@/core/singletons/dom/focus';

/** Shows a spinner in place of a button while its action is running. */
@Component({
  selector: 'core-button-with-spinner',
  templateUrl: './button-with-spinner.html',
  styleUrl: './button-with-spinner.scss',
  standalone: false,
})
export class CoreButtonWithSpinnerComponent implements OnChanges {
  @Input({ transform: isNotOff }) loading = true;
  /** Key of the spinner's label. */
  @Input() loadingLabel = 'core.loading';

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  /** The button, if it had the focus when the spinner replaced it. */
  private focused?: HTMLElement;

  ngOnChanges({ loading }: SimpleChanges): void {
    if (!loading) return;
    if (this.loading) {
      if (this.element.contains(document.activeElement)) this.focused = getFocused();
      return;
    }
    // The button gets the focus back for people who use the keyboard, unless they have moved the focus elsewhere.
    afterNextRender(
      () => {
        if (!getFocused()) this.focused?.focus();
        this.focused = undefined;
      },
      { injector: this.injector },
    );
  }
}
