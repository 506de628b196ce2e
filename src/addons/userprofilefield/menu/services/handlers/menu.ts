/*
 * Links menu fields to their component and passes the chosen option on to the site as it is.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreUserProfileFieldBaseHandler } from '@/core/features/user/classes/base-profilefield-handler';
import { makeSingletonProxy } from '@/core/singletons';

@Injectable({ providedIn: 'root' })
export class AddonUserProfileFieldMenuHandlerService extends CoreUserProfileFieldBaseHandler {
  readonly name = 'AddonUserProfileFieldMenu';
  readonly type = 'menu';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('../../../components.module')).AddonUserProfileFieldMenuComponent;
  }

  /**
   * Both null and an empty text become undefined, and then nothing is sent for the field: 'A'
   * stays 'A', '' is left out.
   */
  protected getSiteValue(entry: string | null): string | undefined {
    return entry || undefined;
  }
}

export const AddonUserProfileFieldMenuHandler = makeSingletonProxy(AddonUserProfileFieldMenuHandlerService);
