import type { CoreWSExternalFile } from '@/core/services/ws/types';
import type { CoreQuestionDisplay } from './types/display';

export type * from './types/display';

/** Answers by the names of their fields, with or without what all fields of a question begin with. */
export type CoreQuestionAnswerMap = Record<string, string | boolean | undefined>;

/** What a state of a question means. */
export interface CoreQuestionStateInfo {
  name: string;
  /** Style class of questions in this state. */
  class: string;
  /** Last part of the key "core.question.…" of the text that people read. */
  status: string;
  /** Whether the question can still be answered. */
  active: boolean;
  finished: boolean;
}

/** Files that belong to the answer of a question. */
export interface CoreQuestionResponseFileArea {
  area: string;
  files: CoreWSExternalFile[];
}

/** Settings of a type of question, as the site sends them. */
export type CoreQuestionSettings = Record<string, string | string[] | null | undefined>;

/** A button with which a question asks the site for something, such as to check the answer. */
export interface CoreQuestionBehaviourButton {
  id: string;
  name: string;
  /** What is written on it, as HTML. */
  value: string;
  disabled: boolean;
}

/** How sure somebody can be of an answer. */
export interface CoreQuestionCertaintyOption {
  id: string;
  name: string;
  value: string;
  text: string;
  disabled: boolean;
}

/** A field that nobody sees, but the site wants back. */
export interface CoreQuestionHiddenInput {
  name: string;
  value: string;
}

/** A question in an attempt: what the site sends, and what the app finds in its HTML. */
export interface CoreQuestionRecord extends CoreQuestionDisplay {
  slot: number;
  /** Without prefix, such as "truefalse". */
  type: string;
  page?: number;
  /** What has been taken out of it stands in other fields. */
  html: string;
  sequencecheck?: number;
  state?: string;
  /** The state as people read it. */
  status?: string;
  flagged?: boolean;
  mark?: string;
  maxmark?: number;
  blockedbyprevious?: boolean;
  number?: number;
  /** What people read as its number. */
  questionnumber?: string;
  /** JSON text. */
  settings?: string;
  parsedSettings?: CoreQuestionSettings | null;
  responsefileareas?: CoreQuestionResponseFileArea[];

  /** New answers, for finding out the state that they lead to. Their names are without prefix. */
  answers?: CoreQuestionAnswerMap;
  /** Answers that are on the device, by names without prefix. */
  localAnswers?: CoreQuestionAnswerMap;

  behaviourButtons?: CoreQuestionBehaviourButton[];
  behaviourCertaintyOptions?: CoreQuestionCertaintyOption[];
  behaviourCertaintySelected?: string;
  behaviourSeenInput?: CoreQuestionHiddenInput;
  feedbackHtml?: string;
  commentHtml?: string;
  infoHtml?: string;
  scriptsCode?: string;
  /** What the question's script is started with, in one of two forms. */
  initObjects?: Record<string, unknown> | null;
  amdArgs?: unknown[] | null;
}

/** A question on the page. Some types use `answers` for something else there. */
export type CoreQuestionShownRecord = Omit<CoreQuestionRecord, 'answers'>;

/** The state that a question has reached on the device. */
export interface CoreQuestionStateRow {
  component: string;
  attemptid: number;
  slot: number;
  componentid: number | null;
  state: string | null;
}

/** A field of a question that was answered on the device. */
export interface CoreQuestionAnswerRow {
  component: string;
  attemptid: number;
  name: string;
  componentid: number | null;
  userid: number | null;
  /** -1 when the name tells none. */
  questionslot: number;
  value: string | null;
  /** In seconds. */
  timemodified: number | null;
}
