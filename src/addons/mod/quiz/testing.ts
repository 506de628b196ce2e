import type { DemoSite } from '../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { QUESTION_SCHEMA } from '@/core/features/question/services/database';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { useLoggedInSite } from '@/testing/demo-site';
import { ADDON_MOD_QUIZ_SCHEMAS } from './services/database';
import type { AddonModQuizAnswers } from './types';

/** The course with quizzes of every kind, and some of them by the ids of their course modules. */
export const PRACTICE = 90;
export const Quizzes = {
  SEVERAL_PAGES: 9081,
  FORWARD: 9082,
  OFFLINE: 9083,
  TIMED: 9085,
  PASSWORD: 9086,
  EVERY_TYPE: 9088,
};

export const QUIZ_TEST_SCHEMAS = [...COURSE_SCHEMAS, QUESTION_SCHEMA, ...ADDON_MOD_QUIZ_SCHEMAS];

/** Gives the test a site with a student logged in, and the tables for quizzes. */
export function useQuizzes(username = 'aino'): Promise<{ demoSite: DemoSite; site: CoreSite }> {
  return useLoggedInSite(username, { schemas: QUIZ_TEST_SCHEMAS });
}

/** Answers every field of questions, of whatever type. */
export function fillIn(questions: CoreQuestionRecord[]): AddonModQuizAnswers {
  const html = questions.map((question) => question.html).join('');
  const form = CoreDomUtils.convertToElement(`<form>${html}</form>`).querySelector('form')!;
  for (const field of form.querySelectorAll<HTMLInputElement>('input:not([type="hidden"], [value="-1"])'))
    Object.assign(field, { checked: true, ...(field.type === 'text' && { value: '7' }) });
  for (const essay of form.querySelectorAll('textarea')) essay.value = '<p>7<br />8</p>\n<p><b>9</b> &amp; 10</p>';
  for (const list of form.querySelectorAll('select')) list.selectedIndex = 1;
  // what is dragged ends in hidden fields
  for (const field of form.querySelectorAll<HTMLInputElement>('[name$="_p1"], [name$="_c1"]')) field.value = '1';
  return CoreQuestionHelper.getAnswersFromForm(form);
}
