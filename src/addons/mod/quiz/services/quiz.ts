import { Injectable } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
import { makeSingletonProxy } from '@/core/singletons';
import {
  ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT,
  ADDON_MOD_QUIZ_COMPONENT,
  ADDON_MOD_QUIZ_SHOW_TIME_BEFORE_DEADLINE,
  AddonModQuizAttemptStates,
  AddonModQuizGradeMethods,
  AddonModQuizMarksDisplay,
} from '../constants';
import type { AddonModQuizQuizWSData } from '../types';
import { AddonModQuizOffline } from './quiz-offline';
import * as cacheKeys from './quiz/cache-keys';
import * as grades from './quiz/grades';
import { AddonModQuizInvalidation } from './quiz/invalidation';
import * as pages from './quiz/pages';
import { AddonModQuizReads } from './quiz/reads';
import * as states from './quiz/states';
import * as support from './quiz/support';
import { AddonModQuizWrites } from './quiz/writes';

/**
 * Quizzes and the attempts at them: what the site knows, what it is told, and the rules about states, grades and pages.
 * The parts in `quiz/` do the work.
 */
@Injectable({ providedIn: 'root' })
export class AddonModQuizProvider extends joinParts(() => [
  AddonModQuizReads,
  AddonModQuizWrites,
  AddonModQuizInvalidation,
  states,
  support,
  grades,
  pages,
  cacheKeys,
]) {
  static readonly COMPONENT = ADDON_MOD_QUIZ_COMPONENT;
  static readonly ATTEMPT_FINISHED_EVENT = ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT;
  static readonly QUIZ_SHOW_TIME_BEFORE_DEADLINE = ADDON_MOD_QUIZ_SHOW_TIME_BEFORE_DEADLINE;
  static readonly GRADEHIGHEST = AddonModQuizGradeMethods.HIGHEST_GRADE;
  static readonly GRADEAVERAGE = AddonModQuizGradeMethods.AVERAGE_GRADE;
  static readonly ATTEMPTFIRST = AddonModQuizGradeMethods.FIRST_ATTEMPT;
  static readonly ATTEMPTLAST = AddonModQuizGradeMethods.LAST_ATTEMPT;
  static readonly QUESTION_OPTIONS_MAX_ONLY = AddonModQuizMarksDisplay.MAX_ONLY;
  static readonly QUESTION_OPTIONS_MARK_AND_MAX = AddonModQuizMarksDisplay.MARK_AND_MAX;
  static readonly ATTEMPT_IN_PROGRESS = AddonModQuizAttemptStates.IN_PROGRESS;
  static readonly ATTEMPT_OVERDUE = AddonModQuizAttemptStates.OVERDUE;
  static readonly ATTEMPT_FINISHED = AddonModQuizAttemptStates.FINISHED;
  static readonly ATTEMPT_ABANDONED = AddonModQuizAttemptStates.ABANDONED;

  /** Whether the user has finished an attempt on this device, and the site doesn't know. */
  async isAttemptFinishedOffline(attemptId: number, siteId?: string): Promise<boolean> {
    const attempt = await AddonModQuizOffline.getAttemptById(attemptId, siteId).catch(() => undefined);
    return !!attempt?.finished;
  }

  /** Whether there are answers on this device that belong to an attempt that still goes on. */
  async isLastAttemptOfflineUnfinished(
    { id }: Pick<AddonModQuizQuizWSData, 'id'>,
    siteId?: string,
    userId?: number,
  ): Promise<boolean> {
    const attempt = (await AddonModQuizOffline.getQuizAttempts(id, siteId, userId).catch(() => [])).at(-1);
    return !!attempt && !attempt.finished;
  }
}

export const AddonModQuiz = makeSingletonProxy(AddonModQuizProvider);
