/*
 * Registers the type 'adaptive' with just a name and a type. The base class extracts the buttons,
 * and no new state is determined on the device.
 */
import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQbehaviourButtonsHandler } from '../classes/buttons-handler';

/** Every answer can be checked; wrong ones cost points. */
@Injectable({ providedIn: 'root' })
export class AddonQbehaviourAdaptiveHandlerService extends AddonQbehaviourButtonsHandler {
  name = 'AddonQbehaviourAdaptive';
  type = 'adaptive';
}

export const AddonQbehaviourAdaptiveHandler = makeSingletonProxy(AddonQbehaviourAdaptiveHandlerService);
