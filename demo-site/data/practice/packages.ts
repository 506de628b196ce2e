/*
 * Holds two sets of files, keyed by path, that work as small web sites: a worksheet with a script,
 * and a content package. `layOut` wraps each page and links the style sheet. Links between the
 * files are relative and have to match the keys, so renaming a file means changing each `href` and
 * `src` that leads to it, and for a page of the package also the `href` in `structure`.
 */
import { ARCH, BEAM } from '../courses/drawings';

/**
 * `up` leads from the page's folder back to the root, where `style.css` lies: `arches/one.html`
 * passes `../` and gets `../style.css`, while pages at the root leave it out. Title and body go in
 * unescaped, so both must already be HTML.
 */
const layOut = (title: string, body: string, up = ''): string => `<!doctype html><html lang="en"><meta charset="utf-8">
<meta name="viewport" content="width=device-width"><title>${title}</title><link rel="stylesheet" href="${up}style.css">
<h1>${title}</h1>${body}</html>`;

/**
 * Both sets contain this text as `style.css` at their root, so a change shows in the worksheet and
 * in the package.
 */
const STYLE =
  'body { margin: 1rem; font: 1.1rem/1.5 system-ui } img { max-width: 100% } button { padding: .5rem 1rem; font: inherit }';

/** The files of a page with a script, a style sheet and a picture. */
export const WORKSHEET = {
  'index.html': layOut(
    'How much does it carry?',
    `<p><img src="pictures/beam.svg" alt="A beam"></p>
    <p><button id="load">One more stone</button> <output id="count">0</output></p><p><a href="more/answer.html">The answer</a></p>
    <p><a href="https://example.com/bridges">Bridges elsewhere</a></p><script src="count.js"></script>`,
  ),
  'count.js':
    'let count = 0; document.getElementById("load").onclick = () => { document.getElementById("count").value = ++count; };',
  'style.css': STYLE,
  'pictures/beam.svg': BEAM,
  'more/answer.html': layOut(
    'The answer',
    '<p>More than you have stones.</p><p><a href="../index.html">Back</a></p>',
    '../',
  ),
};

/** The files of an IMS content package. It has a heading, and pages with links to each other. */
export const PACKAGE = {
  structure: JSON.stringify([
    { href: 'start.html', title: 'Start', level: 0, subitems: [] },
    {
      href: '',
      title: 'On arches',
      level: 0,
      subitems: [
        { href: 'arches/one.html', title: 'One arch', level: 1, subitems: [] },
        { href: 'arches/many.html', title: 'Many arches', level: 1, subitems: [] },
      ],
    },
    { href: 'end.html', title: 'The end', level: 0, subitems: [] },
  ]),
  'imsmanifest.xml': '<manifest/>',
  'start.html': layOut('Start', '<p>Go on to <a href="arches/one.html">one arch</a>.</p>'),
  'style.css': STYLE,
  'arch.svg': ARCH,
  'arches/one.html': layOut('One arch', '<p><img src="../arch.svg" alt="An arch"></p>', '../'),
  'arches/many.html': layOut('Many arches', `<p>${'<img src="../arch.svg" alt="An arch">'.repeat(3)}</p>`, '../'),
  'end.html': layOut('The end', '<p>That is all.</p>'),
};
