/*
 * Plays the server side of the feedback activity: forms filled in page by page, and reports on the
 * answers. The functions start from a shared entry step that gathers the course, the module, its
 * stored responses and what the user may do; form and report functions add stricter checks on top.
 * A response lives in the unfinished map, one per username, while pages are being sent, and moves
 * to the front of the finished list after the last page. The analysis and the lists for teachers
 * read only finished responses, apart from a flag for those who have started.
 */
import { getPageFromItems } from '@/addons/mod/feedback/services/feedback/device-pages';
import type { AddonModFeedbackItem } from '@/addons/mod/feedback/types';
import { byCourses, enterActivity, view } from '../activities';
import { teaches } from '../course-access';
import { setCompletion } from '../data/completion';
import type { SiteCourse, SiteModule } from '../data/courses';
import { timeOf } from '../data/dates';
import { groups } from '../data/groups';
import { fullName } from '../data/users';
import { escape } from '../escape';
import { analyse, printAnswer } from '../feedbacks/analysis';
import { itemsOf } from '../feedbacks/questions';
import { collectAnswers, responsesTo, type SiteResponse } from '../feedbacks/responses';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, listOf, optional, recordOf, text } from '../parameters';
import { missingRecord, SiteRefusal } from '../refusal';
import { CAPTCHA_ANSWER } from './auth';

const DEFAULTS = {
  multiple_submit: true,
  anonymous: 2,
  autonumbering: true,
  publish_stats: false,
  page_after_submit: '<p>Thank you for your time.</p>',
  pageaftersubmitfiles: [],
  site_after_submit: '',
};
/**
 * The module's own record is spread last, so its values win over the defaults. A record of {
 * anonymous: 1 } changes that one setting and keeps the others.
 */
const settingsOf = ({ record }: SiteModule): typeof DEFAULTS => ({ ...DEFAULTS, ...record });
const isAnonymous = (module: SiteModule): boolean => settingsOf(module).anonymous === 1;

/**
 * Works out the rights but refuses nobody by them; enterReports and enterForm turn them into
 * refusals. Teachers can't submit. Others can if repeated answers are allowed or they have no
 * finished response yet.
 */
const enter = (feedbackId: number, context: CallContext) => {
  const { course, module } = enterActivity('feedback', feedbackId, context);
  // Converted from milliseconds to seconds, to be comparable with the opening and closing times.
  const now = context.site.now() / 1000;
  // A closing time of 0 means that the feedback doesn't close. The opening second counts as open
  // and the closing second as closed: with a closing time of 1000, 999 is still open and 1000 is
  // not.
  const closes = timeOf(module, 'Closes');
  const state = responsesTo(context.site, module);
  const isTeacher = teaches(context.user, course);
  const { username } = context.user;
  return {
    course,
    module,
    state,
    isTeacher,
    isOpen: timeOf(module, 'Opens') <= now && (!closes || closes > now),
    canSubmit:
      !isTeacher &&
      (settingsOf(module).multiple_submit || !state.finished.some((response) => response.username === username)),
  };
};

/** @throws SiteRefusal If the user can't see the answers of others. */
function enterReports(feedbackId: number, context: CallContext) {
  const entered = enter(feedbackId, context);
  if (!entered.isTeacher)
    throw new SiteRefusal(
      'nopermissions',
      'Sorry, but you do not currently have permissions to do that (View responses).',
    );
  return entered;
}

/** @throws SiteRefusal If the user can't answer the feedback now. */
function enterForm(feedbackId: number, context: CallContext) {
  // A closed feedback is reported before a repeated submission, so a user to whom both apply sees
  // the first message.
  const entered = enter(feedbackId, context);
  if (!entered.isOpen) throw new SiteRefusal('feedback_is_not_open', 'The feedback is not open');
  if (!entered.canSubmit)
    throw new SiteRefusal('this_feedback_is_already_submitted', "You've already completed this activity.");
  return entered;
}

/**
 * Copies the items, so the question definitions stay free of any user's answers. An empty answer
 * becomes undefined, just like a question that was never answered.
 */
const withAnswers = (items: AddonModFeedbackItem[], response?: Pick<SiteResponse, 'answers'>): AddonModFeedbackItem[] =>
  items.map((item) => ({ ...item, rawValue: response?.answers[item.id] || undefined }));

/** The site answers texts as HTML. */
const describeAnswers = (response?: SiteResponse): { item: number; value: string }[] =>
  Object.entries(response?.answers ?? {}).map(([item, value]) => ({ item: Number(item), value: escape(value) }));

/** Whether an answer is missing, wrong or outside of its range. */
function isRefused({ typ, presentation, rawValue, required }: AddonModFeedbackItem, solution?: string): boolean {
  // A captcha is judged only by the solution sent with this request, not by a stored answer, and
  // whether or not it is marked as required.
  if (typ === 'captcha') return solution !== CAPTCHA_ANSWER;
  // Any other type is refused only if it is required and empty. An optional number may be left
  // empty too, but the text "0" is not empty and goes on to the range check.
  if (typ !== 'numeric' || !rawValue) return !!required && !rawValue;
  // The range is stored as text: "1|10" gives 1 and 10, both allowed. A bound that is not a number
  // parses to NaN, and as comparisons with NaN are false, that side has no limit.
  const [from, to] = presentation.split('|').map(parseFloat);
  return Number(rawValue) < from || Number(rawValue) > to;
}

function usersOf(groupId: number, { students }: SiteCourse, { site }: CallContext): string[] {
  // Group 0 stands for no group, which selects all students of the course.
  const group = groupId ? site.state(groups).find(({ id }) => id === groupId) : undefined;
  // Group members who are not students of the course are left out. Without a group this is the
  // course's own array, not a copy, so callers must not change it.
  return group ? students.filter((username) => group.members.includes(username)) : students;
}

/**
 * Pages count from 0: page 1 with 20 per page takes the entries 20 to 39. A page beyond the end is
 * empty.
 */
const pageOf = <T>(list: T[], page: number, perPage: number): T[] => list.slice(page * perPage, (page + 1) * perPage);
/**
 * Parameters shared by the two paged reports, which both pass them to usersOf and pageOf.
 */
const paged = { feedbackid: int, groupid: optional(int, 0), page: optional(int, 0), perpage: optional(int, 20) };

export const feedback: SiteFunctions = {
  mod_feedback_get_feedbacks_by_courses: byCourses('feedback', 'feedbacks', (module) => ({
    ...DEFAULTS,
    timeopen: timeOf(module, 'Opens'),
    timeclose: timeOf(module, 'Closes'),
  })),

  mod_feedback_get_feedback_access_information: siteFunction({ feedbackid: int }, ({ feedbackid }, context) => {
    const { module, isTeacher, isOpen, canSubmit } = enter(feedbackid, context);
    return {
      canviewanalysis: isTeacher || settingsOf(module).publish_stats,
      cancomplete: !isTeacher,
      cansubmit: canSubmit,
      candeletesubmissions: isTeacher,
      canviewreports: isTeacher,
      canedititems: isTeacher,
      isempty: !itemsOf(feedbackid).length,
      isopen: isOpen,
      isalreadysubmitted: !canSubmit,
      isanonymous: isAnonymous(module),
      warnings: [],
    };
  }),

  mod_feedback_view_feedback: siteFunction(
    { feedbackid: int, moduleviewed: optional(flag) },
    ({ feedbackid }, context) => view('feedback', 'feedbackid').run({ feedbackid: String(feedbackid) }, context),
  ),

  mod_feedback_get_items: siteFunction({ feedbackid: int }, ({ feedbackid }, context) => {
    // The result isn't needed here, but the activity must be entered before its questions are
    // handed out.
    enter(feedbackid, context);
    return { items: itemsOf(feedbackid), warnings: [] };
  }),

  mod_feedback_get_page_items: siteFunction({ feedbackid: int, page: int }, ({ feedbackid, page }, context) => {
    // Answers from the unfinished response are filled in, so a user who returns to a page finds
    // what was saved.
    const response = enter(feedbackid, context).state.unfinished.get(context.user.username);
    return { ...getPageFromItems(withAnswers(itemsOf(feedbackid), response), page), warnings: [] };
  }),

  mod_feedback_launch_feedback: siteFunction({ feedbackid: int }, ({ feedbackid }, context) => {
    const { state } = enterForm(feedbackid, context);
    // Resumes at the page that process_page stored last, or at the first page if nothing is in
    // progress.
    return { gopage: state.unfinished.get(context.user.username)?.page ?? 0, warnings: [] };
  }),

  mod_feedback_process_page: siteFunction(
    {
      feedbackid: int,
      page: int,
      responses: optional(listOf(recordOf({ name: text, value: text })), []),
      goprevious: optional(flag, false),
    },
    ({ feedbackid, page, responses, goprevious }, context) => {
      const { module, state } = enterForm(feedbackid, context);
      const { site, user } = context;
      const before = state.unfinished.get(user.username);
      // The new answers win over saved ones to the same questions, and answers from other pages
      // are kept. Without the merge, each page would wipe out the previous ones.
      const answers = { ...before?.answers, ...collectAnswers(responses) };
      // Built before the checks, because they need the merged answers, but not stored until they
      // have passed.
      const response = {
        id: Date.now(),
        username: user.username,
        answers,
        timemodified: Math.floor(site.now() / 1000),
        page,
      };
      // The items carry the merged answers, so both the check of this page and the search for the
      // next one take into account what was just sent.
      const items = withAnswers(itemsOf(feedbackid), response);
      const { items: shown } = getPageFromItems(items, page);
      const solution = responses.find(({ name }) => name === 'g-recaptcha-response')?.value;
      // The reply to a refused page: no page to jump to and not completed. It returns before
      // anything is stored, so the saved response stays as it was.
      const stay = { jumpto: null, completed: false, completionpagecontents: '', siteaftersubmit: '', warnings: [] };
      // Going back skips the checks, so a half-filled page can be left and its answers are still
      // saved.
      if (!goprevious && shown.some((item) => isRefused(item, solution))) return stay;
      // The map holds this very object, so setting its page further down also updates the saved
      // response.
      state.unfinished.set(user.username, response);

      const step = goprevious ? -1 : 1;
      // Each page break starts another page, so their number is the index of the last page: two
      // breaks make the pages 0, 1 and 2.
      const last = items.filter(({ typ }) => typ === 'pagebreak').length;
      let next = page + step;
      // Skips pages that have no items to show, in the direction of travel. Going forward from
      // page 1 with page 2 empty leads to 3; if that is beyond the last page, the form is
      // complete.
      while (next >= 0 && next <= last && !getPageFromItems(items, next).items.length) next += step;
      // Going back may run past the start and end at -1, which is raised to page 0 instead of
      // finishing the form.
      if (next <= last) {
        response.page = Math.max(next, 0);
        return { ...stay, jumpto: response.page };
      }
      // The response must leave the map, or the next attempt would start with its answers.
      state.unfinished.delete(user.username);
      // Added at the front, so the list runs from newest to oldest. The lookups with find() depend
      // on this to return a user's latest response.
      state.finished.unshift(response);
      // Manual completion is left to the user; with any other completion rule, submitting marks
      // the activity as done.
      if (module.completion && module.completion !== 'manual') setCompletion(site, user, module, true);
      const { page_after_submit: completionpagecontents, site_after_submit: siteaftersubmit } = settingsOf(module);
      return { jumpto: null, completed: true, completionpagecontents, siteaftersubmit, warnings: [] };
    },
  ),

  mod_feedback_get_unfinished_responses: siteFunction({ feedbackid: int }, ({ feedbackid }, context) => {
    const response = enter(feedbackid, context).state.unfinished.get(context.user.username);
    return {
      responses: describeAnswers(response),
      warnings: [],
    };
  }),

  mod_feedback_get_finished_responses: siteFunction({ feedbackid: int }, ({ feedbackid }, context) => {
    // The first match is the latest response, as finished ones are listed newest first.
    const response = enter(feedbackid, context).state.finished.find(
      ({ username }) => username === context.user.username,
    );
    return {
      responses: describeAnswers(response),
      warnings: [],
    };
  }),

  mod_feedback_get_current_completed_tmp: siteFunction({ feedbackid: int }, ({ feedbackid }, context) => {
    const response = enter(feedbackid, context).state.unfinished.get(context.user.username);
    if (!response) throw missingRecord('feedback_completedtmp');
    return { feedback: { id: response.id, timemodified: response.timemodified }, warnings: [] };
  }),

  mod_feedback_get_last_completed: siteFunction({ feedbackid: int }, ({ feedbackid }, context) => {
    const response = enter(feedbackid, context).state.finished.find(
      ({ username }) => username === context.user.username,
    );
    if (!response) throw new SiteRefusal('not_completed_yet', 'Not completed yet');
    return { completed: { id: response.id, timemodified: response.timemodified }, warnings: [] };
  }),

  mod_feedback_get_analysis: siteFunction(
    { feedbackid: int, groupid: optional(int, 0) },
    ({ feedbackid, groupid }, context) => {
      const { course, module, state, isTeacher } = enter(feedbackid, context);
      // Read before the permission check, but nothing of it is returned if that check fails.
      const users = usersOf(groupid, course, context);
      if (!isTeacher && !settingsOf(module).publish_stats)
        throw new SiteRefusal('nopermissions', 'You may not see the analysis.');
      // Responses count only if their author is among the selected students, so those of users
      // outside the course's student list are left out even without a group.
      const responses = state.finished.filter(({ username }) => users.includes(username));
      const items = itemsOf(feedbackid).filter(({ hasvalue }) => hasvalue);
      // In an anonymous feedback, a single response in a group could be traced to its author.
      // Group 3 with one response therefore gets no item data but a warning, though the counts are
      // still given. With group 0 the same response is analysed.
      const tooFew = groupid > 0 && isAnonymous(module) && responses.length < 2;
      return {
        completedcount: responses.length,
        itemscount: items.length,
        itemsdata: tooFew ? [] : items.map((item) => ({ item, data: analyse(item, responses) })),
        warnings: tooFew
          ? [
              {
                warningcode: 'insufficientresponsesforthisgroup',
                message: 'There are insufficient responses for this group',
              },
            ]
          : [],
      };
    },
  ),

  mod_feedback_get_responses_analysis: siteFunction(paged, ({ feedbackid, groupid, page, perpage }, context) => {
    const { course, module, state } = enterReports(feedbackid, context);
    const users = usersOf(groupid, course, context);
    const { site } = context;
    const all = state.finished.filter(({ username }) => users.includes(username));
    const anonymous = isAnonymous(module);
    // Holds nothing about the author, so both lists below can use it. Only the list for named
    // feedbacks adds the user.
    const describe = ({ id, answers }: SiteResponse) => ({
      id,
      courseid: course.id,
      responses: itemsOf(feedbackid)
        .filter(({ hasvalue }) => hasvalue)
        .map((item) => ({
          id: item.id,
          name: item.name,
          printval: printAnswer(item, answers[item.id]),
          rawval: answers[item.id] ?? '',
        })),
    });
    // One of the two lists is always empty: an anonymous feedback fills only anonattempts, any
    // other only attempts.
    const attempts = anonymous
      ? []
      : all.map((response) => {
          const user = site.user(response.username);
          return {
            ...describe(response),
            userid: user.id,
            fullname: fullName(user),
            timemodified: response.timemodified,
          };
        });
    // Numbered before paging, so the numbers run on across pages: with 20 per page, page 1 starts
    // at 21.
    const anonattempts = anonymous ? all.map((response, index) => ({ ...describe(response), number: index + 1 })) : [];
    return {
      attempts: pageOf(attempts, page, perpage),
      totalattempts: attempts.length,
      anonattempts: pageOf(anonattempts, page, perpage),
      totalanonattempts: anonattempts.length,
      warnings: [],
    };
  }),

  mod_feedback_get_non_respondents: siteFunction(paged, ({ feedbackid, groupid, page, perpage }, context) => {
    const { course, module, state } = enterReports(feedbackid, context);
    const done = state.finished.map(({ username }) => username);
    // Listing who has not answered would also reveal who has.
    if (isAnonymous(module)) throw new SiteRefusal('anonymous', 'This feedback is anonymous.');
    const users = usersOf(groupid, course, context)
      .filter((username) => !done.includes(username))
      .map((username) => {
        const user = context.site.user(username);
        return {
          courseid: course.id,
          userid: user.id,
          fullname: fullName(user),
          started: state.unfinished.has(username),
        };
      });
    // The total counts all who have not responded, not just those on this page.
    return { users: pageOf(users, page, perpage), total: users.length, warnings: [] };
  }),
};
