/*
 * Names the matching question type and fetches its component by a dynamic import when asked. The
 * rest of the handling is inherited, and other code uses the proxy below.
 */
import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQtypePartsHandler } from '../classes/parts-handler';

/** Things to be matched by dragging. */
@Injectable({ providedIn: 'root' })
export class AddonQtypeDdmatchHandlerService extends AddonQtypePartsHandler {
  name = 'AddonQtypeDdmatch';
  type = 'qtype_ddmatch';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/ddmatch')).AddonQtypeDdmatchComponent;
  }
}

export const AddonQtypeDdmatchHandler = makeSingletonProxy(AddonQtypeDdmatchHandlerService);
