import { type EventEmitter, Injectable } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import type { CoreWSExternalFile } from '@/core/services/ws/types';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import type { CoreQuestionAnswerMap, CoreQuestionHiddenInput, CoreQuestionRecord } from '../types';
import { CoreQuestion } from './question';
import { CoreQuestionDelegate } from './question-delegate';
import * as answers from './question-helper/answers';
import * as correctness from './question-helper/correctness';
import * as files from './question-helper/files';
import {
  moveLastElement,
  type QuestionHtmlField,
  takeElement,
  toBehaviourButton,
  toHiddenInput,
} from './question-helper/html-parts';
import { extractQuestionScripts } from './question-helper/scripts';

/** Shortest time between two messages about questions that can't be shown, in milliseconds. */
const ERROR_INTERVAL = 500;

const REDO_BUTTON = '[type="submit"][name*=redoslot], [type="submit"][name*=tryagain]';

/** Reads the HTML of questions. What the app shows in its own way is taken out of it. */
@Injectable({ providedIn: 'root' })
export class CoreQuestionHelperProvider {
  /** In milliseconds. */
  protected lastErrorShown = 0;

  readonly extractQuestionScripts = extractQuestionScripts;

  readonly getAnswersFromForm = answers.getAnswersFromForm;
  readonly getAllInputNamesFromHtml = answers.getAllInputNamesFromHtml;
  readonly loadLocalAnswersInHtml = answers.loadLocalAnswersInHtml;

  readonly replaceCorrectnessClasses = correctness.replaceCorrectnessClasses;
  readonly replaceFeedbackClasses = correctness.replaceFeedbackClasses;
  readonly treatCorrectnessIcons = correctness.treatCorrectnessIcons;

  readonly getQuestionAttachmentsFromHtml = files.getQuestionAttachmentsFromHtml;
  readonly prefetchQuestionFiles = files.prefetchQuestionFiles;
  readonly getStoredQuestionFiles = files.getStoredQuestionFiles;
  readonly deleteStoredQuestionFiles = files.deleteStoredQuestionFiles;

  // What behaviours show.

  addBehaviourButton(question?: CoreQuestionRecord, element?: Element | null): void {
    const button = element && toBehaviourButton(element);
    if (question && element) question.behaviourButtons ??= [];
    if (button) question?.behaviourButtons?.push(button);
  }

  extractQbehaviourButtons(question: CoreQuestionRecord, selector = '.im-controls [type="submit"]'): void {
    if (CoreQuestionDelegate.getPreventSubmitMessage(question)) return;
    CoreDomUtils.convertToElement(question.html)
      .querySelectorAll(selector)
      .forEach((button) => this.addBehaviourButton(question, button));
  }

  /** Reads how sure one can be of the answer. Answers whether the question wants to know. */
  extractQbehaviourCBM(question: CoreQuestionRecord): boolean {
    const labels = CoreDomUtils.convertToElement(question.html).querySelectorAll(
      '.im-controls .certaintychoices label[for*="certainty"]',
    );
    question.behaviourCertaintyOptions = [];
    for (const label of labels) {
      const radio = label.querySelector<HTMLInputElement>('input[type="radio"]');
      if (!radio) continue;
      const { id, name, value, disabled, checked } = radio;
      question.behaviourCertaintyOptions.push({
        id,
        name,
        value,
        disabled,
        text: CoreTextUtils.cleanTags(label.innerHTML).trim(),
      });
      if (checked) question.behaviourCertaintySelected = value;
    }

    const stored = question.localAnswers?.['-certainty'];
    if (stored !== undefined) question.behaviourCertaintySelected = String(stored);
    return labels.length > 0;
  }

  /** Moves the button for another try to those of the behaviour. */
  extractQbehaviourRedoButton(question: CoreQuestionRecord): void {
    if (this.searchBehaviourButton(question, 'html', `.outcome ${REDO_BUTTON}`)) return;
    if (question.feedbackHtml && this.searchBehaviourButton(question, 'feedbackHtml', REDO_BUTTON)) return;
    if (question.infoHtml) this.searchBehaviourButton(question, 'infoHtml', REDO_BUTTON);
  }

  /** Takes out the field that says that a text was seen. Answers whether there was one. */
  extractQbehaviourSeenInput(question: CoreQuestionRecord): boolean {
    const input = takeElement(question, 'html', 'input[type="hidden"][name*=seen]');
    if (input) question.behaviourSeenInput = toHiddenInput(input as HTMLInputElement);
    return !!input;
  }

  /** Takes out what the behaviour has shown on the site. */
  extractControls(question: CoreQuestionRecord): void {
    takeElement(question, 'html', '.im-controls');
  }

  searchBehaviourButton(question: CoreQuestionRecord, field: QuestionHtmlField, selector: string): boolean {
    const button = takeElement(question, field, selector);
    this.addBehaviourButton(question, button);
    return !!button;
  }

  // What stands around the question.

  extractQuestionLastElementNotInContent(
    question: CoreQuestionRecord,
    selector: string,
    field: Exclude<QuestionHtmlField, 'html'>,
  ): void {
    moveLastElement(question, selector, field);
  }

  extractQuestionComment(question: CoreQuestionRecord): void {
    moveLastElement(question, '.comment', 'commentHtml');
  }

  extractQuestionFeedback(question: CoreQuestionRecord): void {
    moveLastElement(question, '.outcome', 'feedbackHtml');
  }

  extractQuestionInfoBox(question: CoreQuestionRecord, selector: string): void {
    moveLastElement(question, selector, 'infoHtml');
  }

  // Values in the HTML.

  getQuestionSequenceCheckFromHtml(html?: string): CoreQuestionHiddenInput | undefined {
    return html
      ? toHiddenInput(CoreDomUtils.convertToElement(html).querySelector('input[name*=sequencecheck]'))
      : undefined;
  }

  getValidationErrorFromHtml(html: string): string | undefined {
    return CoreDomUtils.convertToElement(html).querySelector('.validationerror')?.innerHTML;
  }

  getResponseFileAreaFiles({ responsefileareas }: CoreQuestionRecord, area: string): CoreWSExternalFile[] {
    return responsefileareas?.find((candidate) => candidate.area === area)?.files ?? [];
  }

  /** Whether some HTML shows files that are in the user's draft area. */
  hasDraftFileUrls(html: string): boolean {
    const url = CoreSites.getCurrentSite()?.getURL();
    return !!url && html.includes(`${CoreTextUtils.addEndingSlash(url)}draftfile.php`);
  }

  getQuestionStateClass(stateName: string): string {
    return CoreQuestion.getState(stateName)?.class ?? '';
  }

  // Answers.

  /** Gives a question the answers that are on the device. */
  async loadLocalAnswers(question: CoreQuestionRecord, component: string, attemptId: number): Promise<void> {
    try {
      const rows = await CoreQuestion.getQuestionAnswers(component, attemptId, question.slot);
      question.localAnswers = CoreQuestion.convertAnswersArrayToObject(rows, true);
    } catch {
      // the question can still be answered
      question.localAnswers = {};
    }
  }

  /** Lets the types change the answers of a page, in place, before they are sent or stored. */
  async prepareAnswers(
    questions: CoreQuestionRecord[],
    given: CoreQuestionAnswerMap,
    offline: boolean,
    component: string,
    componentId: string | number,
    siteId?: string,
  ): Promise<CoreQuestionAnswerMap> {
    await CoreUtils.allPromises(
      questions.map((question) =>
        CoreQuestionDelegate.prepareAnswersForQuestion(question, given, offline, component, componentId, siteId),
      ),
    );
    return given;
  }

  clearTmpData(questions: CoreQuestionRecord[] | undefined, component: string, componentId: string | number): void {
    questions?.forEach((question) => void CoreQuestionDelegate.clearTmpData(question, component, componentId));
  }

  // What goes wrong, and what was wrong.

  /** Lets icons for right and wrong show the feedback that belongs to them. */
  treatCorrectnessIconsClicks(
    element: HTMLElement,
    component?: string,
    componentId?: string | number,
    contextLevel?: string,
    contextInstanceId?: number,
    courseId?: number,
  ): void {
    correctness.treatCorrectnessIconsClicks(element, {
      component,
      componentId,
      contextLevel,
      contextInstanceId,
      courseId,
    });
  }

  /** Tells the user, once for a page, and the activity each time, that a question can't be shown. */
  showComponentError(onAbort?: EventEmitter<void>, error?: string): void {
    if (Date.now() - this.lastErrorShown > ERROR_INTERVAL) {
      this.lastErrorShown = Date.now();
      void CoreDomUtils.showErrorModalDefault(error ?? '', Translate.instant('addon.mod_quiz.errorparsequestions'));
    }
    onAbort?.emit();
  }
}

export const CoreQuestionHelper = makeSingletonProxy(CoreQuestionHelperProvider);
