import { Component, EventEmitter, forwardRef, Input, Output, ViewChild } from '@angular/core';
import { type ControlValueAccessor, NG_VALUE_ACCESSOR } from '@angular/forms';
import { isOn } from '@/core/directives/flags';
import { IonSelect, type ModalOptions } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { Translate } from '@/core/singletons';

/**
 * Lets the user choose one of several options. These are the options inside the element, or the content of a modal that
 * the page opens.
 */
@Component({
  selector: 'core-combobox',
  templateUrl: './combobox.html',
  styleUrl: './combobox.scss',
  providers: [{ provide: NG_VALUE_ACCESSOR, multi: true, useExisting: forwardRef(() => CoreComboboxComponent) }],
  standalone: false,
})
export class CoreComboboxComponent<T> implements ControlValueAccessor {
  /**
   * How the options are shown: "modal", or an interface of the UI kit's select, such as "popover" or "action-sheet".
   */
  @Input() interface = 'popover';
  /** Accessible name. */
  @Input() label: string = Translate.instant('core.show');
  @Input({ transform: isOn }) disabled = false;
  /** The selected value. With a modal, the text that says what is selected. */
  @Input() selection: unknown = '';
  /** Name of an icon. With a popover or an action sheet, only the icon is shown. */
  @Input() icon?: string;
  @Input() modalOptions?: ModalOptions;
  /** Id for the element of the modal. */
  @Input() listboxId = '';

  @Output() readonly onChange = new EventEmitter<T>();

  @ViewChild(IonSelect) private select?: IonSelect;

  expanded = false;
  private touched = false;
  private formOnChange?: (value: T) => void;
  private formOnTouched?: () => void;

  get selectInterface(): 'popover' | 'action-sheet' | 'alert' {
    return this.interface as 'popover' | 'action-sheet' | 'alert';
  }

  writeValue(selection: unknown): void {
    this.selection = selection;
  }

  registerOnChange(onChange: (value: T) => void): void {
    this.formOnChange = onChange;
  }

  registerOnTouched(onTouched: () => void): void {
    this.formOnTouched = onTouched;
  }

  setDisabledState(disabled: boolean): void {
    this.disabled = disabled;
  }

  onValueChanged(value: T): void {
    this.touch();
    this.onChange.emit(value);
    this.formOnChange?.(value);
  }

  async openSelect(event: UIEvent): Promise<void> {
    this.touch();
    if (this.interface !== 'modal') {
      await this.select?.open(event);
      return;
    }

    if (this.expanded || !this.modalOptions) return;
    this.expanded = true;
    if (this.listboxId) this.modalOptions.id = this.listboxId;
    try {
      const value = await CoreDomUtils.openModal<T>(this.modalOptions);
      if (value !== undefined) this.onValueChanged(value);
    } finally {
      this.expanded = false;
    }
  }

  private touch(): void {
    if (this.touched) return;
    this.touched = true;
    this.formOnTouched?.();
  }
}
