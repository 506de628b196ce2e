import { FormGroup } from '@angular/forms';
import { findLesson, type SiteLesson } from '../../../../demo-site/lessons/lessons';
import type { DemoSite } from '../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { useLoggedInSite } from '@/testing/demo-site';
import type { AddonModLessonPlayerSession } from './classes/player-session';
import { ADDON_MOD_LESSON_SCHEMAS } from './services/database';
import { AddonModLessonHelper } from './services/lesson-helper';
import type {
  AddonModLessonFinishRetakeResponse,
  AddonModLessonFormData,
  AddonModLessonGetPageDataWSResponse,
} from './types';

/** The course with lessons of every kind, and some of them by the ids of their course modules. */
export const PRACTICE = 90;
export const Lessons = {
  EVERY_TYPE: 9120,
  POINTS: 9121,
  PASSWORD: 9122,
  TIMED: 9123,
  ONCE: 9124,
  DEPENDENT: 9125,
  CLOSED: 9126,
  MENU: 9127,
  ONLINE: 9129,
};

export const LESSON_TEST_SCHEMAS = [...COURSE_SCHEMAS, USER_SITE_SCHEMA, ...ADDON_MOD_LESSON_SCHEMAS];

/** Gives the test a site with a student logged in, and the tables for lessons. */
export function useLessons(username = 'aino'): Promise<{ demoSite: DemoSite; site: CoreSite }> {
  return useLoggedInSite(username, { schemas: LESSON_TEST_SCHEMAS });
}

/** What the site holds of a lesson, to change its rules. */
export const lessonOnSite = (demoSite: DemoSite, cmId: number): SiteLesson =>
  findLesson(demoSite, ({ id }) => id === cmId);

/**
 * What somebody does at the pages of a lesson, by title: presses a button, types a text, or chooses what contains these
 * texts.
 */
export type Answers = Record<string, string | string[] | Record<string, string> | undefined>;

export const RIGHT_ANSWERS: Answers = {
  Stone: 'True',
  'At the top': 'keystone',
  'The longest': 'suspension',
  'What pulls': ['cable', 'hangers'],
  'Half of it': '20',
  'Who is who': { Deck: 'carries the cars', Pier: 'stands in the water', Cable: 'pulls' },
  'The first guard': 'True',
  'The second guard': 'True',
  Below: 'It is pulled',
  'Against it': 'steel',
  Counting: '12',
};

/** Fills in the form of a page, as the player does. Without an answer, it presses the first button. */
export function fillIn(pageData: AddonModLessonGetPageDataWSResponse, answers: Answers): AddonModLessonFormData {
  const answer = answers[pageData.page!.title!];
  const form = new FormGroup({});
  const buttons = AddonModLessonHelper.getPageButtonsFromHtml(pageData.pagecontent!);
  if (pageData.page!.type) return (buttons.find(({ content }) => content === answer) ?? buttons[0]).data;

  const question = AddonModLessonHelper.getQuestionFromPageData(form, pageData);
  const { options = [], rows = [], controlName, multi } = question;
  const set = (name: string, value: unknown): void => form.get([name])!.setValue(value);
  if (question.input) set(question.input.name, answer);
  if (question.textarea) set(question.textarea.name, answer);
  for (const { name, value, text } of options) {
    if (multi)
      set(
        name,
        (answer as string[]).some((wanted) => text.includes(wanted)),
      );
    else if (text.includes(answer as string)) set(controlName!, value);
  }
  for (const { name, text } of rows) set(name, (answer as Record<string, string>)[text]);
  return AddonModLessonHelper.prepareQuestionData(question, form.getRawValue());
}

/** Takes a lesson to its end. Answers the titles of the pages on the way, and what is said at the end. */
export async function playLesson(
  session: AddonModLessonPlayerSession,
  answers: Answers[],
): Promise<{ way: string[]; end: AddonModLessonFinishRetakeResponse }> {
  await session.open();
  const way: string[] = [];
  let { pageId } = await session.launch();
  while (pageId > 0) {
    const pageData = await session.readPage(pageId);
    const title = pageData.page!.title!;
    const times = way.filter((seen) => seen === title).length;
    way.push(title);
    if (way.length > 50) throw new Error(`No way out: ${way.join(', ')}`);
    pageId = (await session.processPage(pageData, fillIn(pageData, answers[times] ?? answers.at(-1)!))).newpageid;
  }
  const end = await session.finish();
  session.leave();
  return { way, end };
}
