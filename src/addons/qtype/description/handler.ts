import { Injectable, type Type } from '@angular/core';
import type { CoreQuestionHandler } from '@/core/features/question/classes/question-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** A text between the questions, which only has to be read. */
@Injectable({ providedIn: 'root' })
export class AddonQtypeDescriptionHandlerService implements CoreQuestionHandler {
  name = 'AddonQtypeDescription';
  type = 'qtype_description';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getBehaviour(): string {
    return 'informationitem';
  }

  async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/description')).AddonQtypeDescriptionComponent;
  }

  /** There is no answer that could be outdated. */
  validateSequenceCheck(): boolean {
    return true;
  }
}

export const AddonQtypeDescriptionHandler = makeSingletonProxy(AddonQtypeDescriptionHandlerService);
