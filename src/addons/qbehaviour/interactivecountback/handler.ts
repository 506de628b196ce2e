import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQbehaviourButtonsHandler } from '../classes/buttons-handler';

/** There are several tries, and each part counts from the try on in which it was right. */
@Injectable({ providedIn: 'root' })
export class AddonQbehaviourInteractiveCountbackHandlerService extends AddonQbehaviourButtonsHandler {
  name = 'AddonQbehaviourInteractiveCountback';
  type = 'interactivecountback';
}

export const AddonQbehaviourInteractiveCountbackHandler = makeSingletonProxy(
  AddonQbehaviourInteractiveCountbackHandlerService,
);
