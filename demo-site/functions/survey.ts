/*
 * Answers the survey calls from one fixed question list and from the answers kept per site,
 * username and survey id. A submission passes the activity check, then the check for earlier
 * answers, and is then saved; the same lookup of earlier answers decides `surveydone` in the
 * course listing.
 */
import { byCourses, enterActivity, view } from '../activities';
import { setCompletion } from '../data/completion';
import { answersOf, saveAnswers, SURVEY_QUESTIONS } from '../data/surveys';
import { type SiteFunctions, siteFunction } from '../function';
import { int, listOf, recordOf, text } from '../parameters';
import { SiteRefusal } from '../refusal';

export const survey: SiteFunctions = {
  mod_survey_get_surveys_by_courses: byCourses('survey', 'surveys', ({ instance }, { site, user }) => ({
    template: 1,
    days: 0,
    questions: '',
    surveydone: !!answersOf(site, user.username, instance),
  })),

  mod_survey_get_questions: siteFunction({ surveyid: int }, ({ surveyid }, context) => {
    enterActivity('survey', surveyid, context);
    return { questions: SURVEY_QUESTIONS, warnings: [] };
  }),

  mod_survey_submit_answers: siteFunction(
    { surveyid: int, answers: listOf(recordOf({ key: text, value: text })) },
    (params, context) => {
      const { module } = enterActivity('survey', params.surveyid, context);
      const { site, user } = context;
      if (answersOf(site, user.username, params.surveyid))
        throw new SiteRefusal('alreadysubmitted', "You've already submitted this survey");
      // Nothing is saved for an empty list, so the user can still submit the survey later.
      if (!params.answers.length) return { status: false, warnings: [] };
      saveAnswers(site, user.username, params.surveyid, params.answers);
      // Manual completion is left to the user, while another completion mode is fulfilled by
      // submitting.
      if (module.completion && module.completion !== 'manual') setCompletion(site, user, module, true);
      return { status: true, warnings: [] };
    },
  ),

  mod_survey_view_survey: view('survey', 'surveyid'),
};
