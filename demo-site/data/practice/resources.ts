/*
 * Builds the course section with content to read and open, from pages and files to links, books
 * and meetings. The constants are evaluated once on import, while the helpers for sounds, films
 * and PDFs run on each call. Files are keyed by path, but a page refers to them by encoded URL:
 * `drawings/truss%20of%20steel.svg?time=1` means the key `drawings/truss of steel.svg`. Settings
 * travel in `record` or `customdata`. Those in `displayoptions` are serialised PHP, where the
 * number after `s:` must equal the length of the text in bytes, 10 for `printintro`. Entries
 * without files or a link cover the empty cases.
 */
import { bilingual } from '../../text-filter';
import type { SiteSection } from '../courses';
import { ARCH, BEAM, CABLES, TRUSS } from '../courses/drawings';
import { module, page, pdf } from '../courses/make';
import { sound, video } from '../media';
import { BOOK, HANDBOOK } from './books';
import { PACKAGE, WORKSHEET } from './packages';

/** Setting that hides the description and the date, in the form in which the site stores it. */
const HIDE_ALL = 'a:2:{s:10:"printintro";i:0;s:17:"printlastmodified";i:0;}';

/** Setting that shows all details of a file, with their values. */
const DETAILS =
  'a:5:{s:10:"printintro";i:1;s:8:"showsize";i:1;s:8:"showtype";i:1;s:8:"showdate";i:1;s:11:"filedetails";' +
  'a:3:{s:4:"size";i:379;s:9:"extension";s:3:"PDF";s:12:"uploadeddate";i:1765000000;}}';

/**
 * Gives the folder "Five hundred files" its contents. The index starts at 0, so the first entry is
 * `Sheet 1.txt` with the text "Sheet 1 of 500", and the last is `Sheet 500.txt`. The total stands
 * in the text as well as in `length`, so both have to change together. The numbers have no leading
 * zeros: the object keeps the entries in counting order, but a plain sort by name puts `Sheet
 * 10.txt` before `Sheet 2.txt`.
 */
const MANY_FILES = Object.fromEntries(
  Array.from({ length: 500 }, (_, index) => [`Sheet ${index + 1}.txt`, `Sheet ${index + 1} of 500`]),
);

// Values of the setting for how a resource is displayed.
const EMBED = 1;
/**
 * Goes into `record.display`, like its neighbours. Two links use it: one to a page of the site,
 * and one whose `javascript:` address is no web page, so the frame is requested for a normal
 * address and for one that can't be framed.
 */
const FRAME = 2;
/**
 * Used for the sound that is to be played elsewhere. The document, the drawing and the worksheet
 * set no `display` at all, so together they cover files with and without an explicit choice.
 */
const DOWNLOAD = 4;
/**
 * Used for the link "Straight to the browser". The link "A page elsewhere" also leads away from
 * the site but sets no `display`, so the two show the difference that this value makes.
 */
const OPEN = 5;

/** The activities have the ids 9360 to 9399. */
export const resources = (): SiteSection => ({
  id: 910,
  name: 'To read and to open',
  modules: [
    module(9360, 'label', 'Read first', {
      description:
        '<p><b>Nothing here has to be done.</b> Open what you like, download it, and try it again on the train.</p>' +
        '<p><img src="@@PLUGINFILE@@/cables.svg" alt="A suspension bridge"></p>',
      files: { 'cables.svg': CABLES },
    }),
    module(9361, 'page', 'A page with pictures & sounds', {
      completion: ['View'],
      description: `<p>${bilingual('Two drawings, a sound and a table to print.', 'Zwei Zeichnungen, ein Ton und eine Tabelle zum Drucken.')}</p>`,
      files: {
        'index.html':
          `<p>${bilingual('Press a beam and it bends.', 'Drück auf einen Balken, und er biegt sich.')}</p>` +
          '<p><img src="beam.svg" alt="A beam under a load"></p>' +
          '<p>Make triangles and it doesn\'t.</p><p><img src="drawings/truss%20of%20steel.svg?time=1" alt="A truss"></p>' +
          '<p>This is how it hums: <audio controls src="hum.wav"></audio></p><p><a href="Table.pdf">All lengths in one table</a></p>',
        'beam.svg': BEAM,
        'drawings/truss of steel.svg': TRUSS,
        'hum.wav': sound(),
        'Table.pdf': pdf('All lengths'),
      },
    }),
    module(9362, 'page', 'A page and nothing else', {
      description: '<p>Only the summary shows this.</p>',
      record: { displayoptions: HIDE_ALL },
      files: page(
        ...Array.from(
          { length: 30 },
          (_, index) => `Paragraph ${index + 1}. It goes on for a while, as some texts do, and has nothing to say.`,
        ),
      ),
    }),
    module(9363, 'resource', 'A document', {
      completion: ['View'],
      files: { 'Course guide.pdf': pdf('A document') },
      description: '<p>Opens in your reader.</p>',
      customdata: { displayoptions: DETAILS },
    }),
    module(9364, 'resource', 'A worksheet with scripts', { files: WORKSHEET }),
    module(9365, 'resource', 'A drawing', { files: { 'arch.svg': ARCH }, description: '<p>Shown where you are.</p>' }),
    module(9366, 'resource', 'A sound to play elsewhere', {
      files: { 'hum.wav': sound() },
      record: { display: DOWNLOAD },
    }),
    module(9367, 'resource', 'A film', { files: { 'pebble.webm': video() }, record: { display: EMBED } }),
    module(9368, 'folder', 'A folder with folders', {
      description: '<p>Drawings, and what to do with them.</p>',
      files: {
        'b.pdf': pdf('The second'),
        'Arch #3 & café, 100%.txt': 'The first',
        'Drawings/arch.svg': ARCH,
        'Drawings/Old/beam.svg': BEAM,
        'Old/truss.svg': TRUSS,
      },
    }),
    module(9369, 'folder', 'Five hundred files', { files: MANY_FILES }),
    module(9370, 'folder', 'An empty folder'),
    module(9371, 'url', 'A page elsewhere', {
      link: 'https://example.com/bridges',
      description: '<p>Opens in the browser.</p>',
      completion: 'manual',
    }),
    module(9372, 'url', 'A picture on the site', {
      link: '@@SITE@@/theme/image.php/boost/page/1/monologo.svg',
      record: { display: EMBED },
    }),
    module(9373, 'url', 'A page in a frame', { link: '@@SITE@@/about.php', record: { display: FRAME } }),
    module(9374, 'url', 'The forum of the whole site', { link: '@@SITE@@/mod/forum/view.php?id=101' }),
    module(9375, 'url', 'Straight to the browser', { link: 'https://example.com/at-once', record: { display: OPEN } }),
    module(9376, 'url', 'A link that is none', {
      link: 'javascript:alert(document.title)',
      record: { display: FRAME },
    }),
    module(9377, 'url', 'A link to nowhere'),
    module(9378, 'book', 'A book with chapters in chapters', {
      completion: ['View'],
      description: '<p>Ten minutes, with pictures.</p>',
      files: BOOK,
    }),
    module(9379, 'book', 'A small book without page turning', {
      files: HANDBOOK,
      record: { numbering: 2, navstyle: 0 },
    }),
    module(9380, 'imscp', 'A content package', {
      description: '<p>Pages that were made elsewhere.</p>',
      files: PACKAGE,
    }),
    module(9381, 'lti', 'A tool', {
      description: '<p>It gets to know your name.</p>',
      record: { showdescriptionlaunch: true },
    }),
    module(9382, 'lti', 'A tool that is broken', { record: { endpoint: 'ftp://tool.example' } }),
    module(9383, 'bigbluebuttonbn', 'A meeting that is going on', {
      description: '<p>Come in.</p>',
      record: { startedat: -900, participantcount: 4, moderatorcount: 1 },
    }),
    module(9384, 'bigbluebuttonbn', 'A meeting to start', { dates: { Opens: -1, Closes: 30 } }),
    module(9385, 'bigbluebuttonbn', 'A full room', {
      record: { startedat: -300, participantcount: 7, moderatorcount: 3, userlimit: 10 },
    }),
    module(9386, 'bigbluebuttonbn', 'Recordings only', { record: { features: ['showrecordings'] } }),
    module(9387, 'bigbluebuttonbn', 'A room for each group', {
      groupmode: 2,
      record: { startedat: -60, participantcount: 2, moderatorcount: 1 },
    }),
  ],
});
