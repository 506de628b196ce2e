/** Texts by page title. */
export type Pages = Record<string, string>;

/**
 * The position of a name decides the content of its page, so inserting or moving one changes
 * others. Quay Street is at index 16: 112 % 30 + 4 makes 26 houses, and (16 + 5) % 22 leads to
 * Vine Street, from where the modulo wraps round to Elm Row. With 22 names, steps of five pass
 * through every street before they come back to the first. The page about the harbour links to
 * Quay Street by its exact name, so a new name has to be entered there as well.
 */
const STREETS = [
  'Anchor Lane',
  'Baker Street',
  'Cat Alley',
  'Dove Court',
  'Elm Row',
  'Ferry Road',
  'Garden Way',
  'Hill Steps',
  'Ivy Passage',
  'Jasmine Walk',
  'Kiln Yard',
  'Lantern Street',
  'Mill Race',
  'North Gate',
  'Orchard Lane',
  'Potters’ Corner',
  'Quay Street',
  'Ropewalk',
  'Salt Market',
  'Tower Square',
  'Upper Wall',
  'Vine Street',
];

/** The wiki that the whole class writes together. It is about a town. */
export const PAGES_OF_ALL: Pages = {
  Welcome:
    '<p>This is our town, written by all of us. Mend whatever is wrong, and add what is missing.</p>' +
    '<p>Begin at [[The harbour]], climb up to [[The lighthouse]], or read what people ask: [[Q+A]].</p>' +
    '<p>Nobody has written about [[The old tram]] yet. It is yours.</p>',
  'The harbour':
    '<p>Everything that came to our town came through here.</p><p><img src="@@PLUGINFILE@@/harbour.svg" alt="Two boats in the harbour" width="320"></p>' +
    '<h3>History</h3><p>First there was a jetty, then a wall, and then a war about the wall. Stones of it are in half of the houses of [[Quay Street]].</p>' +
    '<h3>The crane</h3><p>It lifts eleven tonnes, and sings while it does.</p><h4>Who may use it</h4><p>Ask at the office before noon.</p>' +
    '<h3>Where to eat</h3><p>Fried fish at the second stall. Not at the first one. See [[Best places to eat]].</p>',
  'The lighthouse': '<p>112 steps. Somebody is counting them again.</p>',
  'Q+A': '<p><b>Why are all the doors blue?</b></p><p>The paint was left over from the boats.</p>',
  ...Object.fromEntries(
    STREETS.map((name, index) => [
      name,
      `<p>${name} has ${((index * 7) % 30) + 4} houses. It leads to [[${STREETS[(index + 5) % STREETS.length]}]].</p>`,
    ]),
  ),
};

/** Individual wikis by user name. */
export const PAGES_OF_PEOPLE: Record<string, Pages> = {
  bilal: {
    'My notebook': '<p>Ideas for the lighthouse. And a list: [[Books]].</p>',
    Books: '<p>The one about the whale.</p>',
  },
  chiara: { 'My notebook': '<p>Nothing so far, but in green ink.</p>' },
};

/** Wikis of groups, by group id. */
export const PAGES_OF_GROUPS: Record<number, Pages> = {
  91: { 'Our region': '<p>We have three rivers, and two of them are the same. More in [[Where they meet]].</p>' },
  92: { 'Our region': '<p>Valleys are mountains for people who like to sit.</p>' },
};

/**
 * The shapes are painted in order, each over the ones before: backdrop, water from y = 104 down to
 * 160, two hulls, then masts and sails. The hulls begin at 100 and 106 and so have to come after
 * the water, which would cover them otherwise. The xmlns attribute is required for an SVG that is
 * loaded as a file of its own, as by an img element.
 */
export const PICTURE = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 160"><rect width="320" height="160" fill="#cfe3e6"/>
  <path d="M0 104h320v56H0z" fill="#3f7f86"/><g fill="#8a3b2a"><path d="M50 100h84l-14 20H64zM190 106h64l-10 16h-44z"/></g>
  <path d="M90 40v58M90 44l34 46H90zM222 62v42M222 64l-26 34h26z" fill="#fff" stroke="#4a2a20" stroke-width="2"/></svg>`;
