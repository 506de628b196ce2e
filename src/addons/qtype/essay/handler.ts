/*
 * Judges essay answers and gets them ready for the site. The text travels in the answer map, but
 * chosen files are in a working list found by component and id, which is why the judging methods
 * ask for both. `prepareAnswers` takes names with the question's prefix and either sends the files
 * or stores them on the device. Later `prepareSyncData` takes the stored answers, without prefix,
 * and fits them to the draft areas of the question as the site gives it then. It reads the stored
 * files, so `deleteOfflineData` must come after it.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import type { CoreQuestionHandler } from '@/core/features/question/classes/question-handler';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '@/core/features/question/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFileSession } from '@/core/services/file-session';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { ATTACHMENTS_OFFLINE, parseStoredFiles, sendAttachments, storeAttachments, workingList } from './attachments';

/**
 * Field names start with a prefix, as in `q12:3_attachments`, so these selectors look for a part
 * of the name.
 */
const ATTACHMENTS_INPUT = '.attachments input[name*=_attachments]';
/**
 * Asking for a `textarea` keeps out the hidden input `..._answer:itemid`, whose name has the same
 * part.
 */
const TEXT_INPUT = 'textarea[name*=_answer]';
const FILE_MANAGER = 'div[id*=filemanager]';

/**
 * Gives null when the question's HTML has no such element, which the callers take to mean that the
 * question has no such field.
 */
const find = <T extends Element>({ html }: CoreQuestionRecord, selector: string): T | null =>
  CoreDomUtils.convertToElement(html).querySelector<T>(selector);

/** A longer text, files, or both, for a teacher to grade. */
@Injectable({ providedIn: 'root' })
export class AddonQtypeEssayHandlerService implements CoreQuestionHandler {
  name = 'AddonQtypeEssay';
  type = 'qtype_essay';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getBehaviour(): string {
    return 'manualgraded';
  }

  async getComponent(): Promise<Type<unknown>> {
    // Imported only when asked for, so that registering the handler doesn't load the component.
    return (await import('./component/essay')).AddonQtypeEssayComponent;
  }

  /** What an answer can consist of. */
  getAllowedOptions(question: CoreQuestionRecord): { text: boolean; attachments: boolean } {
    const { parsedSettings: settings } = question;
    // The settings decide when there are any, and only a plain `'0'` rules out attachments.
    // Without settings, the fields in the HTML show what is allowed.
    return settings
      ? { text: settings['responseformat'] !== 'noinline', attachments: settings['attachments'] !== '0' }
      : { text: !!find(question, TEXT_INPUT), attachments: !!find(question, FILE_MANAGER) };
  }

  /** What is wrong with the length of a text. When the limits are not known, that is what the site has said. */
  checkInputWordCount(
    { parsedSettings: settings }: CoreQuestionRecord,
    text: string,
    error?: string,
  ): string | undefined {
    const { minwordlimit, maxwordlimit } = settings ?? {};
    // Both limits must be known. With only `maxwordlimit: '100'` the text isn't counted, and the
    // result is `error`, or undefined if none was given.
    if (!CoreUtils.notNullOrUndefined(minwordlimit) || !CoreUtils.notNullOrUndefined(maxwordlimit)) return error;

    const min = Number(minwordlimit);
    const max = Number(maxwordlimit);
    // 0 means no limit on that side. When both are 0, the site's message is dropped as well.
    if (!min && !max) return undefined;
    const count = CoreTextUtils.countWords(text);
    // With limits 0 and 100, a text of 120 words gets the message with limit 100 and count 120.
    // The test for `max` keeps an upper limit of 0 from refusing every text.
    if (max && count > max)
      return Translate.instant('addon.qtype_essay.maxwordlimitboundary', { $a: { limit: max, count } });
    return count < min
      ? Translate.instant('addon.qtype_essay.minwordlimitboundary', { $a: { limit: min, count } })
      : undefined;
  }

  getValidationError(
    question: CoreQuestionRecord,
    { answer }: CoreQuestionAnswerMap,
    onlineError?: string,
  ): string | undefined {
    // No text in the map at all leaves the site's message standing, whereas an empty text has no
    // length to complain about.
    if (answer === undefined) return onlineError;
    return answer ? this.checkInputWordCount(question, String(answer), onlineError) : undefined;
  }

  /**
   * Returns the key of a message, not its translation, or undefined when nothing prevents sending.
   * Without `responsefileareas` the app can't tell which files an answer has, so a question with a
   * file manager or with draft files in its HTML is held back.
   */
  getPreventSubmitMessage(question: CoreQuestionRecord): string | undefined {
    if (question.responsefileareas) return undefined;
    if (find(question, FILE_MANAGER)) return 'core.question.errorattachmentsnotsupportedinsite';
    return CoreQuestionHelper.hasDraftFileUrls(question.html)
      ? 'core.question.errorembeddedfilesnotsupportedinsite'
      : undefined;
  }

  /**
   * Gives 1 for complete, 0 for incomplete and -1 when it can't be told.
   */
  isCompleteResponse(
    question: CoreQuestionRecord,
    { answer }: CoreQuestionAnswerMap,
    component: string,
    componentId: string | number,
  ): number {
    const { parsedSettings: settings } = question;
    const allowed = this.getAllowedOptions(question);
    // Comes first, so that a text of the wrong length is incomplete whatever files go with it. No
    // site message is passed, so unknown limits don't count against the text.
    if (answer && this.checkInputWordCount(question, String(answer))) return 0;
    // Must stand before the next check: a question for text alone can be judged without settings
    // or file areas.
    if (!allowed.attachments) return answer ? 1 : 0;
    if (!question.responsefileareas || !settings) return -1;

    // A missing `attachmentsrequired` counts as 0. With 2 required and one file chosen, 1 >= 2
    // fails and the answer is incomplete.
    const hasFiles =
      workingList(question, component, componentId).length >= Number(settings['attachmentsrequired'] ?? 0);
    // Text is no obstacle when none can be written, when there is some, or when the settings say
    // that it isn't required.
    const hasText = !allowed.text || !!answer || settings['responserequired'] === '0';
    return hasFiles && hasText ? 1 : 0;
  }

  isGradableResponse(
    question: CoreQuestionRecord,
    { answer }: CoreQuestionAnswerMap,
    component: string,
    componentId: string | number,
  ): number {
    if (!question.responsefileareas) return -1;
    // Less is asked than for a complete answer: any text or a single file will do, whatever the
    // limits or the number required.
    return answer || workingList(question, component, componentId).length ? 1 : 0;
  }

  isSameResponse(
    question: CoreQuestionRecord,
    previous: CoreQuestionAnswerMap,
    current: CoreQuestionAnswerMap,
    component: string,
    componentId: string | number,
  ): boolean {
    const allowed = this.getAllowedOptions(question);
    const isSameText = !allowed.text || CoreUtils.sameAtKeyMissingIsBlank(previous, current, 'answer');
    if (!allowed.attachments || !question.responsefileareas || !isSameText) return isSameText;
    // The two answer maps aren't consulted for files. The working list is compared with the files
    // that the site has in the answer.
    return !CoreFileUploader.areFileListDifferent(
      workingList(question, component, componentId),
      CoreQuestionHelper.getResponseFileAreaFiles(question, 'attachments'),
    );
  }

  async prepareAnswers(
    question: CoreQuestionRecord,
    answers: CoreQuestionAnswerMap,
    offline: boolean,
    component: string,
    componentId: string | number,
    siteId?: string,
  ): Promise<void> {
    const element = CoreDomUtils.convertToElement(question.html);
    const textarea = element.querySelector<HTMLTextAreaElement>(TEXT_INPUT);
    const attachments = element.querySelector<HTMLInputElement>(ATTACHMENTS_INPUT);
    // A field that is missing from the map is left alone; an empty text is still prepared.
    if (textarea && answers[textarea.name] !== undefined)
      await this.prepareTextAnswer(question, answers, textarea, siteId);
    // While `attachmentsPending` is set, the files are neither stored nor sent, and what was
    // stored before stays.
    const hasFiles = attachments && answers[attachments.name] !== undefined && !question.attachmentsPending;
    if (hasFiles)
      await this.prepareAttachments(question, answers, offline, component, componentId, attachments, siteId);
  }

  /**
   * Changes `answers[name]` in place. The caller chooses the name: with prefix in
   * `prepareAnswers`, plain `answer` in `prepareSyncData`.
   */
  async prepareTextAnswer(
    question: CoreQuestionRecord,
    answers: CoreQuestionAnswerMap,
    { name }: { name: string },
    siteId?: string,
  ): Promise<void> {
    if (CoreQuestionHelper.hasDraftFileUrls(question.html) && question.responsefileareas) {
      const site = await CoreSites.getSite(siteId);
      const files = CoreQuestionHelper.getResponseFileAreaFiles(question, 'answer');
      answers[name] = CoreTextUtils.restoreDraftfileUrls(
        site.getURL(),
        String(answers[name] ?? ''),
        question.html,
        files,
      );
    }

    const format = String(question.parsedSettings?.['responseformat']);
    // `isPlainText` wins whenever it is set, even to false. Otherwise the format counts, and then
    // the classes in the HTML, which also serve when there are no settings. Plain text must keep
    // its lines as typed, while `A bridge` in any other format becomes `<p>A bridge</p>`.
    const isPlain =
      question.isPlainText ??
      (['monospaced', 'plain'].includes(format) || !!find(question, '.qtype_essay_monospaced, .qtype_essay_plain'));
    if (!isPlain) answers[name] = CoreTextUtils.formatHtmlLines(String(answers[name] ?? ''));
  }

  async prepareAttachments(
    question: CoreQuestionRecord,
    answers: CoreQuestionAnswerMap,
    offline: boolean,
    component: string,
    componentId: string | number,
    { name, value }: HTMLInputElement,
    siteId?: string,
  ): Promise<void> {
    // Offline, the map is handed over too, as the record of the files is put in it. Online,
    // `value` is the id of the draft area that receives the files.
    if (offline) await storeAttachments(question, answers, name, component, componentId, siteId);
    else await sendAttachments(question, Number(value), workingList(question, component, componentId), siteId);
  }

  async prepareSyncData(
    question: CoreQuestionRecord,
    answers: CoreQuestionAnswerMap,
    component: string,
    componentId: string | number,
    siteId?: string,
  ): Promise<void> {
    const input = find<HTMLInputElement>(question, ATTACHMENTS_INPUT);
    const stored = answers[ATTACHMENTS_OFFLINE];
    // Has to come before the text is prepared, since that works with the question's present HTML,
    // which speaks of the new draft area.
    moveTextFiles(question, answers);
    // if the app has ended while somebody was typing, the text is as he has typed it
    if (answers['answer'] !== undefined) await this.prepareTextAnswer(question, answers, { name: 'answer' }, siteId);
    // the site has given the question a new draft area since the answer was stored
    if (input) answers['attachments'] = input.value;
    // Without a stored record no files are waiting, so the draft area stays as the site has filled
    // it.
    if (!stored) return;

    const { online, offline } = parseStoredFiles(stored);
    // The record is meant for the device only and must not be sent along as an answer.
    delete answers[ATTACHMENTS_OFFLINE];
    // told by their names: their addresses may have changed since
    const kept = CoreQuestionHelper.getResponseFileAreaFiles(question, 'attachments').filter(({ filename }) =>
      online.some((file) => file.filename === filename),
    );
    // With a count of 0, the folder on the device isn't read at all.
    const local = offline
      ? await CoreQuestionHelper.getStoredQuestionFiles(question, component, componentId, siteId)
      : [];
    await sendAttachments(question, Number(answers['attachments']), [...kept, ...local], siteId);
  }

  clearTmpData(question: CoreQuestionRecord, component: string, componentId: string | number): void {
    // The list has to be fetched before the session forgets it, or there would be nothing left to
    // tell which temporary files to clear.
    const files = workingList(question, component, componentId);
    CoreFileSession.clearFiles(component, CoreQuestion.getQuestionComponentId(question, componentId));
    CoreFileUploader.clearTmpFiles(files);
  }

  async deleteOfflineData(
    question: CoreQuestionRecord,
    component: string,
    componentId: string | number,
    siteId?: string,
  ): Promise<void> {
    await CoreQuestionHelper.deleteStoredQuestionFiles(question, component, componentId, siteId);
  }

  getAdditionalDownloadableFiles({ responsefileareas = [] }: CoreQuestionRecord): CoreWSFile[] {
    return responsefileareas.flatMap(({ files }) => files);
  }
}

export const AddonQtypeEssayHandler = makeSingletonProxy(AddonQtypeEssayHandlerService);

/**
 * The site has given the question a new draft area since its text was stored, and may have deleted the old one. So the
 * pictures in the text are taken from the new one.
 */
function moveTextFiles(question: CoreQuestionRecord, answers: CoreQuestionAnswerMap): void {
  const id = find<HTMLInputElement>(question, 'input[name*="_answer:itemid"]')?.value;
  const oldId = answers['answer:itemid'];
  // Nothing to move when the question has no such field or the answer was stored without its area.
  if (!id || !oldId) return;
  // The slashes on both sides make sure that the whole id matches: 77 becomes 78, but an area 775
  // is left alone.
  answers['answer'] = String(answers['answer'] ?? '').replaceAll(`/user/draft/${oldId}/`, `/user/draft/${id}/`);
  answers['answer:itemid'] = id;
}
