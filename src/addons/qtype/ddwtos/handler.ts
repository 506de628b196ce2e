/*
 * Names the question type with words for gaps and fetches its component by a dynamic import when
 * asked. The rest is inherited, and other code uses the proxy below.
 */
import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQtypePartsHandler } from '../classes/parts-handler';

/** Words that are dragged into a text. */
@Injectable({ providedIn: 'root' })
export class AddonQtypeDdwtosHandlerService extends AddonQtypePartsHandler {
  name = 'AddonQtypeDdwtos';
  type = 'qtype_ddwtos';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/ddwtos')).AddonQtypeDdwtosComponent;
  }
}

export const AddonQtypeDdwtosHandler = makeSingletonProxy(AddonQtypeDdwtosHandlerService);
