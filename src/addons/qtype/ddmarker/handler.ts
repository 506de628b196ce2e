import { Injectable, type Type } from '@angular/core';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '@/core/features/question/types';
import type { CoreWSFile } from '@/core/services/file-helper';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonQtypePartsHandler } from '../classes/parts-handler';

/** Markers that are put on a picture. */
@Injectable({ providedIn: 'root' })
export class AddonQtypeDdMarkerHandlerService extends AddonQtypePartsHandler {
  name = 'AddonQtypeDdMarker';
  type = 'qtype_ddmarker';

  async getComponent(): Promise<Type<unknown>> {
    return (await import('./component/ddmarker')).AddonQtypeDdMarkerComponent;
  }

  /** Nobody has to use all markers. */
  override isCompleteResponse(_question: CoreQuestionRecord, answers: CoreQuestionAnswerMap): number {
    return Object.values(answers).some((answer) => !!answer) ? 1 : 0;
  }

  override isGradableResponse(question: CoreQuestionRecord, answers: CoreQuestionAnswerMap): number {
    return this.isCompleteResponse(question, answers);
  }

  getAdditionalDownloadableFiles(question: CoreQuestionRecord, usageId?: number): CoreWSFile[] {
    // a copy, as this takes the scripts out of the question, which has yet to be shown
    const copy = { ...question };
    CoreQuestionHelper.extractQuestionScripts(copy, usageId);
    const image = copy.amdArgs?.[1];
    return typeof image === 'string' ? [{ fileurl: image }] : [];
  }
}

export const AddonQtypeDdMarkerHandler = makeSingletonProxy(AddonQtypeDdMarkerHandlerService);
