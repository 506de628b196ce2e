import { Component, Input, type OnChanges, type SimpleChanges } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { Translate } from '@/core/singletons';

/**
 * The default text for the error of each validator. Validators without a text here need to insert their limit into it.
 */
const DEFAULT_MESSAGES: Record<string, string> = {
  required: 'core.required',
  email: 'core.login.invalidemail',
  date: 'core.login.invaliddate',
  datetime: 'core.login.invaliddate',
  datetimelocal: 'core.login.invaliddate',
  time: 'core.login.invalidtime',
  url: 'core.login.invalidurl',
  max: '',
  min: '',
};

/** Shows what is wrong with the value of a field, once the user has changed it. */
@Component({
  selector: 'core-input-errors',
  templateUrl: './input-errors.html',
  styleUrl: './input-errors.scss',
  standalone: false,
})
export class CoreInputErrorsComponent implements OnChanges {
  @Input() control?: AbstractControl | null;
  /** Texts by the name of the validator. They replace the default texts, which are added for the other validators. */
  @Input() errorMessages?: Record<string, string>;
  /** An error that is always shown, whatever the field's validators say. */
  @Input() errorText?: string | null;

  errorKeys: string[] = [];

  get hasControlErrors(): boolean {
    return !!this.control?.dirty && !this.control.valid;
  }

  get messages(): string[] {
    return this.errorKeys
      .filter((key) => this.control?.hasError(key))
      .map((key) => this.errorMessages?.[key] || this.limitMessage(key));
  }

  ngOnChanges({ control, errorMessages }: SimpleChanges): void {
    if (!this.control || !(control || errorMessages)) return;

    this.errorMessages ??= {};
    for (const [key, text] of Object.entries(DEFAULT_MESSAGES))
      this.errorMessages[key] ??= text && Translate.instant(text);
    this.errorKeys = Object.keys(this.errorMessages);
  }

  private limitMessage(key: string): string {
    const { max, min } = this.control?.getError(key) as { max?: number; min?: number };
    return key === 'max'
      ? Translate.instant('core.login.invalidvaluemax', { $a: max })
      : Translate.instant('core.login.invalidvaluemin', { $a: min });
  }
}
