import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';

/** The component to which the lesson's stored answers, files and sync blocks belong. */
export const ADDON_MOD_LESSON_COMPONENT = 'qzaModLesson';

/** First part of the path of the lesson's pages. */
export const ADDON_MOD_LESSON_PAGE_NAME = 'mod_lesson';

/** By which a site switches the lesson off. */
export const ADDON_MOD_LESSON_FEATURE_NAME = 'CoreCourseModuleDelegate_AddonModLesson';

/** Told when the site was sent something: a retake was launched or finished, or a page answered. */
export const ADDON_MOD_LESSON_DATA_SENT_EVENT = 'addon_mod_lesson_data_sent';

/** Told when a retake made offline was sent in the background. */
export const ADDON_MOD_LESSON_AUTO_SYNCED = 'addon_mod_lesson_autom_synced';

/** Time after which a lesson is due to be synced again, in milliseconds. */
export const ADDON_MOD_LESSON_SYNC_INTERVAL = 300000;

export const ADDON_MOD_LESSON_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModLesson',
  modName: 'lesson',
  component: ADDON_MOD_LESSON_COMPONENT,
  updatesNames: /^configuration$|^.*files$|^grades$|^gradeitems$|^pages$|^answers$|^questionattempts$|^pagesviewed$/,
};

/** Why somebody can't enter a lesson. There are others, which are treated alike. */
export const AddonModLessonPreventReasons = {
  NOT_OPEN: 'lessonopen',
  CLOSED: 'lessonclosed',
  PASSWORD: 'passwordprotectedlesson',
  NO_RETAKE: 'noretake',
};

/** Where an answer leads, beside the ids of pages, which are positive. */
export enum AddonModLessonJumps {
  THIS_PAGE = 0,
  NEXT_PAGE = -1,
  /** Also stands for the page at the end, which has no id. */
  END_OF_LESSON = -9,
  /** A question within a branch that the user has not seen. */
  UNSEEN_BRANCH_PAGE = -50,
  RANDOM_PAGE = -60,
  RANDOM_BRANCH = -70,
  /** A question within a cluster that the user has not seen. */
  CLUSTER = -80,
}

/** The `type` of a page. */
export enum AddonModLessonPageTypes {
  QUESTION = 0,
  STRUCTURE = 1,
}

/** The `qtype` of a page. */
export enum AddonModLessonPageSubtypes {
  SHORT_ANSWER = 1,
  TRUE_FALSE = 2,
  MULTICHOICE = 3,
  MATCHING = 5,
  NUMERICAL = 8,
  ESSAY = 10,
  /** A content page with buttons. */
  BRANCH_TABLE = 20,
  END_OF_BRANCH = 21,
  CLUSTER = 30,
  END_OF_CLUSTER = 31,
}

/** Stands between the answers, and the responses, to a question that takes several. */
export const ADDON_MOD_LESSON_MULTIANSWER_DELIMITER = '@^#|';

/** The text of an answer that stands for all answers which the author has not foreseen. */
export const ADDON_MOD_LESSON_OTHER_ANSWERS = '@#wronganswer#@';

/** How sites name the format of a text that is no HTML. */
export const ADDON_MOD_LESSON_PLAIN_TEXT = 2;
