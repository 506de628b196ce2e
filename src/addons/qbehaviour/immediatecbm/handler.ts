/*
 * Joins two handlers: the base class extracts the buttons, and the one for deferred CBM extracts
 * the certainty and supplies the component for it. No new state is determined here.
 */
import { Injectable, type Type } from '@angular/core';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQbehaviourButtonsHandler } from '../classes/buttons-handler';
import { AddonQbehaviourDeferredCBMHandler } from '../deferredcbm/handler';

/** The answer can be checked once, and counts by how sure one was. */
@Injectable({ providedIn: 'root' })
export class AddonQbehaviourImmediateCBMHandlerService extends AddonQbehaviourButtonsHandler {
  name = 'AddonQbehaviourImmediateCBM';
  type = 'immediatecbm';

  override async handleQuestion(question: CoreQuestionRecord): Promise<Type<unknown>[] | undefined> {
    // Called for the buttons it puts on the question; its result is always undefined and can be
    // dropped.
    await super.handleQuestion(question);
    return AddonQbehaviourDeferredCBMHandler.handleQuestion(question);
  }
}

export const AddonQbehaviourImmediateCBMHandler = makeSingletonProxy(AddonQbehaviourImmediateCBMHandlerService);
