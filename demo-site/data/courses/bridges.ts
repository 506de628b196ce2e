/*
 * Builds the record of course 2, whose sections come from one function each and are put together
 * in the order in which the course lists them. The builders take no arguments and make new objects
 * on every call, so a change to one result does not reach the next. They are constants declared
 * after the exported function, which works because it is called once the module has loaded. Ids
 * are fixed by hand, and other data refer to them: the completion rules, the competencies, the
 * blog and the picture paths. The order matters too, because completionOf counts a user's initial
 * progress from the first tracked activity on.
 */
import type { SiteCourse, SiteSection } from '../courses';
import { ARCH, BEAM, CABLES, TRUSS } from './drawings';
import { module, page, pdf } from './make';

/** A course with everything: all types of activities, groups, deadlines, restrictions and hidden activities. */
export const bridges = (): SiteCourse => ({
  id: 2,
  fullname: 'Bridges and how they stand',
  shortname: 'BRIDGES',
  category: 1,
  format: 'topics',
  starts: -30,
  ends: 60,
  marker: 2,
  summary:
    "<p>From the first fallen tree to the suspension bridge: why some stand for a thousand years, and others don't.</p>",
  picture: '/20/course/overviewfiles/picture.svg',
  students: ['student', 'mei', 'samuel', 'lena'],
  teachers: ['teacher'],
  formatOptions: { indentation: '1', coursedisplay: '0', hiddensections: '0' },
  blocks: [
    {
      id: 21,
      name: 'html',
      title: 'Bring along',
      content: "<p>For Friday's excursion: <b>boots</b>, a pencil and something to eat.</p>",
    },
    { id: 22, name: 'activity_modules', title: 'Activities' },
    { id: 23, name: 'calendar_upcoming', title: 'Upcoming events' },
    { id: 24, name: 'recent_activity', title: 'Recent activity' },
    { id: 25, name: 'activity_results', title: 'Activity results' },
    { id: 26, name: 'rss_client', title: 'Bridges in the news' },
    { id: 27, name: 'globalsearch', title: 'Search' },
    { id: 28, name: 'search_forums', title: 'Search forums' },
    { id: 29, name: 'comments', title: 'Comments' },
  ],
  sections: [general(), beams(), arches(), trusses(), cables(), farewell(), ...notForStudents()],
});

/**
 * The label's picture is found by name: "cables.svg" in the description must equal the key in
 * files. Activity 203 is the first one with completion, so it is the first to count as done for
 * users with initial progress. It is also one of the four activities in the completion rules of
 * this course, and would silently drop out of the criteria if it lost its completion.
 */
const general = (): SiteSection => ({
  id: 20,
  name: 'General',
  modules: [
    module(201, 'forum', 'Announcements', { afterlink: '<span class="badge badge-info">2 unread posts</span>' }),
    module(202, 'label', 'Five weeks, five ways across a river', {
      description:
        '<p><b>Five weeks, five ways across a river.</b> Each week has something to read, something to try and something to ' +
        'hand in. Take them in any order.</p><p><img src="@@PLUGINFILE@@/cables.svg" alt="A suspension bridge"></p>',
      files: { 'cables.svg': CABLES },
    }),
    module(203, 'resource', 'Course guide', {
      files: { 'Course guide.pdf': pdf('Bridges and how they stand') },
      completion: 'manual',
    }),
  ],
});

/**
 * Dates are days from now, so the quiz opened 20 days ago and closes in 3, whenever the site is
 * started. The files of the page end up in two folders: filePath gives
 * /211/mod_page/content/index.html for the text, but /211/mod_page/content/0/beam.svg for the
 * picture.
 */
const beams = (): SiteSection => ({
  id: 21,
  name: 'Beams',
  summary: '<p>The simplest bridge of all.</p>',
  modules: [
    module(211, 'page', 'What bends, what breaks', {
      completion: ['View'],
      files: {
        'index.html':
          '<p>Lay a ruler across two books and press. The top gets shorter, the bottom longer, and somewhere between them is ' +
          'a line that does neither.</p><p><img src="beam.svg" alt="A beam under a load"></p><p>Stone bears being pressed but not being ' +
          'pulled. That is why a stone beam cracks from below, and why old stone bridges are short.</p>',
        'beam.svg': BEAM,
      },
    }),
    module(212, 'forum', 'Your bridge', {
      groupmode: 1,
      completion: 'manual',
      description: '<p>Show a bridge that you cross often. What is it made of?</p>',
    }),
    module(213, 'quiz', 'Ten questions on beams', {
      completion: ['View', 'Receive a grade'],
      dates: { Opened: -20, Closes: 3 },
      description: '<p>Two attempts. The better one counts.</p>',
    }),
    module(214, 'url', 'The bridge that danced', {
      link: 'https://example.com/the-bridge-that-danced',
      indent: 1,
      completion: 'manual',
    }),
    module(215, 'h5pactivity', 'Where does it break?', {
      completion: ['Receive a passing grade'],
      files: { 'beams.h5p': '' },
    }),
  ],
});

/**
 * The section id is part of a path: course-files.ts stores the picture of this summary under
 * /22/course/section/0/, so another id would leave the summary without it. The initial progress of
 * "student" ends in this section. With 21 tracked activities and a share of 0.4, floor(8.4) = 8
 * are done, which are 203, 211 to 215, 221 and 222. In the book, "structure" is the table of
 * contents as JSON and is not stored as a file. Its href values must match the other keys, such as
 * "1/index.html".
 */
const arches = (): SiteSection => ({
  id: 22,
  name: 'Arches',
  summary: '<p>Stones that hold each other up.</p><p><img src="@@PLUGINFILE@@/arch.svg" alt="An arch"></p>',
  modules: [
    module(221, 'page', 'The keystone', {
      completion: ['View'],
      files: {
        'index.html':
          '<p>An arch stands only once its last stone is in. Until then it leans on wood.</p>' +
          '<p><img src="arch.svg" alt="An arch with its keystone in red"></p>' +
          '<p>From then on, the more it carries, the firmer it stands.</p>',
        'arch.svg': ARCH,
      },
    }),
    module(222, 'forum', 'Arches near you', { groupmode: 2, completion: ['Start a discussion'], dates: { Due: 6 } }),
    module(223, 'book', 'Five arches worth a journey', {
      completion: 'manual',
      files: {
        structure: JSON.stringify(
          ['Over the gorge', 'For the aqueduct', 'With houses on top'].map((title, index) => ({
            title,
            href: `${index + 1}/index.html`,
            level: '0',
            hidden: '0',
            subitems: [],
          })),
        ),
        '1/index.html': '<p>One span, 37 metres, and not a drop of mortar.</p>',
        '2/index.html': '<p>Three storeys that carry nothing but water.</p>',
        '3/index.html': '<p>Rent was cheap, the view splendid, and the drains simple.</p>',
      },
    }),
    module(224, 'assign', 'Draw your arch', {
      completion: ['Make a submission'],
      dates: { Opened: -7, Due: 5 },
      description: '<p>A sketch by hand is fine. Mark the keystone, and show with arrows where the weight goes.</p>',
    }),
    module(225, 'glossary', 'Words of bridge builders', { completion: ['Create an entry'] }),
  ],
});

/**
 * File names may contain folders: "beams/beam.svg" is appended to the path of the activity as it
 * is, which gives /232/mod_folder/content/0/beams/beam.svg. The names of dates are free text, so
 * the workshop can have its own pair.
 */
const trusses = (): SiteSection => ({
  id: 23,
  name: 'Trusses',
  summary: "<p>A square leans, a triangle doesn't. The rest is counting.</p>",
  modules: [
    module(231, 'lesson', 'Which rod carries what?', { completion: ['Go through the activity to the end'] }),
    module(232, 'folder', 'Drawings to print', {
      completion: 'manual',
      files: { 'truss.svg': TRUSS, 'beams/beam.svg': BEAM, 'Instructions.pdf': pdf('How to print these drawings') },
    }),
    module(233, 'workshop', 'A bridge of spaghetti', {
      dates: { 'Submissions open': 1, 'Submissions close': 14 },
      completion: ['Receive a grade'],
      description: '<p>One packet, no glue but your own, 50 cm. Then judge two bridges of others.</p>',
    }),
    module(234, 'scorm', 'Load the truss', { completion: ['View'], files: { 'truss.zip': '' } }),
    module(235, 'data', 'Bridges of our cities', { groupmode: 2, completion: 'manual' }),
  ],
});

/**
 * Fractions of a day are fine in dates: from 8 to 8.1 is 0.1 days, or 144 minutes. Just two
 * activities here have completion, 241 and 246. The latter is the 18th of 21, where the initial
 * progress of "mei" ends, as floor(21 * 0.9) = 18.
 */
const cables = (): SiteSection => ({
  id: 24,
  name: 'Cables',
  summary: '<p>How to hang a road in the air.</p>',
  modules: [
    module(241, 'imscp', 'The longest spans', {
      completion: 'manual',
      files: { 'index.html': '<p>Two kilometres, and growing.</p>' },
    }),
    module(242, 'wiki', 'Our own bridge', {
      groupmode: 1,
      description: '<p>Plan it together. The creek behind the library needs one.</p>',
    }),
    module(243, 'chat', 'Question time', { dates: { 'Next chat time': 2 } }),
    module(244, 'bigbluebuttonbn', 'Live from the wind tunnel', { dates: { Opens: 8, Closes: 8.1 } }),
    module(245, 'lti', 'Bridge simulator', { cannotTellUpdates: true }),
    module(246, 'escaperoom', 'Locked in the toll house', {
      completion: 'manual',
      description: '<p>Forty minutes. Nobody has ever needed less.</p>',
    }),
  ],
});

/**
 * The choice starts without answers, because answersOf makes them up just for module ids from 9240
 * on. The restriction of the final test is mere text that repeats the name of quiz 213, so both
 * have to be renamed together. The stealth activity has no completion and therefore stays out of
 * the progress. With one it would count, since trackedModules leaves out hidden activities but not
 * stealth ones.
 */
const farewell = (): SiteSection => ({
  id: 25,
  name: 'Before you go',
  modules: [
    module(251, 'choice', 'Which one would you cross last?', { completion: ['Make a choice'] }),
    module(252, 'survey', 'How you learn', { completion: ['Submit the survey'] }),
    module(253, 'feedback', 'What should be better next year?', { dates: { Closes: 50 } }),
    module(254, 'quiz', 'Final test', {
      completion: ['Receive a passing grade'],
      dates: { Opens: 20, Closes: 27 },
      restriction: 'Not available unless: The activity <strong>Ten questions on beams</strong> is complete',
    }),
    module(261, 'resource', 'All formulas on one page', { isStealth: true, files: { 'Formulas.pdf': pdf('F = m a') } }),
  ],
});

/**
 * Returns a list, which the course spreads behind its regular sections. The activities of the
 * hidden section carry isHidden themselves, because trackedModules looks at the flag of the
 * activity and not at that of its section. Their files are added to the site all the same, as
 * addModuleFiles checks neither flag.
 */
const notForStudents = (): SiteSection[] => [
  {
    id: 27,
    name: 'Ideas for next year',
    isHidden: true,
    modules: [
      module(271, 'assign', 'Design a footbridge', { isHidden: true }),
      module(272, 'page', 'Floating bridges', { isHidden: true, files: page('To be written.') }),
    ],
  },
  {
    id: 28,
    name: 'Old material',
    isLeftOver: true,
    modules: [module(281, 'page', 'Bridges in the newspaper', { files: page('Cut out in spring.') })],
  },
];
