import type { CoreIonicColor } from '@/core/singletons/colors';
import type { CoreWSExternalFile } from '@/core/services/ws/types';

export interface CoreQuestionTextInputModel {
  id: string;
  name: string;
  value: string;
  readOnly: boolean;
  /** Whether it stands inside the question's text. */
  isInline: boolean;
  correctClass: string;
  correctIcon: string;
  correctIconColor: CoreIonicColor | '';
}

export interface CoreQuestionSelectOption {
  value: string;
  /** HTML. */
  label: string;
  selected: boolean;
}

export interface CoreQuestionSelectModel {
  id: string;
  name: string;
  disabled: boolean;
  options: CoreQuestionSelectOption[];
  selected?: string;
  /** HTML. */
  accessibilityLabel?: string;
}

/** A radio button or a checkbox. */
export interface CoreQuestionChoiceOption {
  id: string;
  class: string;
  name: string;
  value: string;
  checked: boolean;
  disabled: boolean;
  /** HTML. */
  text: string;
  /** 1 for right, 0 for wrong; absent when the site doesn't say. */
  isCorrect?: number;
  /** HTML. */
  feedback?: string;
}

/** Something that is to be matched. */
export interface CoreQuestionMatchRow extends CoreQuestionSelectModel {
  /** HTML. */
  text: string;
  isCorrect?: number;
}

export interface CoreQuestionTextAreaModel {
  id: string;
  name: string;
  text: string;
}

/** The id of a draft area, in the field that brings it back to the site. */
export interface CoreQuestionDraftIdInput {
  name: string;
  value: number;
}

/** What the components of the types show. Each type fills in some of it. */
export interface CoreQuestionDisplay {
  /** HTML. */
  text?: string;

  input?: CoreQuestionTextInputModel;

  /** Units of a number. */
  select?: CoreQuestionSelectModel;
  selectFirst?: boolean;
  unit?: string;
  optionsFirst?: boolean;

  options?: CoreQuestionChoiceOption[];
  optionsName?: string;
  /** HTML. */
  prompt?: string;
  /** Whether more than one option can be chosen. */
  multi?: boolean;
  disabled?: boolean;
  singleChoiceModel?: string;

  rows?: CoreQuestionMatchRow[];
  /** Whether there is something to show. */
  loaded?: boolean;

  allowsAttachments?: boolean;
  allowsAnswerFiles?: boolean;
  isMonospaced?: boolean;
  isPlainText?: boolean;
  hasInlineText?: boolean;
  hasDraftFiles?: boolean;
  /** HTML, as the next one. */
  answer?: string;
  wordCountInfo?: string;
  attachments?: CoreWSExternalFile[];
  /** HTML. */
  answerPlagiarism?: string;
  /** HTML by the positions of the attachments. */
  attachmentsPlagiarisms?: string[];
  /** Whether the files of the answer are not there yet. Until then nobody can say which of them the user wants. */
  attachmentsPending?: boolean;
  textarea?: CoreQuestionTextAreaModel;
  formatInput?: { name: string; value: string };
  answerDraftIdInput?: CoreQuestionDraftIdInput;
  attachmentsDraftIdInput?: CoreQuestionDraftIdInput;
  attachmentsMaxFiles?: number;
  attachmentsAcceptedTypes?: string;
  /** In bytes; -1 for no limit. */
  attachmentsMaxBytes?: number;
}
