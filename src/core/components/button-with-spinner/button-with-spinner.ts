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
      const { activeElement } = document;
      if (this.element.contains(activeElement))
        this.focused = (activeElement?.shadowRoot?.activeElement ?? activeElement) as HTMLElement;
      return;
    }
    // The button gets the focus back for people who use the keyboard, unless they have moved the focus elsewhere.
    afterNextRender(
      () => {
        if (document.activeElement === document.body) this.focused?.focus();
        this.focused = undefined;
      },
      { injector: this.injector },
    );
  }
}
