import { TestBed } from '@angular/core/testing';
import { afterEach, expect, test, vi } from 'vitest';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreUtils } from '@/core/services/utils';
import { AddonModQuizPlayedAttempt } from '../../classes/played-attempt';
import { ADDON_MOD_QUIZ_COMPONENT } from '../../constants';
import { AddonModQuiz, AddonModQuizProvider } from '../../services/quiz';
import { PRACTICE, Quizzes, useQuizzes } from '../../testing';
import { AddonModQuizAnswerForm } from './answer-form';

afterEach(() => { vi.useRealTimers(); });

test('what is saved in the background never replaces what was written later', async () => {
  const { site } = await useQuizzes();
  const preflightData = { confirmdatasaved: '1' };
  const quiz = { ...await AddonModQuiz.getQuiz(PRACTICE, Quizzes.OFFLINE), autosaveperiod: 1 };
  const played = new AddonModQuizPlayedAttempt(quiz, await AddonModQuiz.startAttempt(quiz.id, preflightData), preflightData, true);
  const { questions } = await played.readPage(0);
  const name = `q${played.attempt.uniqueid}:1_answer`;
  const page = document.createElement('div');
  const form = new AddonModQuizAnswerForm(page, site.getId(), () => undefined);
  page.innerHTML = `<form name="${form.name}"><input name="${name}"></form>`;
  const write = (text: string): void => { page.querySelector('input')!.value = text; };

  const provider = TestBed.inject(AddonModQuizProvider);
  const save = provider.saveAttempt.bind(provider);
  const isSlow = new CorePromisedValue<void>();
  const inBackground = vi.spyOn(provider, 'saveAttempt').mockImplementationOnce(async (...params) => {
    await isSlow;
    await save(...params);
  });
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval', 'clearTimeout', 'clearInterval'] });
  form.show(played, questions);
  await vi.advanceTimersByTimeAsync(3000);
  write('top');
  await vi.advanceTimersByTimeAsync(7000);
  expect(inBackground).toHaveBeenCalledTimes(1);
  vi.useRealTimers();

  write('bottom');
  const saved = form.save();
  await Promise.race([saved, CoreUtils.wait(500)]); // one that doesn't wait for the other is over by now
  isSlow.resolve();
  await saved;
  await inBackground.mock.results[0].value;
  await form.close();
  expect(await CoreQuestion.getAnswer(ADDON_MOD_QUIZ_COMPONENT, played.attempt.id, name)).toMatchObject({ value: 'bottom' });
});
