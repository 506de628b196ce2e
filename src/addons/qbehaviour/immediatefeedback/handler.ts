/*
 * Gives the type 'immediatefeedback' a handler that only extracts buttons, by way of the base
 * class. That an answer can be checked just once is not enforced here.
 */
import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQbehaviourButtonsHandler } from '../classes/buttons-handler';

/** The answer can be checked once. */
@Injectable({ providedIn: 'root' })
export class AddonQbehaviourImmediateFeedbackHandlerService extends AddonQbehaviourButtonsHandler {
  name = 'AddonQbehaviourImmediateFeedback';
  type = 'immediatefeedback';
}

export const AddonQbehaviourImmediateFeedbackHandler = makeSingletonProxy(
  AddonQbehaviourImmediateFeedbackHandlerService,
);
