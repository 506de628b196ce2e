/*
 * Connects the type "radiobutton" with its component and inherits the handling of values from the
 * base class. Unlike the handler for menus, it has no rule of its own that leaves out an empty
 * selection when data is sent.
 */
import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModDataTextValueBaseHandler } from '../../classes/text-value-handler';

/** A field in which one option is selected with radio buttons. */
@Injectable({ providedIn: 'root' })
export class AddonModDataFieldRadiobuttonHandlerService extends AddonModDataTextValueBaseHandler {
  name = 'AddonModDataFieldRadiobuttonHandler';
  type = 'radiobutton';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/radiobutton')).AddonModDataFieldRadiobuttonComponent;
  }
}

export const AddonModDataFieldRadiobuttonHandler = makeSingletonProxy(AddonModDataFieldRadiobuttonHandlerService);
