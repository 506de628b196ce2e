/*
 * Lets a plugin add a type of profile field: one method gives the component that shows it, the
 * other picks the field's value out of a submitted form.
 */
import type { Type } from '@angular/core';
import type {
  CoreUserProfileFieldHandler,
  CoreUserProfileFieldSubmitData,
} from '@/core/features/user/services/user-profile-field-delegate';
import type { CoreUserProfileField } from '@/core/features/user/types';
import { CoreSitePluginsBaseHandler } from './base-handler';

/** A type of profile field whose template comes from a plugin. */
export class CoreSitePluginsUserProfileFieldHandler
  extends CoreSitePluginsBaseHandler
  implements CoreUserProfileFieldHandler
{
  constructor(
    name: string,
    readonly type: string,
  ) {
    super(name);
  }

  async getComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).CoreSitePluginsUserProfileFieldComponent;
  }

  async getData(
    { type, datatype, shortname }: CoreUserProfileField,
    _signup: boolean,
    _registerAuth: string,
    formValues: Record<string, unknown>,
  ): Promise<CoreUserProfileFieldSubmitData> {
    // The form control must carry this name: for the shortname hobby the value is read from
    // profile_field_hobby, and is undefined if the form has no such entry.
    const name = `profile_field_${shortname}`;
    return { type: type || datatype || '', name, value: formValues[name] };
  }
}
