import { Translate } from '@/core/singletons';
import type {
  AddonModLessonFinishRetakeResponse,
  AddonModLessonGetAccessInformationWSResponse,
  AddonModLessonLessonWSData,
  AddonModLessonMessage,
  AddonModLessonPossibleJumps,
  AddonModLessonProcessPageWSResponse,
} from '../../types';
import { lessonDisplayTeacherWarning } from './jumps';

const text = (key: string, $a?: unknown): string => Translate.instant(key, $a === undefined ? undefined : { $a });

/** @param params What stands in the text. */
export function addMessage(messages: AddonModLessonMessage[], key: string, params?: unknown): void {
  messages.push({ message: text(key, params) });
}

/** @param withMessage Whether there is a text for it. */
export function addResultValueEolPage(
  result: AddonModLessonFinishRetakeResponse,
  name: string,
  value: unknown,
  withMessage = false,
): void {
  result.data[name] = { name, value, message: withMessage ? text(`addon.mod_lesson.${name}`, value) : '' };
}

/** Adds a warning about what works differently for teachers than for students. */
export function addTimerWarning(messages: AddonModLessonMessage[], { timelimit }: AddonModLessonLessonWSData): void {
  if (timelimit) addMessage(messages, 'addon.mod_lesson.teachertimerwarning');
}

/** Adds a warning about what works differently for teachers than for students. */
export function addJumpWarning(messages: AddonModLessonMessage[], jumps?: AddonModLessonPossibleJumps): void {
  if (!lessonDisplayTeacherWarning(jumps)) return;
  addMessage(messages, 'addon.mod_lesson.teacherjumpwarning', {
    cluster: text('addon.mod_lesson.clusterjump'),
    unseen: text('addon.mod_lesson.unseenpageinbranch'),
  });
}

/** What there is to say after an answer. */
export function getPageProcessMessages(
  lesson: AddonModLessonLessonWSData,
  accessInfo: AddonModLessonGetAccessInformationWSResponse,
  { attemptsremaining = 0 }: AddonModLessonProcessPageWSResponse,
  review: boolean,
  jumps?: AddonModLessonPossibleJumps,
): AddonModLessonMessage[] {
  const messages: AddonModLessonMessage[] = [];
  if (accessInfo.canmanage) {
    addJumpWarning(messages, jumps);
    addTimerWarning(messages, lesson);
  }
  if (attemptsremaining > 0 && lesson.review && !review)
    addMessage(messages, 'addon.mod_lesson.attemptsremaining', attemptsremaining);
  return messages;
}
