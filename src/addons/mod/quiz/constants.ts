import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';

/** The component to which the quiz's stored answers, files and sync blocks belong. */
export const ADDON_MOD_QUIZ_COMPONENT = 'qzaModQuiz';

/** First part of the path of the quiz's pages. */
export const ADDON_MOD_QUIZ_PAGE_NAME = 'mod_quiz';

/** By which a site switches the quiz off. */
export const ADDON_MOD_QUIZ_FEATURE_NAME = 'CoreCourseModuleDelegate_AddonModQuiz';

/** Told when the user has finished an attempt. */
export const ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT = 'addon_mod_quiz_attempt_finished';

/** Told when attempts made offline were sent in the background. */
export const ADDON_MOD_QUIZ_AUTO_SYNCED = 'addon_mod_quiz_autom_synced';

/** Time after which a quiz is due to be synced again, in milliseconds. */
export const ADDON_MOD_QUIZ_SYNC_INTERVAL = 300000;

/** The time left shows this many seconds before a quiz closes. */
export const ADDON_MOD_QUIZ_SHOW_TIME_BEFORE_DEADLINE = 3600;

/** Stands for the summary in the player, and for all questions at once in the review. */
export const ADDON_MOD_QUIZ_NO_PAGE = -1;

export const ADDON_MOD_QUIZ_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModQuiz',
  modName: 'quiz',
  component: ADDON_MOD_QUIZ_COMPONENT,
  updatesNames: /^configuration$|^.*files$|^grades$|^gradeitems$|^questions$|^attempts$/,
};

/** How far an attempt is. The last two count as finished. */
export enum AddonModQuizAttemptStates {
  IN_PROGRESS = 'inprogress',
  OVERDUE = 'overdue',
  FINISHED = 'finished',
  ABANDONED = 'abandoned',
}

/** Which attempts make the grade of a quiz. */
export enum AddonModQuizGradeMethods {
  HIGHEST_GRADE = 1,
  AVERAGE_GRADE = 2,
  FIRST_ATTEMPT = 3,
  LAST_ATTEMPT = 4,
}

/** How much of the marks a review shows. */
export enum AddonModQuizMarksDisplay {
  MAX_ONLY = 1,
  MARK_AND_MAX = 2,
}
