import type { Type } from '@angular/core';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreQuestion } from '../services/question';
import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '../types';
import type { CoreQuestionHandler } from './question-handler';

/** A type of question about which nothing is known. Scripts of site plugins replace any of these functions. */
export class CoreQuestionBaseHandler implements CoreQuestionHandler {
  name = 'CoreQuestionBase';
  type = 'base';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getBehaviour(_question: CoreQuestionRecord, _behaviour: string): string | undefined {
    return undefined;
  }

  getComponent(_question: CoreQuestionRecord): undefined | Type<unknown> | Promise<Type<unknown> | undefined> {
    return undefined;
  }

  getPreventSubmitMessage(_question: CoreQuestionRecord): string | undefined {
    return undefined;
  }

  isCompleteResponse(_question: CoreQuestionRecord, _answers: CoreQuestionAnswerMap, _component: string, _componentId: string | number): number {
    return -1;
  }

  isGradableResponse(_question: CoreQuestionRecord, _answers: CoreQuestionAnswerMap, _component: string, _componentId: string | number): number {
    return -1;
  }

  isSameResponse(
    _question: CoreQuestionRecord, previous: CoreQuestionAnswerMap, current: CoreQuestionAnswerMap, _component: string,
    _componentId: string | number,
  ): boolean {
    return CoreQuestion.compareAllAnswers(previous, current);
  }

  prepareAnswers(
    _question: CoreQuestionRecord, _answers: CoreQuestionAnswerMap, _offline: boolean, _component: string, _componentId: string | number,
    _siteId?: string,
  ): void | Promise<void> {
    // sent as they are
  }

  validateSequenceCheck({ sequencecheck }: CoreQuestionRecord, offlineSequenceCheck: string): boolean {
    return sequencecheck === Number(offlineSequenceCheck);
  }

  getAdditionalDownloadableFiles(_question: CoreQuestionRecord, _usageId?: number): CoreWSFile[] | undefined {
    return undefined;
  }

  clearTmpData(_question: CoreQuestionRecord, _component: string, _componentId: string | number): void | Promise<void> {
    // there is none
  }

  deleteOfflineData(_question: CoreQuestionRecord, _component: string, _componentId: string | number, _siteId?: string): void | Promise<void> {
    // there is none
  }

  prepareSyncData(
    _question: CoreQuestionRecord, _answers: CoreQuestionAnswerMap, _component: string, _componentId: string | number, _siteId?: string,
  ): void | Promise<void> {
    // sent as they are
  }

  getValidationError(
    _question: CoreQuestionRecord, _answers: CoreQuestionAnswerMap, onlineError: string | undefined, _component: string,
    _componentId: string | number,
  ): string | undefined {
    return onlineError;
  }
}

/** Answers for types that no handler knows, and for what handlers leave open. */
export class CoreQuestionDefaultHandler extends CoreQuestionBaseHandler {
  override name = 'CoreQuestionDefault';
  override type = 'default';
}
