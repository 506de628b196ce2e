import { inject, Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import {
  ADDON_MOD_LESSON_COMPONENT,
  ADDON_MOD_LESSON_DATA_SENT_EVENT,
  ADDON_MOD_LESSON_MULTIANSWER_DELIMITER,
  ADDON_MOD_LESSON_OTHER_ANSWERS,
  AddonModLessonJumps,
  AddonModLessonPageSubtypes,
  AddonModLessonPageTypes,
} from '../constants';
import * as access from './lesson/access';
import * as answers from './lesson/answers';
import { AddonModLessonCombined } from './lesson/combined';
import { AddonModLessonEnding } from './lesson/ending';
import { addAnswerAndResponseToFeedback } from './lesson/feedback';
import { AddonModLessonGrading } from './lesson/grading';
import { AddonModLessonInvalidation } from './lesson/invalidation';
import * as jumps from './lesson/jumps';
import * as messages from './lesson/messages';
import { AddonModLessonPasswords } from './lesson/passwords';
import { AddonModLessonProcessing } from './lesson/processing';
import { AddonModLessonReads } from './lesson/reads';
import { AddonModLessonWrites } from './lesson/writes';

/**
 * Lessons and what people do in them: what the site knows, what it is told, and its rules, by which the device does the
 * same offline. The parts in `lesson/` do the work.
 */
@Injectable({ providedIn: 'root' })
export class AddonModLessonProvider {
  static readonly COMPONENT = ADDON_MOD_LESSON_COMPONENT;
  static readonly DATA_SENT_EVENT = ADDON_MOD_LESSON_DATA_SENT_EVENT;

  static readonly LESSON_THISPAGE = AddonModLessonJumps.THIS_PAGE;
  /** Next unseen page. Only for scripts of sites: the app can't tell it from the id of a page. */
  static readonly LESSON_UNSEENPAGE = 1;
  /** Next unanswered page. As above. */
  static readonly LESSON_UNANSWEREDPAGE = 2;
  static readonly LESSON_NEXTPAGE = AddonModLessonJumps.NEXT_PAGE;
  static readonly LESSON_EOL = AddonModLessonJumps.END_OF_LESSON;
  static readonly LESSON_UNSEENBRANCHPAGE = AddonModLessonJumps.UNSEEN_BRANCH_PAGE;
  static readonly LESSON_RANDOMPAGE = AddonModLessonJumps.RANDOM_PAGE;
  static readonly LESSON_RANDOMBRANCH = AddonModLessonJumps.RANDOM_BRANCH;
  static readonly LESSON_CLUSTERJUMP = AddonModLessonJumps.CLUSTER;

  static readonly TYPE_QUESTION = AddonModLessonPageTypes.QUESTION;
  static readonly TYPE_STRUCTURE = AddonModLessonPageTypes.STRUCTURE;
  static readonly LESSON_PAGE_SHORTANSWER = AddonModLessonPageSubtypes.SHORT_ANSWER;
  static readonly LESSON_PAGE_TRUEFALSE = AddonModLessonPageSubtypes.TRUE_FALSE;
  static readonly LESSON_PAGE_MULTICHOICE = AddonModLessonPageSubtypes.MULTICHOICE;
  static readonly LESSON_PAGE_MATCHING = AddonModLessonPageSubtypes.MATCHING;
  static readonly LESSON_PAGE_NUMERICAL = AddonModLessonPageSubtypes.NUMERICAL;
  static readonly LESSON_PAGE_ESSAY = AddonModLessonPageSubtypes.ESSAY;
  static readonly LESSON_PAGE_BRANCHTABLE = AddonModLessonPageSubtypes.BRANCH_TABLE;
  static readonly LESSON_PAGE_ENDOFBRANCH = AddonModLessonPageSubtypes.END_OF_BRANCH;
  static readonly LESSON_PAGE_CLUSTER = AddonModLessonPageSubtypes.CLUSTER;
  static readonly LESSON_PAGE_ENDOFCLUSTER = AddonModLessonPageSubtypes.END_OF_CLUSTER;

  static readonly MULTIANSWER_DELIMITER = ADDON_MOD_LESSON_MULTIANSWER_DELIMITER;
  static readonly LESSON_OTHER_ANSWERS = ADDON_MOD_LESSON_OTHER_ANSWERS;

  private readonly reads = inject(AddonModLessonReads);
  private readonly writes = inject(AddonModLessonWrites);
  private readonly combined = inject(AddonModLessonCombined);
  private readonly grading = inject(AddonModLessonGrading);
  private readonly processing = inject(AddonModLessonProcessing);
  private readonly ending = inject(AddonModLessonEnding);
  private readonly passwords = inject(AddonModLessonPasswords);
  private readonly invalidation = inject(AddonModLessonInvalidation);

  // What the site knows.
  readonly getLesson = this.reads.getLesson.bind(this.reads);
  readonly getLessonById = this.reads.getLessonById.bind(this.reads);
  readonly getLessonByField = this.reads.getLessonByField.bind(this.reads);
  readonly getAccessInformation = this.reads.getAccessInformation.bind(this.reads);
  readonly getLessonWithPassword = this.reads.getLessonWithPassword.bind(this.reads);
  readonly getPages = this.reads.getPages.bind(this.reads);
  readonly getPagesPossibleJumps = this.reads.getPagesPossibleJumps.bind(this.reads);
  readonly getContentPagesViewedOnline = this.reads.getContentPagesViewedOnline.bind(this.reads);
  readonly getQuestionsAttemptsOnline = this.reads.getQuestionsAttemptsOnline.bind(this.reads);
  readonly getRetakesOverview = this.reads.getRetakesOverview.bind(this.reads);
  readonly getTimers = this.reads.getTimers.bind(this.reads);
  readonly getUserRetake = this.reads.getUserRetake.bind(this.reads);

  // What the site is told.
  readonly launchRetake = this.writes.launchRetake.bind(this.writes);
  readonly processPageOnline = this.writes.processPageOnline.bind(this.writes);
  readonly finishRetakeOnline = this.writes.finishRetakeOnline.bind(this.writes);
  readonly logViewLesson = this.writes.logViewLesson.bind(this.writes);

  // What the site and the device know together.
  readonly getContentPagesViewed = this.combined.getContentPagesViewed.bind(this.combined);
  readonly getContentPagesViewedIds = this.combined.getContentPagesViewedIds.bind(this.combined);
  readonly getLastContentPageViewed = this.combined.getLastContentPageViewed.bind(this.combined);
  readonly getQuestionsAttempts = this.combined.getQuestionsAttempts.bind(this.combined);
  readonly getPagesIdsWithQuestionAttempts = this.combined.getPagesIdsWithQuestionAttempts.bind(this.combined);
  readonly getLastPageSeen = this.combined.getLastPageSeen.bind(this.combined);
  readonly getPageAnswers = this.combined.getPageAnswers.bind(this.combined);
  readonly getPagesAnswers = this.combined.getPagesAnswers.bind(this.combined);

  // Pages and answers.
  readonly getPageData = this.processing.getPageData.bind(this.processing);
  readonly processPage = this.processing.processPage.bind(this.processing);
  readonly recordAttempt = this.processing.recordAttempt.bind(this.processing);
  readonly getPageViewMessages = this.processing.getPageViewMessages.bind(this.processing);
  readonly getPageProcessMessages = messages.getPageProcessMessages;
  readonly checkAnswer = answers.checkAnswer;
  readonly getUsedAnswersMultichoice = answers.getUsedAnswersMultichoice;
  readonly getUserResponseMultichoice = answers.getUserResponseMultichoice;
  readonly getUserResponseMatching = answers.getUserResponseMatching;
  readonly addAnswerAndResponseToFeedback = addAnswerAndResponseToFeedback;

  // Jumps.
  readonly createPagesIndex = jumps.createPagesIndex;
  readonly getSubpagesOf = jumps.getSubpagesOf;
  readonly validPageAndView = jumps.validPageAndView;
  readonly jumptoIsCorrect = jumps.jumptoIsCorrect;
  readonly isAnswerCorrect = jumps.isAnswerCorrect;
  readonly getNewPageId = jumps.getNewPageId;
  readonly lessonDisplayTeacherWarning = jumps.lessonDisplayTeacherWarning;

  // Grades and the end.
  readonly lessonGrade = this.grading.lessonGrade.bind(this.grading);
  readonly getOngoingScoreMessage = this.grading.getOngoingScoreMessage.bind(this.grading);
  readonly calculateProgress = this.grading.calculateProgress.bind(this.grading);
  readonly finishRetake = this.ending.finishRetake.bind(this.ending);
  readonly finishRetakeOffline = this.ending.finishRetakeOffline.bind(this.ending);
  readonly processEolPage = this.ending.processEolPage.bind(this.ending);
  readonly addMessage = messages.addMessage;
  readonly addResultValueEolPage = messages.addResultValueEolPage;

  // Who may enter.
  readonly storePassword = this.passwords.storePassword.bind(this.passwords);
  readonly getStoredPassword = this.passwords.getStoredPassword.bind(this.passwords);
  readonly removeStoredPassword = this.passwords.removeStoredPassword.bind(this.passwords);
  readonly getPreventAccessReason = access.getPreventAccessReason;
  readonly isPasswordProtected = access.isPasswordProtected;
  readonly isLessonOffline = access.isLessonOffline;
  readonly leftDuringTimed = access.leftDuringTimed;
  readonly isQuestionPage = access.isQuestionPage;
  readonly answerPageIsContent = access.answerPageIsContent;
  readonly answerPageIsQuestion = access.answerPageIsQuestion;

  // What is to be read from the site again.
  readonly invalidateAccessInformation = this.invalidation.invalidateAccessInformation.bind(this.invalidation);
  readonly invalidateContentPagesViewed = this.invalidation.invalidateContentPagesViewed.bind(this.invalidation);
  readonly invalidateContentPagesViewedForRetake = this.invalidation.invalidateContentPagesViewedForRetake.bind(
    this.invalidation,
  );
  readonly invalidateLessonData = this.invalidation.invalidateLessonData.bind(this.invalidation);
  readonly invalidateLessonWithPassword = this.invalidation.invalidateLessonWithPassword.bind(this.invalidation);
  readonly invalidatePageData = this.invalidation.invalidatePageData.bind(this.invalidation);
  readonly invalidatePageDataForPage = this.invalidation.invalidatePageDataForPage.bind(this.invalidation);
  readonly invalidatePages = this.invalidation.invalidatePages.bind(this.invalidation);
  readonly invalidatePagesPossibleJumps = this.invalidation.invalidatePagesPossibleJumps.bind(this.invalidation);
  readonly invalidateQuestionsAttempts = this.invalidation.invalidateQuestionsAttempts.bind(this.invalidation);
  readonly invalidateQuestionsAttemptsForRetake = this.invalidation.invalidateQuestionsAttemptsForRetake.bind(
    this.invalidation,
  );
  readonly invalidateRetakesOverview = this.invalidation.invalidateRetakesOverview.bind(this.invalidation);
  readonly invalidateRetakesOverviewForGroup = this.invalidation.invalidateRetakesOverviewForGroup.bind(
    this.invalidation,
  );
  readonly invalidateTimers = this.invalidation.invalidateTimers.bind(this.invalidation);
  readonly invalidateTimersForUser = this.invalidation.invalidateTimersForUser.bind(this.invalidation);
  readonly invalidateUserRetake = this.invalidation.invalidateUserRetake.bind(this.invalidation);
  readonly invalidateUserRetakesForLesson = this.invalidation.invalidateUserRetakesForLesson.bind(this.invalidation);
  readonly invalidateUserRetakesForUser = this.invalidation.invalidateUserRetakesForUser.bind(this.invalidation);
}

export const AddonModLesson = makeSingletonProxy(AddonModLessonProvider);
