/*
 * Gives the type 'interactive' a handler that extracts the buttons and nothing else. Tries are not
 * counted here, and answering leads to no new state.
 */
import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQbehaviourButtonsHandler } from '../classes/buttons-handler';

/** There are several tries, with hints. */
@Injectable({ providedIn: 'root' })
export class AddonQbehaviourInteractiveHandlerService extends AddonQbehaviourButtonsHandler {
  name = 'AddonQbehaviourInteractive';
  type = 'interactive';
}

export const AddonQbehaviourInteractiveHandler = makeSingletonProxy(AddonQbehaviourInteractiveHandlerService);
