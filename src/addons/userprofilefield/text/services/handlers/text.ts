/*
 * Links text fields to their component and takes the HTML tags out of an entry before it is sent.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreUserProfileFieldBaseHandler } from '@/core/features/user/classes/base-profilefield-handler';
import { CoreTextUtils } from '@/core/services/text-utils';
import { makeSingletonProxy } from '@/core/singletons';

@Injectable({ providedIn: 'root' })
export class AddonUserProfileFieldTextHandlerService extends CoreUserProfileFieldBaseHandler {
  /**
   * Part of the key by which a site disables the type:
   * `CoreUserProfileFieldDelegate_AddonUserProfileFieldText`.
   */
  readonly name = 'AddonUserProfileFieldText';
  readonly type = 'text';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('../../../components.module')).AddonUserProfileFieldTextComponent;
  }

  /**
   * Null gives '', so unlike a menu an empty text is still sent.
   */
  protected getSiteValue(entry: string | null): string {
    return CoreTextUtils.removeTags(entry);
  }
}

export const AddonUserProfileFieldTextHandler = makeSingletonProxy(AddonUserProfileFieldTextHandlerService);
