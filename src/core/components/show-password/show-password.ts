import { type AfterViewInit, Component, ContentChild, ElementRef, inject, Input, type OnInit } from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { IonInput } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CorePlatform } from '@/core/services/platform';
import { CoreUtils } from '@/core/services/utils';

const ACTIVATION_KEYS = [' ', 'Enter'];

/** Adds a button to a password field that shows what was typed. */
@Component({ selector: 'core-show-password', templateUrl: './show-password.html', styleUrl: './show-password.scss', standalone: false })
export class CoreShowPasswordComponent implements OnInit, AfterViewInit {
  /** Name of the field, when it is none of the UI kit. */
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
      this.input = await CoreUtils.ignoreErrors(this.ionInput.getInputElement()); // it may be gone before it has rendered
      this.applyState();
      return;
    }

    this.input = this.element.querySelector<HTMLInputElement>(`input[name="${CSS.escape(this.name ?? '')}"]`);
    this.applyState();
    if (!this.input?.hasAttribute('autocorrect')) this.input?.setAttribute('autocorrect', 'off');
    if (!this.input?.hasAttribute('autocapitalize')) this.input?.setAttribute('autocapitalize', 'none');
  }

  /** The field keeps its focus, and the keyboard stays open, while the button is pressed. */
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
    if (hadFocus && this.input && CorePlatform.isAndroid()) void CoreDomUtils.focusElement(this.input); // the keyboard closes there
  }

  private applyState(): void {
    if (this.input) this.input.type = this.shown ? 'text' : 'password';
  }
}
