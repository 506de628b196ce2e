/*
 * Adds a name, a type and a component to the handler for single answers, which brings the rules
 * for judging an answer.
 */
import { Injectable, type Type } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQtypeSingleAnswerHandler } from '../classes/single-answer-handler';

/** A word or two to write. */
@Injectable({ providedIn: 'root' })
export class AddonQtypeShortAnswerHandlerService extends AddonQtypeSingleAnswerHandler {
  name = 'AddonQtypeShortAnswer';
  type = 'qtype_shortanswer';

  async getComponent(): Promise<Type<unknown>> {
    // The import waits until somebody asks for the component.
    return (await import('./component/shortanswer')).AddonQtypeShortAnswerComponent;
  }
}

export const AddonQtypeShortAnswerHandler = makeSingletonProxy(AddonQtypeShortAnswerHandlerService);
