/*
 * Turns the dates of course modules into timeline events and returns them in pages. `eventsOf`
 * goes through the wanted courses, skips hidden and completed modules, lets `eventsOfModule` make
 * the events of the others and sorts the result. `toPage` then filters and cuts that list. Its
 * cursor is the id of an event, so ids and order have to stay the same between requests.
 */
import type { AddonBlockTimelineActionEvent } from '@/addons/block/timeline/types';
import { teaches } from '../course-access';
import { completionOf } from '../data/completion';
import type { SiteCourse, SiteModule } from '../data/courses';
import { dateOf } from '../data/dates';
import { typeOf } from '../data/module-types';
import { toHtml } from '../escape';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { flag, int, listOf, optional, text } from '../parameters';
import { coursesOf } from './courses';

/** What users have to do at a date, by the name that the site gives to the date. */
const EVENTS: Record<string, { type: string; text: string } | undefined> = {
  Due: { type: 'due', text: 'is due' },
  Closes: { type: 'close', text: 'closes' },
  Opens: { type: 'open', text: 'opens' },
  'Submissions open': { type: 'opensubmission', text: 'opens for submissions' },
  'Submissions close': { type: 'closesubmission', text: 'closes for submissions' },
  'Next chat time': { type: 'chattime', text: 'takes place' },
};
const EXPECTED = { type: 'expectcompletionon', text: 'should be completed' };

const ACTIONS: Record<string, string | undefined> = {
  assign: 'Add submission',
  choice: 'Make a choice',
  feedback: 'Answer the questions',
  forum: 'Add discussion',
  quiz: 'Attempt quiz now',
  workshop: 'Add submission',
};

/** The events of an activity in the user's timeline. */
function eventsOfModule(
  module: SiteModule,
  course: SiteCourse,
  { site, user }: CallContext,
): AddonBlockTimelineActionEvent[] {
  const { id, modname, instance, dates = {}, expected } = module;
  const name = toHtml(module.name);
  const isTeacher = teaches(user, course);
  const url = `${site.url}/mod/${modname}/view.php?id=${id}`;
  const { name: typeName, purpose } = typeOf(modname);
  // A date whose label isn't in `EVENTS` has no type here and is dropped below. The expected date
  // comes last and takes its type and text from `EXPECTED`; its label serves just to compute the
  // time with `dateOf`.
  const all = [
    ...Object.entries(dates).map(([label, days]) => ({ label, days, ...EVENTS[label] })),
    { label: 'Due', days: expected, ...EXPECTED },
  ];
  // The index also counts dropped entries, so an id depends on the position of the date: the
  // second date of module 42 gets 42 * 10 + 1 = 421. Ids of different modules stay distinct as
  // long as a module has at most ten entries.
  return all.flatMap(({ label, days, type, text: what }, index) => {
    if (days === undefined || !type || !what) return [];
    // Teachers get the same action for each type of module; for others, types without an entry in
    // `ACTIONS` fall back to "View".
    const action = isTeacher ? 'Grade' : (ACTIONS[modname] ?? 'View');
    // Decided by the type of event and not by the clock: openings and chat times are announced
    // without being actionable, deadlines can be acted on.
    const hasBegun = !['open', 'opensubmission', 'chattime'].includes(type);
    return {
      id: id * 10 + index,
      name: `${name} ${what}`,
      activityname: name,
      activitystr: `${typeName} ${what}`,
      eventtype: type,
      timesort: dateOf(label, days),
      modulename: modname,
      instance,
      purpose,
      url,
      icon: { component: modname, iconurl: `${site.url}/theme/image.php/boost/${modname}/1/monologo?filtericon=1` },
      course: { id: course.id, fullnamedisplay: toHtml(course.fullname) },
      action: {
        name: action,
        url: `${url}&amp;action=go`,
        itemcount: isTeacher ? 3 : 1,
        actionable: hasBegun,
        showitemcount: isTeacher,
      },
    };
  });
}

/** Everything that the user still has to do, sorted by date. */
export function eventsOf(
  context: CallContext,
  isWanted: (course: SiteCourse) => boolean = () => true,
): AddonBlockTimelineActionEvent[] {
  // Events at the same time are ordered by id, so that a cursor between them finds the same
  // neighbours again.
  return coursesOf(context)
    .filter(isWanted)
    .flatMap((course) => {
      // Fetched once per course. A module without an entry or with state 0 still counts as
      // something to do.
      const completion = completionOf(context.site, context.user, course);
      return course.sections
        .flatMap(({ modules }) => modules)
        .filter(({ id, isHidden }) => !isHidden && !completion.get(id)?.state)
        .flatMap((module) => eventsOfModule(module, course, context));
    })
    .sort((a, b) => a.timesort - b.timesort || a.id - b.id);
}

interface Page {
  timesortfrom?: number;
  aftereventid?: number;
  limitnum: number;
  searchvalue?: string;
}

function toPage(
  events: AddonBlockTimelineActionEvent[],
  { timesortfrom = 0, aftereventid, limitnum, searchvalue = '' }: Page,
) {
  // With ids 421, 430 and 500, a cursor of 430 starts at index 2. If the event is no longer in the
  // list, -1 + 1 = 0 starts again from the beginning.
  const start = aftereventid ? events.findIndex(({ id }) => id === aftereventid) + 1 : 0;
  const search = searchvalue.toLowerCase();
  // The cursor refers to the unfiltered list, so the cut at `start` comes first. The limit comes
  // last so that it counts matches alone.
  const found = events
    .slice(start)
    .filter(
      ({ name, course, timesort }) =>
        timesort >= timesortfrom && `${name} ${course?.fullnamedisplay}`.toLowerCase().includes(search),
    )
    .slice(0, limitnum);
  // An empty page has 0 for both ids.
  return { events: found, firstid: found[0]?.id ?? 0, lastid: found.at(-1)?.id ?? 0 };
}

/**
 * The call for several courses picks from these and leaves out `aftereventid`, so each of its
 * groups starts at the first event.
 */
const page = {
  timesortfrom: optional(int),
  aftereventid: optional(int),
  limitnum: optional(int, 20),
  searchvalue: optional(text),
};

/**
 * A course id that `coursesOf` doesn't return for the user gives an empty page instead of an
 * error.
 */
export const timeline: SiteFunctions = {
  core_calendar_get_action_events_by_timesort: siteFunction(
    { ...page, limittononsuspendedevents: optional(flag, false) },
    (params, context) => toPage(eventsOf(context), params),
  ),

  core_calendar_get_action_events_by_courses: siteFunction(
    { courseids: listOf(int), timesortfrom: page.timesortfrom, limitnum: page.limitnum, searchvalue: page.searchvalue },
    ({ courseids, ...params }, context) => ({
      groupedbycourse: courseids.map((courseid) => ({
        courseid,
        ...toPage(
          eventsOf(context, ({ id }) => id === courseid),
          params,
        ),
      })),
    }),
  ),

  core_calendar_get_action_events_by_course: siteFunction(
    { ...page, courseid: int },
    ({ courseid, ...params }, context) =>
      toPage(
        eventsOf(context, ({ id }) => id === courseid),
        params,
      ),
  ),
};
