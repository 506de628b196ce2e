/*
 * Tells the delegate which component a checkbox field uses, and turns its entry in the form into a
 * number for the site.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreUserProfileFieldBaseHandler } from '@/core/features/user/classes/base-profilefield-handler';
import { makeSingletonProxy } from '@/core/singletons';

@Injectable({ providedIn: 'root' })
export class AddonUserProfileFieldCheckboxHandlerService extends CoreUserProfileFieldBaseHandler {
  readonly name = 'AddonUserProfileFieldCheckbox';
  readonly type = 'checkbox';

  async getComponent(): Promise<Type<unknown>> {
    // Imported on demand, so registering the handler doesn't load the components.
    return (await import('../../../components.module')).AddonUserProfileFieldCheckboxComponent;
  }

  /**
   * Null gives 0, the same as a box that isn't ticked.
   */
  protected getSiteValue(entry: boolean | null): number {
    return entry ? 1 : 0;
  }
}

export const AddonUserProfileFieldCheckboxHandler = makeSingletonProxy(AddonUserProfileFieldCheckboxHandlerService);
