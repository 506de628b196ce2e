import { type AfterViewInit, Component, ContentChild, ElementRef, inject, Input, type OnInit } from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { IonInput } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CorePlatform } from '@/core/services/platform';
import { CoreUtils } from '@/core/services/utils';

const ACTIVATION_KEYS = [' ', 'Enter'];

/** Adds a button to a password field that shows what was typed. */
@Component({
  selector: 'core-show-password',
  templateUrl: './show-password.html',
  styleUrl: './show-password.scss',
  standalone: false,
})
export class CoreShowPasswordComponent implements OnInit, AfterViewInit {
  /** Name of the field. Only needed when it isn't an `ion-input`. */
  @Input() name?: string;
  @Input({ transform: isOn }) initialShown = false;

  @ContentChild(IonInput) private ionInput?: IonInput;

  shown = false;
  private input?: HTMLInputElement | null;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnInit(): void {
    this.shown = this.initialShown;
  }

  async ngAfterViewInit(): Promise<void> {
    if (this.ionInput) {
      // the field may be removed before it is ready
      this.input = await CoreUtils.ignoreErrors(this.ionInput.getInputElement());
      this.applyState();
      return;
    }

    this.input = this.element.querySelector<HTMLInputElement>(`input[name="${CSS.escape(this.name ?? '')}"]`);
    this.applyState();
    if (!this.input?.hasAttribute('autocorrect')) this.input?.setAttribute('autocorrect', 'off');
    if (!this.input?.hasAttribute('autocapitalize')) this.input?.setAttribute('autocapitalize', 'none');
  }

  /** Pressing the button must not take the focus from the field, as that would close the keyboard. */
  keepFocus(event: Event): void {
    if (event instanceof KeyboardEvent && !ACTIVATION_KEYS.includes(event.key)) return;
    event.preventDefault();
    event.stopPropagation();
  }

  toggle(event: Event): void {
    if (event instanceof KeyboardEvent && !ACTIVATION_KEYS.includes(event.key)) return;
    event.preventDefault();
    event.stopPropagation();

    const hadFocus = !!this.input && document.activeElement === this.input;
    this.shown = !this.shown;
    this.applyState();
    // Android closes the keyboard when the type of the field changes
    if (hadFocus && this.input && CorePlatform.isAndroid()) void CoreDomUtils.focusElement(this.input);
  }

  private applyState(): void {
    if (this.input) this.input.type = this.shown ? 'text' : 'password';
  }
}
