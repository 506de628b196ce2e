/*
 * Plays a user who answers a feedback in random steps while the connection and the app may fail,
 * and compares what the site has in the end with what was given. Each question of a response is a
 * work, and one more work stands for the end of the response. An act fills in pages and saves the
 * works with the request that carries them; onSite then lists the site's content in the same
 * wording. Both sides must number the responses alike, so beginNext has to follow each response
 * that ends.
 */
import { itemsOf } from '../../../../demo-site/feedbacks/questions';
import { collectAnswers, responsesTo, type SiteAnswers } from '../../../../demo-site/feedbacks/responses';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { judge } from '@/testing/judge';
import type { PlayedWork } from '@/testing/play';
import type { AddonModFeedbackFormItem } from './classes/item-form';
import { getPageItemsResponses } from './classes/page-answers';
import { AddonModFeedbackFormPage } from './pages/form/form';
import { ADDON_MOD_FEEDBACK_SCHEMA } from './services/database';
import { AddonModFeedbackPrefetchHandler } from './services/handlers/prefetch';
import { AddonModFeedbackSyncCronHandler } from './services/handlers/sync-cron';

const COURSE = 90;
/** With three pages and questions that depend on others, and with one page. */
const FEEDBACKS = [9246, 9247];
const USER = 'aino';

judge('the site has each response to a feedback, with the answers that were given last', {
  username: USER,
  schemas: [ADDON_MOD_FEEDBACK_SCHEMA],
  syncs: [AddonModFeedbackSyncCronHandler],
  seeds: [1, 2],
  async begin(play) {
    const { module } = play.demoSite.module(play.pickFrom(FEEDBACKS));
    // Lets one play give several responses, even to the feedback that otherwise takes one. The
    // record is replaced by a copy and not changed in place.
    module.record = { ...module.record, multiple_submit: true };
    const state = responsesTo(play.demoSite, module);

    /** The response that is being written: a work for each question, and one that stands for its end. */
    let number = 0;
    // Keyed by the id of the question and filled by workOf when a question first turns up.
    let works = new Map<number, PlayedWork>();
    /** Those of all earlier responses: the form may begin with what was answered last. */
    const before: [number, PlayedWork][] = [];
    let end = play.add();
    const endOf = (response: number): string => `${response} ended`;
    // The works move to the earlier ones before the map is replaced, so check can still recognise
    // their answers in a new form.
    const beginNext = (): void => {
      number++;
      before.push(...works);
      works = new Map();
      end = play.add();
    };
    const workOf = (id: number): PlayedWork => {
      const work = works.get(id) ?? play.add();
      works.set(id, work);
      return work;
    };
    // Reversed so that index 0 is the response with number 0. filter has made a new array, so the
    // site's own list keeps its order.
    const finished = () => state.finished.filter(({ username }) => username === USER).reverse();

    // An answer on the page must be one that its work accepts. The exception is a work that may
    // still be unsaved: its field may be empty or show an answer from an earlier response.
    const check = (page: AddonModFeedbackFormPage, where: string): void => {
      for (const [id, value] of answersOn(page.items)) {
        const work = workOf(id);
        const isFromBefore =
          !value ||
          before.some(
            ([other, { accepted }]) => other === id && accepted.some((content) => content?.endsWith(`=${value}`)),
          );
        if (!work.accepted.includes(undefined) || !isFromBefore) play.expect(work, describe(number, id, value), where);
      }
    };

    // Every text that was typed in the play, needed for questions that disappear after they were
    // answered.
    const written: string[] = [];
    const fill = (items: AddonModFeedbackFormItem[]): void => {
      for (const item of items) {
        // A required question without a value is filled in each time, since the form would not go
        // on without it. For the others chance decides, so old answers often stay as they are.
        if (!item.hasvalue || (play.pick(2) && (item.value || !item.required))) continue;
        if (item.subtype === 'c') item.choices?.forEach((choice) => (choice.checked = !play.pick(2)));
        else if (item.choices) item.value = 1 + play.pick(3);
        else if (item.typ === 'numeric') item.value = 1 + play.pick(9);
        else written.push(String((item.value = play.write())));
      }
    };

    /** Answers whether the person can go on. */
    const send = async (page: AddonModFeedbackFormPage): Promise<boolean> => {
      // A step back is possible only from the second page on.
      const isBack = page.hasPrevPage && !play.pick(3);
      const { currentPage, hasNextPage } = page;
      fill(page.items);
      play.passTime();
      // Taken after fill and from what the page would send, so untouched answers count as saved
      // again too.
      const changes = answersOn(page.items).map(([id, value]) => [workOf(id), describe(number, id, value)] as const);
      // what was answered to a question that is not shown any more has no meaning
      for (const { id, dependitem } of itemsOf(module.instance))
        if (dependitem && !page.items.some((item) => item.id === id))
          works.get(id)?.accepted.push(undefined, ...['', ...written].map((text) => describe(number, id, text)));

      play.log(`  page ${currentPage}, ${isBack ? 'back' : 'on'}`);
      // Wraps the saves around one call of gotoPage. With works a and b this is save(b, save(a,
      // gotoPage)), so all of them share the fate of a single request. The end joins them only on
      // the way forward from the last page.
      const saveAll = [...changes, ...(isBack || hasNextPage ? [] : [[end, endOf(number)] as const])].reduce(
        (save, [work, content]) =>
          () =>
            play.save(work, content, save),
        () => page.gotoPage(isBack).then(() => true),
      );
      const isSaved = await saveAll();
      if (page.completed && !isSaved) play.fail('was told that saving has failed, but the response is complete');
      // Later answers belong to a new response, so the number must go up before anything else is
      // described.
      if (page.completed) beginNext();
      else if (isSaved) check(page, 'the next page');
      return isSaved && !page.completed;
    };

    return {
      start: () => CoreCourseModulePrefetchDelegate.registerHandler(AddonModFeedbackPrefetchHandler),
      // The response that is still being written comes last. It gets the next index, which is the
      // current number, and no line for its end.
      onSite() {
        const begun = state.unfinished.get(USER);
        return [...finished(), ...(begun ? [begun] : [])].flatMap(({ answers }, index) => [
          ...toList(answers).map(([id, value]) => describe(index, id, value)),
          ...(index < finished().length ? [endOf(index)] : []),
        ]);
      },
      afterCheck() {
        // A first entry that is defined means that the end is known to have been saved, even if
        // the page could not tell so at the time.
        if (end.accepted[0]) beginNext();
      },
      acts: {
        async answer() {
          // nobody knows yet whether the response has ended
          if (end.accepted.length > 1) return false;
          const page = play.open(AddonModFeedbackFormPage, {}, { cmId: module.id, courseId: COURSE });
          await page.ngOnInit();
          if (page.preview || !page.items.length) return false;
          check(page, 'the form');
          // Stops early when send reports that the form has ended or that the page was not saved.
          for (let pages = 1 + play.pick(4); pages && (await send(page)); pages--);
          // Leaves in the order the app does: the page is asked first and closed afterwards.
          await page.canLeave();
          play.close(page);
          return true;
        },
      },
    };
  },
});

const toList = (answers: SiteAnswers): [number, string][] =>
  Object.entries(answers).map(([id, value]) => [Number(id), value]);

/** The answers as the site would store them. */
const answersOn = (items: AddonModFeedbackFormItem[]): [number, string][] =>
  toList(
    collectAnswers(
      Object.entries(getPageItemsResponses(structuredClone(items))).map(([name, value]) => ({
        name,
        value: String(value),
      })),
    ),
  );

/**
 * The remainder is the number of the question within its feedback: response 0, question 1024604
 * and "Rain" give "0: 4=Rain". check relies on the part after the equals sign.
 */
const describe = (response: number, id: number, value: string): string => `${response}: ${id % 100}=${value}`;
