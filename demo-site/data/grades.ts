import { LECTURE } from './courses/lecture';
import { CROWD } from './crowd';

/** Something in a course that is graded. */
export interface SiteGradeItem {
  id: number;
  courseid: number;
  /** Course module id, if this is an activity. The name of the activity is shown then. */
  cmid?: number;
  name?: string;
  /** Name of the category in the gradebook, if there are several. */
  category?: string;
  max: number;
  /** The number of points that is needed to pass. */
  pass?: number;
  /** Points by user name. With a scale, this is the number of the option. */
  points: Record<string, number | undefined>;
  /** The time of grading by user name, in seconds. */
  graded?: Record<string, number | undefined>;
  /** Options of the scale, separated by commas. */
  scale?: string;
  /** Number of the outcome, for outcomes of an activity. These numbers begin at 1000. */
  outcomeid?: number;
  itemnumber?: number;
  feedback?: string;
}

/** Stores the points that a user has got in an activity, unless there are more already. */
export function noteBestResult(
  items: SiteGradeItem[],
  { cmid, courseid, max }: { cmid: number; courseid: number; max: number },
  username: string,
  points: number,
): void {
  let item = items.find((candidate) => candidate.cmid === cmid);
  if (!item) items.push((item = { id: cmid, courseid, cmid, max, points: {} }));
  item.points[username] = Math.max(points, item.points[username] ?? 0);
}

export function gradeItems(): SiteGradeItem[] {
  return [
    { id: 21, courseid: 2, cmid: 213, max: 10, pass: 5, points: { student: 8.5, mei: 4, samuel: 7 } },
    {
      id: 22,
      courseid: 2,
      cmid: 224,
      max: 100,
      points: { student: 78, mei: 91 },
      feedback: '<p>Look at the keystone again.\nThe rest stands.</p>',
    },
    { id: 23, courseid: 2, cmid: 254, max: 50, pass: 25, points: { mei: 44 } },
    { id: 24, courseid: 2, name: 'Taking part', max: 10, points: { student: 9, mei: 10, lena: 6 } },
    { id: 90081, courseid: 90, cmid: 9008, max: 4, scale: 'Poor, Fair, Good, Excellent', points: {} },
    {
      id: 90082,
      courseid: 90,
      cmid: 9008,
      max: 3,
      scale: 'Not yet, Now & then, Yes',
      outcomeid: 12,
      itemnumber: 1000,
      points: {},
    },
    { id: 31, courseid: 3, name: 'Excursion', max: 20, points: { student: 15 } },
    ...lectureItems(),
  ];
}

const BUILDINGS = [
  'Barn',
  'Bridge',
  'Dome',
  'Lighthouse',
  'Mill',
  'Pyramid',
  'Silo',
  'Stadium',
  'Tent',
  'Tower',
  'Tunnel',
  'Viaduct',
];
const QUESTIONS = 24;

/** Grades of the lecture. There are more than fit on a page. */
function lectureItems(): SiteGradeItem[] {
  const answering = ['busy', ...CROWD.slice(0, 30)];
  return BUILDINGS.flatMap((category, week) =>
    Array.from({ length: QUESTIONS }, (_, question): SiteGradeItem => ({
      id: 95000 + week * 100 + question,
      courseid: LECTURE,
      category,
      name: `${category}, question ${question + 1}`,
      max: 10,
      pass: 5,
      points: Object.fromEntries(
        answering.map((username, person) => [username, (person * 3 + question * 7 + week) % 11]),
      ),
      feedback: question % 6 ? undefined : '<p>Think of the wind, too.</p>',
    })),
  );
}
