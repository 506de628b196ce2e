/*
 * Fills the question record from the HTML of a question answered with text, files or both. Which
 * answer kinds are allowed is settled first, from the parsed settings or, without them, from
 * traces in the HTML, because the later steps branch on those flags. Control then goes one of two
 * ways: a fixed answer with its attachments and plagiarism notes, or the editable field, draft ids
 * and upload limits. Results are written into the record that is passed in, so the order of the
 * steps matters.
 */
import { CoreFileHelper } from '@/core/services/file-helper';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreQuestionHelper } from '../../services/question-helper';
import type { CoreQuestionDraftIdInput, CoreQuestionRecord } from '../../types';

/**
 * Stands both for a limit that is given as -1 and for one that the address doesn't mention.
 */
const NO_LIMIT = -1;

/** Reads a question that is answered with a text, with files or with both. */
export function readEssay(question: CoreQuestionRecord, element: HTMLElement, review: boolean): void {
  // Used twice: its mere presence tells readOptions, when there are no settings, that the answer
  // may hold files, and its value is kept below as the draft id.
  const draftIdInput = element.querySelector<HTMLInputElement>('input[name*="_answer:itemid"]');
  readOptions(question, element, !!draftIdInput);
  if (review) return readAnswer(question, element, !!question.parsedSettings);

  const textarea = element.querySelector<HTMLTextAreaElement>('textarea[name*=_answer]');
  question.hasDraftFiles = question.allowsAnswerFiles && CoreQuestionHelper.hasDraftFileUrls(question.html);
  // A missing text field is normal when only files are wanted, so reading goes on if attachments
  // are allowed and the format is noinline. Without settings hasInlineText isn't set here, and
  // allowed attachments are enough to go on. In the other cases a missing field means that the
  // answer can't be edited.
  if (!textarea && (question.hasInlineText || !question.allowsAttachments)) return readAnswer(question, element, false);

  if (textarea) readTextarea(question, element, textarea);
  if (draftIdInput) question.answerDraftIdInput = toDraftId(draftIdInput);
  if (question.allowsAttachments) readAttachmentOptions(question, element);
}

function readOptions(question: CoreQuestionRecord, element: HTMLElement, hasDraftId: boolean): void {
  const { parsedSettings: settings } = question;
  const format = settings?.['responseformat'];
  if (settings) {
    // The setting is compared as a string, and only '0' forbids attachments; a missing value
    // counts as allowed.
    question.allowsAttachments = settings['attachments'] !== '0';
    question.allowsAnswerFiles = format === 'editorfilepicker';
    question.isMonospaced = format === 'monospaced';
    question.isPlainText = question.isMonospaced || format === 'plain';
    question.hasInlineText = format !== 'noinline';
  } else {
    question.allowsAttachments = !!element.querySelector('div[id*=filemanager]');
    question.allowsAnswerFiles = hasDraftId;
    question.isMonospaced = !!element.querySelector('.qtype_essay_monospaced');
    question.isPlainText = question.isMonospaced || !!element.querySelector('.qtype_essay_plain');
  }
}

/** Reads an answer that can't be changed. */
function readAnswer(question: CoreQuestionRecord, element: HTMLElement, hasFileAreas: boolean): void {
  // In review with settings, the files come from the response's file areas; otherwise they are
  // gathered from the links in the attachments block. The plagiarism step has to come last, since
  // it looks its files up in question.attachments.
  question.answer = element.querySelector('.qtype_essay_response')?.innerHTML;
  question.wordCountInfo = element.querySelector('.answer > p')?.innerHTML;
  question.attachments = hasFileAreas
    ? [...CoreQuestionHelper.getResponseFileAreaFiles(question, 'attachments')]
    : CoreQuestionHelper.getQuestionAttachmentsFromHtml(element.querySelector('.attachments')?.innerHTML ?? '');
  readPlagiarism(question, element);
}

/** Reads what the site says of copied texts, and finds out which files it means. */
export function readPlagiarism(question: CoreQuestionRecord, element: HTMLElement): void {
  question.answerPlagiarism = element.querySelector('.answer .core_plagiarism_links')?.innerHTML;
  const urls = question.attachments?.map((file) => CoreFileHelper.getFileUrl(file)) ?? [];
  // The list runs parallel to question.attachments and may have gaps: if only the second of two
  // files has a note, index 1 is filled and index 0 stays empty. Notes whose link matches no
  // attachment are dropped.
  question.attachmentsPlagiarisms = [];
  for (const links of element.querySelectorAll('.attachments .core_plagiarism_links')) {
    const position = urls.indexOf(links.parentElement?.querySelector('a')?.getAttribute('href') ?? '');
    if (position >= 0) question.attachmentsPlagiarisms[position] = links.innerHTML;
  }
}

function readTextarea(
  question: CoreQuestionRecord,
  element: HTMLElement,
  { id, name, innerHTML }: HTMLTextAreaElement,
): void {
  // The inner HTML of a text field is escaped, so &amp; has to become & again before the text is
  // used. Draft addresses are replaced afterwards, in the decoded text.
  let text = CoreTextUtils.decodeHTML(innerHTML);
  if (question.hasDraftFiles && question.responsefileareas) {
    const files = CoreQuestionHelper.getResponseFileAreaFiles(question, 'answer');
    ({ text } = CoreTextUtils.replaceDraftfileUrls(CoreSites.getRequiredCurrentSite().getURL(), text, files));
  }
  question.textarea = { id, name, text };
  const format = element.querySelector<HTMLInputElement>('input[type="hidden"][name*=answerformat]');
  if (format) question.formatInput = { name: format.name, value: format.value };
}

function readAttachmentOptions(question: CoreQuestionRecord, element: HTMLElement): void {
  const draftId = element.querySelector<HTMLInputElement>('.attachments input[name*=_attachments]');
  const { parsedSettings: settings } = question;
  if (draftId) question.attachmentsDraftIdInput = toDraftId(draftId);
  if (settings) {
    question.attachmentsMaxFiles = Number(settings['attachments']);
    // Accepts a single string, a list or nothing: 'a' stays 'a', ['a', 'b'] becomes 'a,b' and null
    // becomes an empty string.
    question.attachmentsAcceptedTypes = [settings['filetypeslist'] ?? []].flat().join(',');
  }

  const address = element.querySelector('.attachments object')?.getAttribute('data');
  if (!address) return;
  const params = new URLSearchParams(address.replaceAll('&amp;', '&').split('?')[1]);
  const limits = ['maxbytes', 'areamaxbytes'].map((name) => Number(params.get(name) ?? NO_LIMIT));
  // With 1000 and 5000 the smaller one, 1000, applies. If one is -1, the larger is taken, so 1000
  // and -1 give 1000, and two times -1 stays -1.
  question.attachmentsMaxBytes = limits.includes(NO_LIMIT) ? Math.max(...limits) : Math.min(...limits);
}

const toDraftId = ({ name, value }: HTMLInputElement): CoreQuestionDraftIdInput => ({ name, value: Number(value) });
