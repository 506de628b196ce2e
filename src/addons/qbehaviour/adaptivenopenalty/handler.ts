/*
 * Differs from the adaptive behaviour by its name and type alone, as both inherit the extraction
 * of buttons. Points are not dealt with here, so the lack of a penalty shows nowhere.
 */
import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQbehaviourButtonsHandler } from '../classes/buttons-handler';

/** Every answer can be checked, at no cost. */
@Injectable({ providedIn: 'root' })
export class AddonQbehaviourAdaptiveNoPenaltyHandlerService extends AddonQbehaviourButtonsHandler {
  name = 'AddonQbehaviourAdaptiveNoPenalty';
  type = 'adaptivenopenalty';
}

export const AddonQbehaviourAdaptiveNoPenaltyHandler = makeSingletonProxy(
  AddonQbehaviourAdaptiveNoPenaltyHandlerService,
);
