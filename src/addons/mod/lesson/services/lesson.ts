import { Injectable } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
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
export class AddonModLessonProvider extends joinParts(() => [
  AddonModLessonReads,
  AddonModLessonWrites,
  AddonModLessonCombined,
  AddonModLessonGrading,
  AddonModLessonProcessing,
  AddonModLessonEnding,
  AddonModLessonPasswords,
  AddonModLessonInvalidation,
  messages,
  answers,
  jumps,
  access,
]) {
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

  readonly addAnswerAndResponseToFeedback = addAnswerAndResponseToFeedback;
}

export const AddonModLesson = makeSingletonProxy(AddonModLessonProvider);
