/*
 * Links date fields to their component, and turns the ISO text of the form back into the timestamp
 * that the site expects.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreUserProfileFieldBaseHandler } from '@/core/features/user/classes/base-profilefield-handler';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { makeSingletonProxy } from '@/core/singletons';

@Injectable({ providedIn: 'root' })
export class AddonUserProfileFieldDatetimeHandlerService extends CoreUserProfileFieldBaseHandler {
  readonly name = 'AddonUserProfileFieldDatetime';
  readonly type = 'datetime';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('../../../components.module')).AddonUserProfileFieldDatetimeComponent;
  }

  /**
   * '2020-09-13T12:26:40.000Z' gives 1600000000. An empty entry gives undefined, so the field is
   * left out of the data instead of being sent as 0.
   */
  protected getSiteValue(entry: string | null): number | undefined {
    return entry ? CoreTimeUtils.convertToTimestamp(entry) : undefined;
  }
}

export const AddonUserProfileFieldDatetimeHandler = makeSingletonProxy(AddonUserProfileFieldDatetimeHandlerService);
