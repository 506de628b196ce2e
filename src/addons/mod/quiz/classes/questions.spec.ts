/*
 * Checks that two separate readers of an essay's HTML, one for the known answers and one for
 * display, agree on the text of a picture answer.
 */
import { expect, test } from 'vitest';
import { readEssay } from '@/core/features/question/classes/display/essay';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { useQuizzes } from '../testing';
import { readAnswers } from './questions';

test('an essay with a picture is known as the page shows it', async () => {
  const { site } = await useQuizzes();
  const picture = `&lt;img src="${site.getURL()}/draftfile.php/5/user/draft/77/arch.png"&gt;`;
  const fileurl = `${site.getURL()}/pluginfile.php/1/question/response_answer/5/arch.png`;
  const question: CoreQuestionRecord = {
    slot: 1,
    type: 'essay',
    html: `<textarea name="q5:1_answer">${picture}</textarea>`,
    parsedSettings: { responseformat: 'editorfilepicker' },
    responsefileareas: [{ area: 'answer', files: [{ filename: 'arch.png', fileurl }] }],
  };
  const known = readAnswers([question]);
  // Sets the question's textarea, which both expectations read; the known answers were taken
  // before this could change the question.
  readEssay(question, CoreDomUtils.convertToElement(question.html), false);
  // Without this, the comparison below would also pass if both texts still had the draftfile
  // address.
  expect(question.textarea?.text).toContain(fileurl);
  expect(known).toEqual({ 'q5:1_answer': question.textarea?.text });
});
