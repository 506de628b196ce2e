/*
 * Plays lessons by the picks of `play` and tells the judge which answers and ends of retakes the
 * site may hold. Each call of `answer` adds one entry, and the end of a retake has its own. `end`
 * and `last` outlive a single player, because a call that failed may still have reached the site
 * and the next visit has to reckon with both outcomes. `onSite` turns the demo site's retakes into
 * strings of the same form, so both sides must go on using `describe` and `endAfter`.
 */
import { judge as mark } from '../../../../demo-site/lessons/judge';
import { retakesOf, type SiteRetake } from '../../../../demo-site/lessons/retakes';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { judge } from '@/testing/judge';
import { AddonModLessonIndexComponent } from './components/index/index';
import { AddonModLessonPlayerPage } from './pages/player/player';
import { ADDON_MOD_LESSON_SCHEMAS } from './services/database';
import { AddonModLessonPrefetchHandler } from './services/handlers/prefetch';
import { AddonModLessonSyncCronHandler } from './services/handlers/sync-cron';
import { type Answers, fillIn, Lessons, lessonOnSite, PRACTICE, RIGHT_ANSWERS } from './testing';

const endAfter = (answer: string): string => `the end after "${answer}"`;
/**
 * The spread has to come first, so that these four win over the right answers; the other answers
 * stay right.
 */
const WRONG: Answers = {
  ...RIGHT_ANSWERS,
  Stone: 'False',
  'What pulls': ['towers'],
  'The first guard': 'False',
  Below: 'Nothing',
};

judge('the site has each answer in a lesson once, and each retake that was finished', {
  username: 'aino',
  schemas: ADDON_MOD_LESSON_SCHEMAS,
  syncs: [AddonModLessonSyncCronHandler],
  seeds: [28, 84],
  async begin(play) {
    const cmId = play.pickFrom([Lessons.EVERY_TYPE, Lessons.POINTS, Lessons.ONLINE]);
    const module = await CoreCourse.getModule(cmId, PRACTICE);
    const lesson = lessonOnSite(play.demoSite, cmId);
    const pageOf = (id?: number) => lesson.pages.find((page) => page.id === id)!;
    const describe = (pageId: number, answer: string): string => `${pageOf(pageId).title}: ${answer}`;
    const retakes = (): SiteRetake[] => retakesOf(play.demoSite, lesson).filter(({ user }) => user.username === 'aino');
    // Retakes from before the run, which `onSite` leaves out. They are compared by identity, so
    // `retakesOf` has to hand out the same objects each time.
    const before = retakes();
    /** The end of the retake that is played, or was played last, and what may have been answered last in it. */
    let end = play.add();
    let last = [''];
    // Widens what is accepted and takes nothing away. With last ['A', 'B'], the ends after "A" and
    // after "B" are both added, and the Set drops repeated ones.
    const mayEnd = (): void => {
      end.accepted = [...new Set([...end.accepted, ...last.map(endAfter)])];
    };

    /** Does something that may end the retake. */
    const go = async (player: AddonModLessonPlayerPage, act: () => Promise<unknown>): Promise<void> => {
      // Still the old list after `mayEnd`, which assigns a new array instead of changing this one.
      const { accepted } = end;
      mayEnd();
      play.errors = [];
      await act();
      // An end that is shown is certain, so only ends after `last` remain. Without an end and
      // without errors, the old list returns. After an error the widened list stays, as the site
      // may have finished the retake unnoticed.
      if (player.eolData) end.accepted = last.map(endAfter);
      else if (!play.errors.length) end.accepted = accepted;
    };
    const answer = async (player: AddonModLessonPlayerPage): Promise<void> => {
      const { pageData, questionForm } = player;
      const words = play.write();
      // A pick of 0 gives the wrong answers, two of them with the words just written.
      const answers = play.pick(4) ? RIGHT_ANSWERS : { ...WRONG, 'At the top': words, 'Against it': words };
      const fields = fillIn(pageData!, { ...answers, 'In your own words': words });
      questionForm!.reset();
      questionForm!.patchValue(fields);
      const page = pageOf(pageData!.page!.id);
      // `onSite` reads the stored `useranswer`, so the expected text needs the marked form and not
      // the raw fields.
      const given = describe(page.id, mark(lesson, page, fields as Record<string, string>).useranswer);
      const work = play.add();
      // Until the submission succeeds, the older answer and this one may both be the last: ['A']
      // becomes ['A', 'B'], and ['B'] after success.
      last = [...new Set([...last, given])];
      mayEnd();
      // All tries share one `work`, so that an answer sent again after an error is still expected
      // as a single one.
      do await play.save(work, given, () => player.submitQuestion(new Event('submit')));
      while (play.errors.length && !play.visited.includes('back') && play.pick(3));
      if (!play.errors.length) last = [given];
    };
    const takeLesson = async (player: AddonModLessonPlayerPage): Promise<void> => {
      await go(player, () => player.ngOnInit());
      // The player goes on although an end was accepted before, so what follows may belong to a
      // new retake and needs an entry of its own.
      if (!player.eolData && end.accepted.some(Boolean)) {
        // If it is open whether the old retake ended, its answers may still be the last: ['A']
        // becomes ['A', '']. Otherwise the new one begins with no answer, which is ''.
        last = end.accepted.includes(undefined) ? [...last, ''] : [''];
        end = play.add();
      }
      for (let steps = play.pick(20); steps && !player.eolData && !play.visited.includes('back'); steps--) {
        play.passTime();
        await go(player, async () => {
          const { processData, processDataButtons, question, pageButtons } = player;
          // Comes before the question, because the buttons of a processed answer lead on even
          // while `question` is still set.
          if (processData) await player.changePage(play.pickFrom(processDataButtons).pageId, true);
          else if (question) await answer(player);
          else await player.buttonClicked(play.pickFrom(pageButtons).data);
        });
      }
      play.close(player);
    };
    return {
      start: () => CoreCourseModulePrefetchDelegate.registerHandler(AddonModLessonPrefetchHandler),
      onSite: () =>
        retakes()
          .filter((retake) => !before.includes(retake))
          .flatMap(({ attempts, finished }) => {
            // One answer "P: 1" in a finished retake gives "P: 1" and its end after "P: 1". A
            // retake finished without answers ends after "", which matches the initial `last`.
            const answers = attempts.map(({ pageid, useranswer }) => describe(pageid, useranswer));
            return finished ? [...answers, endAfter(answers.at(-1) ?? '')] : answers;
          }),
      acts: {
        async take() {
          const index = play.open(AddonModLessonIndexComponent, { module: { ...module }, courseId: PRACTICE });
          index.ngOnInit();
          await play.until(() => !index.showLoading, 'the lesson is shown');
          if (!index.hasActions) return false;
          await index.start(!!play.pick(3));
          if (!play.visited.length) return false;
          // Forgets the way into the player; `takeLesson` stops as soon as 'back' is among the
          // visited.
          play.visited.length = 0;
          await takeLesson(
            play.open(AddonModLessonPlayerPage, {}, { cmId, courseId: PRACTICE, ...play.visitedParams }),
          );
          index.ionViewDidEnter();
          await play.until(() => !index.showLoading, 'the lesson is shown again');
          play.close(index);
          return true;
        },
        async 'start the app with the player'() {
          await takeLesson(play.open(AddonModLessonPlayerPage, {}, { cmId, courseId: PRACTICE }));
        },
      },
    };
  },
});
