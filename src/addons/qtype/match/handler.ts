/*
 * Ties `qtype_match` to its component, imported only when it is asked for. How answers are judged
 * is left entirely to `AddonQtypePartsHandler`, as nothing is overridden here.
 */
import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQtypePartsHandler } from '../classes/parts-handler';

/** Things to be matched, each with a list to choose from. */
@Injectable({ providedIn: 'root' })
export class AddonQtypeMatchHandlerService extends AddonQtypePartsHandler {
  name = 'AddonQtypeMatch';
  type = 'qtype_match';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/match')).AddonQtypeMatchComponent;
  }
}

export const AddonQtypeMatchHandler = makeSingletonProxy(AddonQtypeMatchHandlerService);
