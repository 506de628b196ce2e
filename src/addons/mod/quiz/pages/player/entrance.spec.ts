import { expect, test } from 'vitest';
import { AddonModQuizPlayedAttempt } from '../../classes/played-attempt';
import { AddonModQuiz } from '../../services/quiz';
import { PRACTICE, Quizzes, useQuizzes } from '../../testing';
import { AddonModQuizEntrance } from './entrance';

test('an attempt that has begun without an answer is gone on with', async () => {
  const { demoSite, site } = await useQuizzes();
  const entrance = new AddonModQuizEntrance(PRACTICE, Quizzes.SEVERAL_PAGES, site.getId());
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  const before = await AddonModQuiz.getUserAttempts(quiz.id);
  demoSite.breaksAfter = 'mod_quiz_start_attempt';
  await expect(entrance.enter()).rejects.toThrow();
  demoSite.offline = false;
  const played = await entrance.enter();
  const after = await AddonModQuiz.getUserAttempts(quiz.id, played!.options);
  expect([played!.attempt.id, after.length]).toEqual([after.at(-1)!.id, before.length + 1]);
  entrance.leave();
});

test('who comes back to an attempt that is over learns so, and begins no other by that', async () => {
  const { site } = await useQuizzes();
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  const attempt = await AddonModQuiz.startAttempt(quiz.id, {});
  const played = new AddonModQuizPlayedAttempt(quiz, attempt, {}, false);
  await played.readSummary();
  await played.keep({ [`q${attempt.uniqueid}:1_answer`]: 'top' });
  await played.save({}, true);
  const before = await AddonModQuiz.getUserAttempts(quiz.id, played.options);
  const entrance = new AddonModQuizEntrance(PRACTICE, Quizzes.SEVERAL_PAGES, site.getId());
  await expect(entrance.enter()).rejects.toThrow('finished');
  expect(await AddonModQuiz.getUserAttempts(quiz.id, played.options)).toHaveLength(before.length);
  expect((await entrance.enter())!.attempt.id).toBeGreaterThan(attempt.id);
  entrance.leave();
});
