import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQtypeMatchHandlerService } from '../match/handler';

/** Short-answer questions, picked at random, to be matched with their answers. */
@Injectable({ providedIn: 'root' })
export class AddonQtypeRandomSaMatchHandlerService extends AddonQtypeMatchHandlerService {
  override name = 'AddonQtypeRandomSaMatch';
  override type = 'qtype_randomsamatch';
}

export const AddonQtypeRandomSaMatchHandler = makeSingletonProxy(AddonQtypeRandomSaMatchHandlerService);
