/*
 * Makes one small course per title, each with a forum and a page. The titles are first flattened
 * into one list, and the position in that list then decides id, start, end, open enrolment and
 * when the page is expected. Inserting a title therefore changes these values for the courses
 * behind it, also in later categories.
 */
import type { SiteCourse } from '../courses';
import { module, page } from './make';

/** Titles of the courses by category. */
const TITLES: Record<number, string[]> = {
  1: [
    "Roofs that don't leak",
    'Locks & keys',
    'Clocks from the inside',
    'Tunnels',
    'Ships in bottles, ships at sea',
    'How lifts work',
    'Paper engineering',
    'Wheels',
    'Kites',
    'Wells & pumps',
    'Chairs',
    'Dams',
    'Windmills',
  ],
  2: [
    'Rivers',
    'Caves',
    'Soil',
    'The sea floor',
    'Deserts',
    'Volcanoes for the anxious',
    'Islands',
    'Tides',
    'Fossils',
    'Forests after fire',
    'Salt',
  ],
  3: [
    'Portuguese for beginners',
    'Portuguese in the kitchen',
    'Portuguese for the second time',
    'Sign language',
    'Old handwriting',
    'Letters that get answers',
    'Poems by heart',
    'How to read a contract',
    'Where words come from',
    'Subtitles',
    'Shorthand',
  ],
  4: [
    'First aid',
    'Sleep',
    'Listening',
    'Markets',
    'A short history of queues',
    'Games without a board',
    'How to disagree',
    'Neighbours',
    'Bread',
    'Maps of nowhere',
    'Lost property',
  ],
  5: ['Welding', 'Carving spoons', 'Bicycle repair', 'Bookbinding', 'Glass', 'Pottery', 'Knots'],
  6: ['Clouds', 'Wind', 'Forecasts you can trust', 'Fog', 'Thunder', 'Snow'],
};

const FIRST_ID = 1001;
/**
 * Unit for the start dates, which repeat every nine courses from -120 to 40. Index 1 starts at
 * -100 and ends two units later, at -60. Index 0 and every third course after it have no end.
 */
const DAYS_BETWEEN = 20;
/** How many of these courses have an overdue activity. */
const LATE_COURSES = 25;

/** Many small courses, for long lists. The user "busy" is in all of them. */
export function shelf(): SiteCourse[] {
  // Object keys come back as strings, hence the conversion to a number. Integer keys are listed in
  // ascending order, wherever they stand in the table.
  const titles = Object.entries(TITLES).flatMap(([category, names]) =>
    names.map((fullname) => ({ category: Number(category), fullname })),
  );
  return titles.map(({ category, fullname }, index) => {
    // Negative values are overdue. Index 0 gives -1, index 11 gives -12, and index 12 starts again
    // at -1. From index 25 on the values count up from 1 without repeating.
    const expected = index < LATE_COURSES ? -(index % 12) - 1 : index - LATE_COURSES + 1;
    const id = FIRST_ID + index;
    // some courses have ended, and some have not started
    const starts = ((index % 9) - 6) * DAYS_BETWEEN;
    return {
      id,
      fullname,
      category,
      shortname: fullname
        .toUpperCase()
        .replace(/[^A-Z]/g, '')
        .slice(0, 12),
      format: 'topics',
      summary: `<p>${fullname}, in four evenings.</p>`,
      students: ['busy'],
      teachers: ['teacher'],
      isOpen: index % 4 === 0,
      starts,
      ends: index % 3 ? starts + 2 * DAYS_BETWEEN : undefined,
      sections: [
        {
          id: id * 10,
          name: 'General',
          modules: [
            module(id * 10, 'forum', 'Announcements'),
            module(id * 10 + 1, 'page', 'What to bring', { completion: ['View'], expected, files: page('Yourself.') }),
          ],
        },
      ],
    };
  });
}
