/*
 * Answers the app's calls about choice activities: listing them, describing their options and
 * results, and storing or withdrawing a user's answer. Answers are kept per choice in a map from
 * username to the ids of the chosen options, which every function that needs them gets from
 * answersOf. Reading functions enter the activity and compute their reply from that map and the
 * settings, while submitting and deleting go through enterOpen, which also demands that the choice
 * is open. Submitting judges the request with the same option descriptions that the app is shown.
 */
import type { AddonModChoiceOption, AddonModChoiceResult } from '@/addons/mod/choice/types';
import { byCourses, enterActivity, view } from '../activities';
import { teaches } from '../course-access';
import { answersOf, optionsOf } from '../data/choices';
import { setCompletion } from '../data/completion';
import type { SiteModule } from '../data/courses';
import { timeOf } from '../data/dates';
import { fullName } from '../data/users';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { int, listOf } from '../parameters';
import { SiteRefusal } from '../refusal';
import { pictureUrl } from './user';

const DEFAULTS = {
  publish: true,
  showresults: 1,
  display: 1,
  allowupdate: true,
  allowmultiple: false,
  limitanswers: false,
  showavailable: false,
};

/**
 * A field of the module's record wins over its default. A missing limit stays undefined, so
 * callers default it to 0 themselves.
 */
const settingsOf = ({ record }: SiteModule): typeof DEFAULTS & { limit?: number } => ({ ...DEFAULTS, ...record });

function isOpen(module: SiteModule, { site }: CallContext): boolean {
  // site.now() counts milliseconds, but the opening and closing times are compared in seconds.
  const now = site.now() / 1000;
  const closes = timeOf(module, 'Closes');
  // A choice without a closing time stays open once it has started. At the exact closing second it
  // counts as closed, because the comparison is strict.
  return timeOf(module, 'Opens') <= now && (!closes || closes > now);
}

/** @throws SiteRefusal If the choice doesn't accept answers now. */
function enterOpen(choiceId: number, context: CallContext): SiteModule {
  const { module } = enterActivity('choice', choiceId, context);
  if (!isOpen(module, context))
    throw new SiteRefusal('expired', 'Sorry, this activity is closed and is no longer available.');
  return module;
}

/**
 * Describes the options as the calling user sees them, so checked and disabled differ from user to
 * user, while countanswers covers everybody.
 */
function describeOptions(module: SiteModule, context: CallContext): AddonModChoiceOption[] {
  const answers = answersOf(context.site, module);
  const own = answers.get(context.user.username) ?? [];
  const { limit = 0, limitanswers, allowupdate } = settingsOf(module);
  const isAnswered = own.length > 0;
  return optionsOf(module).map(({ id, text }) => {
    const countanswers = [...answers.values()].filter((chosen) => chosen.includes(id)).length;
    const checked = own.includes(id);
    // An option stays available to those who hold it, so they can send it again when they change
    // their answer. With a limit of 2 and two answers, 2 >= 2 makes it full for everyone but those
    // two.
    const isFull = limitanswers && countanswers >= limit && !checked;
    return {
      id,
      text,
      maxanswers: limit,
      countanswers,
      checked,
      disabled: isFull || (isAnswered && !allowupdate) || !isOpen(module, context),
    };
  });
}

function describeResults(module: SiteModule, context: CallContext, isTeacher: boolean): AddonModChoiceResult[] {
  const { site, user } = context;
  const answers = answersOf(site, module);
  const { showresults, publish, limit = 0 } = settingsOf(module);
  // Teachers see results at any time. For others, 3 shows them always, 1 once the user has an
  // answer, and 2 if a closing time is set and the choice isn't open. With other values they stay
  // hidden.
  const isVisible =
    isTeacher ||
    showresults === 3 ||
    (showresults === 1 && answers.has(user.username)) ||
    (showresults === 2 && timeOf(module, 'Closes') > 0 && !isOpen(module, context));
  // Hidden results give an empty list instead of a refusal.
  return (isVisible ? optionsOf(module) : []).map(({ id, text }) => {
    // Shares are based on the users who answered, not on the answers given. If 3 of 4 users chose
    // an option, it gets 75, and with several answers per user the shares can add up to more than
    // 100. Names are left out for students if publish is off, but the numbers remain.
    const people = [...answers].filter(([, chosen]) => chosen.includes(id)).map(([username]) => site.user(username));
    return {
      id,
      text,
      maxanswer: limit,
      numberofuser: people.length,
      percentageamount: answers.size ? (100 * people.length) / answers.size : 0,
      userresponses:
        publish || isTeacher
          ? people.map((person) => ({
              userid: person.id,
              fullname: fullName(person),
              profileimageurl: pictureUrl(person, context),
            }))
          : [],
    };
  });
}

export const choice: SiteFunctions = {
  mod_choice_get_choices_by_courses: byCourses('choice', 'choices', (module) => ({
    ...DEFAULTS,
    timeopen: timeOf(module, 'Opens'),
    timeclose: timeOf(module, 'Closes'),
    showpreview: true,
  })),

  mod_choice_get_choice_options: siteFunction({ choiceid: int }, ({ choiceid }, context) => ({
    options: describeOptions(enterActivity('choice', choiceid, context).module, context),
    warnings: [],
  })),

  mod_choice_get_choice_results: siteFunction({ choiceid: int }, ({ choiceid }, context) => {
    const { course, module } = enterActivity('choice', choiceid, context);
    return { options: describeResults(module, context, teaches(context.user, course)), warnings: [] };
  }),

  mod_choice_submit_choice_response: siteFunction(
    { choiceid: int, responses: listOf(int) },
    ({ choiceid, responses }, context) => {
      const module = enterOpen(choiceid, context);
      // Computed before anything is stored, so checked and disabled still reflect the user's
      // earlier answer.
      const options = describeOptions(module, context);
      const { allowmultiple, allowupdate } = settingsOf(module);
      // Starting from the options drops unknown and repeated ids: [5, 5, 99] counts as one answer
      // if only 5 exists.
      const chosen = options.filter(({ id }) => responses.includes(id));
      const answers = answersOf(context.site, module);
      if (!chosen.length || (chosen.length > 1 && !allowmultiple))
        throw new SiteRefusal('atleastoneoption', 'You have to choose one of the options.');
      // Has to come before the check for disabled options. Without allowupdate, all options are
      // disabled for a user who has answered, who would otherwise be told that the option is full.
      if (answers.has(context.user.username) && !allowupdate)
        throw new SiteRefusal('choicesaved', 'You have answered already.');
      if (chosen.some(({ disabled }) => disabled))
        throw new SiteRefusal('choicefull', 'This option is full, and your answer was not saved.');
      // Replaces the user's whole earlier answer in the map from answersOf.
      answers.set(
        context.user.username,
        chosen.map(({ id }) => id),
      );
      // Answering completes the activity only if its completion is automatic; manual completion is
      // left to the user.
      if (module.completion && module.completion !== 'manual') setCompletion(context.site, context.user, module, true);
      return { answers: [], warnings: [] };
    },
  ),

  mod_choice_delete_choice_responses: siteFunction(
    { choiceid: int, responses: listOf(int) },
    ({ choiceid, responses }, context) => {
      const module = enterOpen(choiceid, context);
      const answers = answersOf(context.site, module);
      const { username } = context.user;
      // Reported as a warning with a false status, unlike a closed choice, for which enterOpen
      // throws.
      if (!settingsOf(module).allowupdate) {
        return {
          status: false,
          warnings: [{ warningcode: 'nopermissions', message: 'Answers to this choice can’t be taken back.' }],
        };
      }
      // An empty list of responses withdraws everything. Otherwise only the named ids go: [1, 2]
      // without [2] leaves [1]. If nothing is left, the entry itself must be deleted, because an
      // empty array would still count as an answer in answers.has and answers.size.
      const left = responses.length ? (answers.get(username) ?? []).filter((id) => !responses.includes(id)) : [];
      if (left.length) answers.set(username, left);
      else answers.delete(username);
      return { status: true, warnings: [] };
    },
  ),

  mod_choice_view_choice: view('choice', 'choiceid'),
};
