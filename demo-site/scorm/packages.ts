/*
 * Defines the sample packages and zips them. Each package combines organizations, which give the
 * parts and their order, with the files that its pages need. The scripts in QUIZ and STEP run
 * inside pages built by page() and rely on the functions of the shared script there to read and
 * store values. PACKAGES finds a package by its file name, and zipPackage() adds a manifest to its
 * files.
 */
import { zip } from '../data/zip';
import { TRUSS } from '../data/courses/drawings';
import { COUNTER_PACKAGE, WINDOW_PACKAGE } from './awkward-packages';
import { page, SHARED } from './pages';

/** An item of a package, as in its manifest. */
export interface ScormItem {
  identifier: string;
  title: string;
  /** Identifier of the parent item. Missing for items at the top level. */
  parent?: string;
  /** Path of the page to open. Headings have none. */
  launch?: string;
  /**
   * Query for the launch page, including the question mark.
   */
  parameters?: string;
  /**
   * An asset is never chosen as the part to launch first, even if it has a page.
   */
  isAsset?: boolean;
  /**
   * Identifiers of other items, passed on to the app as they are. If missing, the user data has no
   * such entry.
   */
  prerequisites?: string;
  /**
   * Score needed for passing, such as 80 in TEST_PACKAGE. The script of the quiz doesn't look at
   * it and sets its status from the number of right answers.
   */
  masteryscore?: number;
}

export interface ScormOrganization {
  identifier: string;
  title: string;
  /**
   * The order matters: the id of a part results from its position, so a new item in the middle
   * shifts the ids of all later parts.
   */
  items: ScormItem[];
}

export interface ScormPackage {
  organizations: ScormOrganization[];
  /**
   * Contents by path. The launch page of an item has to be one of these paths.
   */
  files: Record<string, string>;
}

/** A page with questions. It stores every answer, the score and the current position. */
const QUIZ = `const questions = [
  ['Which rod is pulled?', ['The upper one', 'The lower one'], 1],
  ['What can’t a triangle do?', ['Lean', 'Carry'], 0],
  ['Who checks the rivets?', ['Nobody', 'You do'], 1],
];
const place = document.querySelector('main');
const answers = JSON.parse(get('cmi.suspend_data') || '[]');
if (get('cmi.core.lesson_status') === 'not attempted') set('cmi.core.lesson_status', 'incomplete');
function show() {
  const number = answers.length, [text, options] = questions[number] || [];
  set('cmi.core.lesson_location', String(number));
  place.replaceChildren();
  const add = (name, text) => place.appendChild(Object.assign(document.createElement(name), { textContent: text }));
  if (!text) {
    const points = answers.filter((answer, index) => answer === questions[index][2]).length;
    add('p', 'Your score: ' + Math.round(100 * points / questions.length));
    add('button', 'Finish').onclick = () => { finish(''); place.replaceChildren(); add('p', 'Done. You can go back now.'); };
    return;
  }
  add('h2', 'Question ' + (number + 1) + ' of ' + questions.length);
  add('p', text);
  options.forEach((option, index) => add('button', option).onclick = () => answer(index));
}
function answer(index) {
  const number = answers.length, isRight = index === questions[number][2], name = 'cmi.interactions.' + number + '.';
  answers.push(index);
  set(name + 'id', 'question' + (number + 1));
  set(name + 'type', 'choice');
  set(name + 'student_response', String(index));
  set(name + 'result', isRight ? 'correct' : 'wrong');
  const points = answers.filter((answer, index) => answer === questions[index][2]).length;
  set('cmi.core.score.raw', Math.round(100 * points / questions.length));
  set('cmi.core.score.max', 100);
  set('cmi.suspend_data', JSON.stringify(answers));
  set('cmi.core.lesson_status', answers.length < questions.length ? 'incomplete' : points > 1 ? 'passed' : 'failed');
  api.LMSCommit('');
  show();
}
show();`;

/** A page that several parts share. Each part is completed when it was read. */
const STEP = `const part = new URLSearchParams(location.search).get('part');
document.querySelector('h1').textContent = part;
const button = document.querySelector('button'), isDone = () => ['completed', 'passed'].includes(get('cmi.core.lesson_status'));
const show = () => document.querySelector('p').textContent = isDone() ? 'You have been here.' : 'Look around, and then go on.';
if (!isDone()) set('cmi.core.lesson_status', 'incomplete');
api.LMSCommit('');
show();
button.onclick = () => { set('cmi.core.lesson_status', 'completed'); show(); finish(''); button.disabled = true; };`;

/**
 * All steps open the same page and differ by the query: 'The near bank' gives
 * '?part=The%20near%20bank', which the script decodes and shows as the heading. Values in more win
 * over the ones above.
 */
const step = (identifier: string, title: string, more: Partial<ScormItem> = {}): ScormItem => ({
  identifier,
  title,
  launch: 'step.html',
  parameters: `?part=${encodeURIComponent(title)}`,
  ...more,
});

/**
 * The script fills the main element, so the body has to contain one. With two of three answers
 * right it stores the score 67 and 'passed', with one 33 and 'failed'. The answers are kept as
 * suspend data, so a later visit goes on at the next open question.
 */
export const QUIZ_PACKAGE: ScormPackage = {
  organizations: [
    {
      identifier: 'truss',
      title: 'Load the truss',
      items: [{ identifier: 'questions', title: 'Three questions', launch: 'index.html' }],
    },
  ],
  files: {
    ...SHARED,
    'truss.svg': TRUSS,
    'index.html': page('Load the truss', '<img src="truss.svg" alt="A truss"><main></main>', QUIZ),
  },
};

/** The same questions. Here, the site sets the score that is needed for passing. */
const TEST_PACKAGE: ScormPackage = {
  ...QUIZ_PACKAGE,
  organizations: QUIZ_PACKAGE.organizations.map((organization) => ({
    ...organization,
    items: organization.items.map((item) => ({ ...item, masteryscore: 80 })),
  })),
};

/**
 * The items 'there' and 'andback' have no page and only group the steps that name them as parent.
 * isComplete() ignores such headings. The last step has two prerequisites, joined by an ampersand
 * in its XML form.
 */
const WALK_PACKAGE: ScormPackage = {
  organizations: [
    {
      identifier: 'walk',
      title: 'A walk over the bridge',
      items: [
        { identifier: 'map', title: 'Map', launch: 'map.html', isAsset: true },
        { identifier: 'there', title: 'There' },
        step('near', 'The near bank', { parent: 'there' }),
        step('bridge', 'The bridge', { parent: 'there', prerequisites: 'near' }),
        { identifier: 'andback', title: 'And back' },
        step('far', 'The far bank', { parent: 'andback', prerequisites: 'near&amp;bridge' }),
      ],
    },
  ],
  files: {
    ...SHARED,
    'step.html': page('A step', '<p></p><button>I have seen it</button>', STEP),
    'map.html': `<!doctype html><html lang="en"><meta charset="utf-8"><title>Map</title><link rel="stylesheet" href="shared/style.css"><h1>Map</h1>
<p>Near bank – bridge – far bank. You can’t get lost.</p></html>`,
  },
};

/**
 * Numbering goes on across organizations: with instance 7, 'short' is 700, its step 701, 'long'
 * 702 and its steps 703 and 704. The files of the walk are reused because step() needs
 * 'step.html'.
 */
const TWO_WAYS_PACKAGE: ScormPackage = {
  organizations: [
    { identifier: 'short', title: 'The short way', items: [step('over', 'Over the river')] },
    {
      identifier: 'long',
      title: 'The long way',
      items: [step('around', 'Around the lake'), step('up', 'Up the hill')],
    },
  ],
  files: WALK_PACKAGE.files,
};

/**
 * The manifest names only the organizations, not their items. Titles and identifiers go into the
 * XML without escaping, so they must not contain markup characters. The files are spread last, so
 * one called 'imsmanifest.xml' would replace the generated manifest.
 */
export const zipPackage = ({ files, organizations }: ScormPackage): Blob =>
  zip({
    'imsmanifest.xml': `<?xml version="1.0"?><manifest><organizations>${organizations
      .map(({ identifier, title }) => `<organization identifier="${identifier}"><title>${title}</title></organization>`)
      .join('')}</organizations></manifest>`,
    ...files,
  });

/** The packages of all activities, by file name. */
export const PACKAGES: Record<string, ScormPackage | undefined> = {
  'truss.zip': QUIZ_PACKAGE,
  'walk.zip': WALK_PACKAGE,
  'two-ways.zip': TWO_WAYS_PACKAGE,
  'test.zip': TEST_PACKAGE,
  'counter.zip': COUNTER_PACKAGE,
  'window.zip': WINDOW_PACKAGE,
};
