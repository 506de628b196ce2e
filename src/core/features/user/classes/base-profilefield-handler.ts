import type { Type } from '@angular/core';
import {
  CoreUserProfileFieldDelegate,
  type CoreUserProfileFieldHandler,
  type CoreUserProfileFieldSubmitData,
} from '../services/user-profile-field-delegate';
import type { CoreUserProfileField } from '../types';

/** Base of the handlers of field types that work on every site. */
export abstract class CoreUserProfileFieldBaseHandler implements CoreUserProfileFieldHandler {
  abstract readonly name: string;
  abstract readonly type: string;

  abstract getComponent(): Promise<Type<unknown>>;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  async getData(
    field: CoreUserProfileField,
    signup: boolean,
    registerAuth: string,
    formValues: Record<string, unknown>,
  ): Promise<CoreUserProfileFieldSubmitData | undefined> {
    void [signup, registerAuth];
    const name = CoreUserProfileFieldDelegate.getControlName(field);
    const entry = formValues[name];
    const value = entry === undefined ? undefined : this.getSiteValue(entry); // the form may not have this field
    return value === undefined ? undefined : { type: this.type, name, value };
  }

  /** The value to send to the site for what the user has entered. Undefined when nothing has to be sent. */
  protected abstract getSiteValue(entry: unknown): string | number | undefined;
}
