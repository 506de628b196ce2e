/*
 * Connects the type "text" with its component, which is loaded on request. The handling of values
 * is inherited, and the handlers for numbers and formatted texts build on this class.
 */
import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModDataTextValueBaseHandler } from '../../classes/text-value-handler';

/** A line of text. */
@Injectable({ providedIn: 'root' })
export class AddonModDataFieldTextHandlerService extends AddonModDataTextValueBaseHandler {
  name = 'AddonModDataFieldTextHandler';
  type = 'text';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/text')).AddonModDataFieldTextComponent;
  }
}

export const AddonModDataFieldTextHandler = makeSingletonProxy(AddonModDataFieldTextHandlerService);
