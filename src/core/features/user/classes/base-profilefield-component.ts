import { Directive, Input, type OnInit } from '@angular/core';
import { FormControl, type FormGroup, type ValidatorFn, Validators } from '@angular/forms';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreUserProfileFieldDelegate } from '../services/user-profile-field-delegate';
import type { CoreUserProfileField } from '../types';

/** Base of what shows and edits one type of profile field. */
@Directive()
export abstract class CoreUserProfileFieldBaseComponent implements OnInit {
  @Input() field?: CoreUserProfileField;
  /** Whether the field is part of the form for a new account. */
  @Input() signup = false;
  @Input() edit = false;
  @Input() disabled = false;
  /** The form to which the control of the field is added. */
  @Input() form?: FormGroup;
  @Input() registerAuth?: string;
  @Input() contextLevel?: string;
  @Input() contextInstanceId?: number;
  @Input() courseId?: number;

  value?: string | number | null;
  /** Whether the site has sent the value without applying its filters. */
  valueNotFiltered?: boolean;

  /** Name of the control. */
  modelName = '';
  required = false;
  control?: FormControl;

  /** The field's name without HTML. */
  get plainName(): string {
    return CoreTextUtils.cleanTags(this.field?.name, { singleLine: true });
  }

  ngOnInit(): void {
    if (!this.field) return;
    if (!this.edit && 'value' in this.field) this.initForNonEdit(this.field);
    else if (this.edit && 'required' in this.field) this.initForEdit(this.field);
  }

  protected initForNonEdit({ value, displayvalue }: CoreUserProfileField): void {
    this.value = displayvalue ?? toHtml(value);
    this.valueNotFiltered = !CoreUtils.notNullOrUndefined(displayvalue);
  }

  protected initForEdit(field: CoreUserProfileField): void {
    this.modelName = CoreUserProfileFieldDelegate.getControlName(field);
    this.required = isOn(field.required);
    const validators = this.required && !isOn(field.locked) ? [this.getRequiredValidator()] : [];
    this.control = new FormControl({ value: this.getInitialValue(field), disabled: this.disabled }, validators);
    this.form?.addControl(this.modelName, this.control);
  }

  protected getInitialValue({ defaultdata }: CoreUserProfileField): unknown {
    return defaultdata;
  }

  protected getRequiredValidator(): ValidatorFn {
    return Validators.required;
  }
}

/** Some sites send a value as somebody has typed it. A "<" in it would hide what follows. */
function toHtml(value: CoreUserProfileField['value']): CoreUserProfileField['value'] {
  return typeof value === 'string' && !CoreTextUtils.hasHTMLTags(value)
    ? CoreTextUtils.escapeHTML(value, false)
    : value;
}

/** Whether a setting is on. Sites send these settings as numbers or texts. */
function isOn(setting: unknown): boolean {
  return !!setting && !CoreUtils.isFalseOrZero(setting);
}
