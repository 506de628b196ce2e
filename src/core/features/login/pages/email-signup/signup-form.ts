import { type AbstractControl, FormControl, FormRecord, type ValidationErrors, Validators } from '@angular/forms';
import { CoreTextUtils } from '@/core/services/text-utils';
import { Translate } from '@/core/singletons';
import { CoreLoginHelper } from '../../services/login-helper';
import type { CoreLoginErrorMessages, CoreLoginSignupSettings } from '../../types';

/** The form. Its fields depend on the settings of the site. */
export type CoreLoginSignupForm = FormRecord<FormControl<string | boolean | undefined>>;

/** The values that "auth_email_signup_user" takes from the fields that each site has. */
export interface CoreLoginSignupUser {
  username: string;
  password: string;
  firstname: string;
  lastname: string;
  email: string;
  city: string;
  country: string;
}

const { required, requiredTrue } = Validators;

/** The form with the fields that each site has. */
export function createSignupForm(): CoreLoginSignupForm {
  const form: CoreLoginSignupForm = new FormRecord({
    username: createControl('', required),
    password: createControl('', required),
    email: createControl('', required, isEmail),
    email2: createControl('', required, isEmail, isSameEmail),
  });
  form.controls['email'].valueChanges.subscribe(() => form.controls['email2'].updateValueAndValidity());
  return form;
}

/** Adds the fields that this site asks for. Custom profile fields are not included, as they add themselves. */
export function completeSignupForm(form: CoreLoginSignupForm, settings?: CoreLoginSignupSettings): void {
  form.addControl('city', createControl(settings?.defaultcity ?? ''));
  form.addControl('country', createControl(settings?.country ?? ''));
  settings?.namefields.forEach((name) => form.addControl(name, createControl('', required)));
  if (settings?.sitepolicy) form.addControl('policyagreed', createControl(false, requiredTrue));
}

/** The messages for errors in each field. */
export function getSignupErrorMessages(settings: CoreLoginSignupSettings): Record<string, CoreLoginErrorMessages> {
  const names = settings.namefields.map((name): [string, CoreLoginErrorMessages] => {
    const key = `core.login.missing${name}`;
    const text = Translate.instant(key);
    // without a text of its own, the field has the general one
    return [name, text === key ? {} : { required: text }];
  });
  return {
    username: CoreLoginHelper.getErrorMessages('core.login.usernamerequired'),
    password: CoreLoginHelper.getErrorMessages('core.login.passwordrequired'),
    email: CoreLoginHelper.getErrorMessages('core.login.missingemail'),
    email2: CoreLoginHelper.getErrorMessages('core.login.missingemail', undefined, 'core.login.emailnotmatch'),
    policyagreed: CoreLoginHelper.getErrorMessages('core.login.policyagree'),
    ...Object.fromEntries(names),
  };
}

/** The values of the form, as the site takes them. */
export function readSignupForm(form: CoreLoginSignupForm): CoreLoginSignupUser {
  const text = (name: string): string => String(form.controls[name]?.value ?? '');
  return {
    username: text('username').trim().toLowerCase(),
    password: text('password'),
    firstname: CoreTextUtils.removeTags(text('firstname')),
    lastname: CoreTextUtils.removeTags(text('lastname')),
    email: text('email').trim(),
    city: CoreTextUtils.removeTags(text('city')),
    country: text('country'),
  };
}

function createControl(
  value: string | boolean,
  ...validators: ((control: AbstractControl) => ValidationErrors | null)[]
): FormControl<string | boolean | undefined> {
  return new FormControl<string | boolean | undefined>(value, { nonNullable: true, validators });
}

/** Checks an address without the spaces at its ends, as keyboards often add one. */
function isEmail({ value }: AbstractControl<string>): ValidationErrors | null {
  return Validators.email(new FormControl(value.trim()));
}

function isSameEmail({ value, parent }: AbstractControl<string>): ValidationErrors | null {
  const email = parent?.get('email')?.value as string | undefined;
  return value.trim() === email?.trim() ? null : { pattern: true };
}
