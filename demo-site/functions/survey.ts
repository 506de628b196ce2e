import { byCourses, enterActivity, view } from '../activities';
import { setCompletion } from '../data/completion';
import { SURVEY_QUESTIONS } from '../data/surveys';
import type { SiteUser } from '../data/users';
import { type SiteFunctions, siteFunction } from '../function';
import { int, listOf, recordOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';

/** Answers by "user id:survey id". */
const answers = (): Map<string, object> => new Map();
const keyOf = (user: SiteUser, surveyId: number): string => `${user.id}:${surveyId}`;

export const survey: SiteFunctions = {
  mod_survey_get_surveys_by_courses: byCourses('survey', 'surveys', ({ instance }, { site, user }) => ({
    template: 1,
    days: 0,
    questions: '',
    surveydone: site.state(answers).has(keyOf(user, instance)),
  })),

  mod_survey_get_questions: siteFunction({ surveyid: int }, ({ surveyid }, context) => {
    enterActivity('survey', surveyid, context);
    return { questions: SURVEY_QUESTIONS, warnings: [] };
  }),

  mod_survey_submit_answers: siteFunction(
    { surveyid: int, answers: listOf(recordOf({ key: text, value: text })) },
    (params, context) => {
      const { module } = enterActivity('survey', params.surveyid, context);
      const all = context.site.state(answers);
      const key = keyOf(context.user, params.surveyid);
      if (all.has(key)) throw new SiteRefusal('alreadysubmitted', "You've already submitted this survey");
      if (!params.answers.length) return { status: false, warnings: [] };
      all.set(key, params.answers);
      if (module.completion && module.completion !== 'manual') setCompletion(context.site, context.user, module, true);
      return { status: true, warnings: [] };
    },
  ),

  mod_survey_view_survey: view('survey', 'surveyid'),
};
