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

  getBehaviour(): string | undefined {
    return undefined;
  }

  getComponent(): undefined | Type<unknown> | Promise<Type<unknown> | undefined> {
    return undefined;
  }

  getPreventSubmitMessage(): string | undefined {
    return undefined;
  }

  isCompleteResponse(): number {
    return -1;
  }

  isGradableResponse(): number {
    return -1;
  }

  isSameResponse(
    _question: CoreQuestionRecord,
    previous: CoreQuestionAnswerMap,
    current: CoreQuestionAnswerMap,
  ): boolean {
    return CoreQuestion.compareAllAnswers(previous, current);
  }

  prepareAnswers(): void | Promise<void> {
    // by default the answers are sent as they are
  }

  validateSequenceCheck({ sequencecheck }: CoreQuestionRecord, offlineSequenceCheck: string): boolean {
    return sequencecheck === Number(offlineSequenceCheck);
  }

  getAdditionalDownloadableFiles(): CoreWSFile[] | undefined {
    return undefined;
  }

  clearTmpData(): void | Promise<void> {
    // by default there is nothing to delete
  }

  deleteOfflineData(): void | Promise<void> {
    // by default there is nothing to delete
  }

  prepareSyncData(): void | Promise<void> {
    // by default the answers are sent as they are
  }

  getValidationError(
    _question: CoreQuestionRecord,
    _answers: CoreQuestionAnswerMap,
    onlineError?: string,
  ): string | undefined {
    return onlineError;
  }
}

/** Answers for types that no handler knows, and for what handlers leave open. */
export class CoreQuestionDefaultHandler extends CoreQuestionBaseHandler {
  override name = 'CoreQuestionDefault';
  override type = 'default';
}
