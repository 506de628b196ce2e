/*
 * Gives `judge` a play in which one user answers surveys, and a way to read what the site holds
 * afterwards. `begin` multiplies one survey of the demo course and pairs each copy with an entry
 * of the play. The act then opens a form, fills it in and sends it. Expected and actual answers
 * both pass through `describe`, so they are compared as the same kind of text.
 */
import { answersOf } from '../../../../demo-site/data/surveys';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { judge } from '@/testing/judge';
import { AddonModSurveyIndexComponent } from './components/index/index';
import { ADDON_MOD_SURVEY_SCHEMA } from './services/database';
import { AddonModSurveyPrefetchHandler } from './services/handlers/prefetch';
import { AddonModSurveySyncCronHandler } from './services/handlers/sync-cron';
import type { AddonModSurveyAnswer } from './types';

const COURSE = 90;
const SURVEY = 9250;
/** A survey is answered only once, so the course has several. */
const COUNT = 9;

judge('the site has the answers to each survey, once', {
  username: 'aino',
  schemas: [ADDON_MOD_SURVEY_SCHEMA],
  syncs: [AddonModSurveySyncCronHandler],
  seeds: [1],
  async begin(play) {
    const { demoSite } = play;
    const { module, section } = demoSite.module(SURVEY);
    // `number` runs from 1 to 8, so a module with id 9250 gets copies 925001 to 925008, nine
    // surveys with the original. The copies have to be in the section before it is filtered below.
    for (let number = 1; number < COUNT; number++)
      section.modules.push({ ...module, id: module.id * 100 + number, instance: module.instance * 100 + number });
    const modules = section.modules.filter(({ modname }) => modname === 'survey');
    const surveys = await Promise.all(
      modules.map(async ({ id }) => ({ module: await CoreCourse.getModule(id, COURSE), answers: play.add() })),
    );

    return {
      start: () => CoreCourseModulePrefetchDelegate.registerHandler(AddonModSurveyPrefetchHandler),
      // A survey for which `describe` gives undefined adds nothing to the list, as `flatMap` drops
      // the empty array.
      onSite: () => modules.flatMap(({ instance }) => describe(answersOf(demoSite, 'aino', instance)) ?? []),
      acts: {
        async answer() {
          const { module, answers } = play.pickFrom(surveys);
          const page = play.open(AddonModSurveyIndexComponent, { module: { ...module }, courseId: COURSE });
          page.showLoading = true;
          page.ngOnInit();
          await play.until(() => !page.showLoading, 'the survey is shown');
          if (page.isOpen) play.expect(answers, undefined, 'a survey that can be answered');
          if (!page.isOpen || !page.questions.length) return false;

          // Headings have no name and are skipped. Type 0 is falsy and gets a written text, any
          // other type the option '1'.
          for (const { name, type } of page.questions) if (name) page.answers[name] = type ? '1' : play.write();
          const given = Object.entries(page.answers).map(([key, value]) => ({ key, value }));
          await play.save(answers, describe(given), () => page.submit());
          if (page.isOpen) play.expect(answers, undefined, 'the form after it was sent');
          play.close(page);
          return true;
        },
      },
    };
  },
});

const describe = (answers?: AddonModSurveyAnswer[]): string | undefined =>
  answers?.map(({ key, value }) => `${key}=${value}`).join();
