import { Injectable, type Type } from '@angular/core';
import { CoreDelegate, type CoreDelegateHandler } from '@/core/classes/delegate';
import { CoreError } from '@/core/classes/errors/error';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreUserProfileField } from '../types';

/** The first part of the names of these fields' controls. */
const CONTROL_PREFIX = 'profile_field_';

/** The value of a field, as it is sent to the site. */
export interface CoreUserProfileFieldSubmitData {
  type?: string;
  /** Name of the field's control. */
  name: string;
  value: unknown;
}

/** Shows and edits one type of field. */
export interface CoreUserProfileFieldHandler extends CoreDelegateHandler {
  /** The type of field. */
  type: string;
  getComponent(): Type<unknown> | Promise<Type<unknown>>;
  /** The value to send, or nothing when there is nothing to send. Without this method, the value is sent unchanged. */
  getData?(
    field: CoreUserProfileField,
    signup: boolean,
    registerAuth: string,
    formValues: Record<string, unknown>,
  ): Promise<CoreUserProfileFieldSubmitData | undefined>;
}

/** Knows the types of custom profile fields. */
@Injectable({ providedIn: 'root' })
export class CoreUserProfileFieldDelegateService extends CoreDelegate<CoreUserProfileFieldHandler> {
  protected override handlerNameProperty = 'type';
  protected override featurePrefix = 'CoreUserProfileFieldDelegate_';

  constructor() {
    super('CoreUserProfileFieldDelegate');
  }

  /** The name of the handler for a type of field, even if it is disabled; empty when there is none. */
  getHandlerName(type: string): string {
    return this.getHandler(type)?.name ?? '';
  }

  getType(field: CoreUserProfileField): string {
    return ('type' in field ? field.type : field.datatype) || '';
  }

  /** Name of the control that a form has for a field. */
  getControlName({ shortname }: CoreUserProfileField): string {
    return CONTROL_PREFIX + shortname;
  }

  /**
   * @param signup Whether the field is part of the form for a new account. Then there is no site yet that could have
   * switched the type off.
   */
  async getComponent(field: CoreUserProfileField, signup: boolean): Promise<Type<unknown> | undefined> {
    const type = this.getType(field);
    try {
      return await this.getHandler(type, !signup)?.getComponent();
    } catch (error) {
      this.logger.error('Error getting component for field', type, error);
      return undefined;
    }
  }

  /** The data to send for a field of a form. Answers nothing when there is nothing to send. */
  async getDataForField(
    field: CoreUserProfileField,
    signup: boolean,
    registerAuth: string,
    formValues: Record<string, unknown>,
  ): Promise<CoreUserProfileFieldSubmitData | undefined> {
    const type = this.getType(field);
    const handler = this.getHandler(type, !signup);
    const name = this.getControlName(field);
    if (handler?.getData) return handler.getData(field, signup, registerAuth, formValues);
    if (!handler || !field.shortname || formValues[name] === undefined)
      throw new CoreError('User profile field handler not found.');

    return { type, name, value: formValues[name] };
  }

  /** The data to send for several fields. Fields that fail are left out: if the site needs them, it says so. */
  async getDataForFields(
    fields: CoreUserProfileField[] | undefined,
    signup = false,
    registerAuth = '',
    formValues: Record<string, unknown> = {},
  ): Promise<CoreUserProfileFieldSubmitData[]> {
    const data = await Promise.all(
      (fields ?? []).map((field) =>
        this.getDataForField(field, signup, registerAuth, formValues).catch(() => undefined),
      ),
    );
    return data.filter((item) => item !== undefined);
  }

  /** Whether there is a required field of a type that the app doesn't support. */
  hasRequiredUnsupportedField(fields?: CoreUserProfileField[]): boolean {
    return !!fields?.some(
      (field) => field.required && !CoreUtils.isFalseOrZero(field.required) && !this.hasHandler(this.getType(field)),
    );
  }
}

export const CoreUserProfileFieldDelegate = makeSingletonProxy(CoreUserProfileFieldDelegateService);
