/*
 * Sends drawings whose parts show each other through `CoreDomUtils.toSafeElement` and counts the
 * `id` attributes that are left. A part can only be shown by its name, so the count tells what was
 * decided about the drawing: all names go when the parts would add too many elements, and
 * otherwise they stay. The first two tables hold drawings that grow too far, the third holds
 * ordinary ones that must come through, and the last covers style sheets with thousands of rules.
 */
import { expect, it } from 'vitest';
import { CoreDomUtils } from '@/core/services/dom-utils';

/** A drawing of parts that each show the next one. */
function draw(count: number, part: (id: string, next: string) => string): string {
  const parts = Array.from({ length: count }, (_, index) => part(`a${index}`, `a${index + 1}`));
  return `<svg>${parts.join('')}<path id="a${count}" d="M0 0h1"></path></svg>`;
}

/**
 * This line has four points, so two lie between its ends and `marker-mid` draws the marker at
 * both. One path is therefore enough to double the next part. `countUses` finds 12 commands and
 * numbers here and counts 12 / 2 = 6 uses.
 */
const LINE = 'd="M0 0L1 1L2 1L3 1"';
const twice = (part: string): string => part + part;

// Each row is another way to write "show the next part twice": escaped or broken addresses,
// inherited styles, lists of masks, full addresses and rules of a style sheet.
it.each<[part: (id: string, next: string) => string]>([
  [(id, next) => `<g id="${id}">${twice(`<use href="#${next}"></use>`)}</g>`],
  [(id, next) => `<g id="${id}">${twice(`<use xlink:href="#%61${next.slice(1)}"></use>`)}</g>`],
  [(id, next) => `<g id="${id}">${twice(`<use href="#a&#10;${next.slice(1)}"></use>`)}</g>`],
  [(id, next) => `<mask id="${id}">${twice(`<path mask="url(#${next})"></path>`)}</mask>`],
  [(id, next) => `<mask id="${id}"><g mask="url(#${next})">${twice('<path mask="inherit"></path>')}</g></mask>`],
  [(id, next) => `<mask id="${id}"><path mask="url(#${next}), url(#${next}) var(--a,)"></path></mask>`],
  [(id, next) => `<mask id="${id}"><path style="mask: url(#${next}), URL( '#${next}' )"></path></mask>`],
  [(id, next) => `<clipPath id="${id}">${twice(`<path clip-path="u\\72l(\\23 ${next})"></path>`)}</clipPath>`],
  [(id, next) => `<pattern id="${id}">${twice(`<path fill="url(${location.href}#${next})"></path>`)}</pattern>`],
  [(id, next) => `<pattern id="${id}"><g stroke="url(&quot;#${next}&quot;)">${twice('<path></path>')}</g></pattern>`],
  [(id, next) => `<marker id="${id}"><path ${LINE} marker-mid="url(#${next})"></path></marker>`],
  [
    (id, next) =>
      `<style>b, svg .${id} { mask: url(#${next}) }</style><mask id="${id}">${twice(`<path class="${id}"></path>`)}</mask>`,
  ],
])('nothing refers to the parts of a drawing if they come to millions: %s', (part) => {
  // With 3 parts the last path is drawn 2 * 2 * 2 = 8 times, and all 4 names stay. With 24 it
  // comes to over 16 million, and all 25 names go. A row of 24 is shorter than `MOST_IN_A_ROW`, so
  // it is the number of elements that decides.
  const names = [3, 24].map((count) => CoreDomUtils.toSafeElement(draw(count, part)).querySelectorAll('[id]').length);
  expect(names).toEqual([4, 0]);
});

// In the last row, the `use` and the 200 elements of `a` each get the fill, and the pattern has
// 200 elements: 201 * 200 = 40,200, far more than the room for about 400 elements.
it.each([
  ['by a variable', '<g id="a" style="--a: url( #b )"></g><path id="b" style="mask: var(--a), var(--a)"></path>'],
  ['by an odd name', `<mask id="a'"><path mask="url(&quot;#a'&quot;)"></path></mask>`],
  ['by a name that is encoded in a wrong way', '<g id="%z1"><use href="#%z%31"></use></g>'],
  [
    'by all that another part shows',
    `<g id="a">${'<path></path>'.repeat(199)}</g><use href="#a" fill="url(#b)"></use><pattern id="b">${'<path></path>'.repeat(199)}</pattern>`,
  ],
])('the same goes for parts that are shown %s', (_, parts) => {
  expect(CoreDomUtils.toSafeElement(`<svg>${parts}</svg>`).querySelector('[id]')).toBeNull();
});

// These guard against limits that are too strict. The last line counts as 3,002 uses of its
// marker, each taking 3 from the room: 9,006, just below the 10,000 that even a small text has.
it.each([
  // a marker that is itself a line, and a line that is cut at its own edge
  `<style>path { marker-end: url(#m) }</style><svg><marker id="m"><path d="M0 0L4 4"></path></marker>${'<path d="M0 0L9 9"></path>'.repeat(900)}</svg>`,
  '<svg><clipPath id="c"><use href="#s"></use></clipPath><path id="s" clip-path="url(#c)"></path></svg>',
  // a diagram, a map, formulas and the curve of many values
  `<svg><symbol id="s">${'<path></path>'.repeat(20)}</symbol>${'<use href="#s" filter="url(#f)"></use>'.repeat(400)}</svg>`,
  `<svg><clipPath id="c"><path></path></clipPath><linearGradient id="g">${'<stop></stop>'.repeat(20)}</linearGradient><g fill="url(#g)">${'<path clip-path="url(#c)" stroke="url(#g)"></path>'.repeat(8000)}</g></svg>`,
  `<svg><path id="x"></path></svg>${`<svg>${'<use href="#x"></use>'.repeat(50)}</svg>`.repeat(400)}`,
  `<svg><marker id="m"><path></path></marker><path d="M0 0${'L12.5 3.25'.repeat(2000)}" marker-mid="url(#m)"></path></svg>`,
])('leaves the drawings of people unchanged: %#', (html) => {
  const before = CoreDomUtils.convertToElement(html).querySelectorAll('[id]').length;
  expect(CoreDomUtils.toSafeElement(html).querySelectorAll('[id]')).toHaveLength(before);
});

it.each([
  ['refer to a part of a drawing', '*{fill:url(#a);marker-mid:url(#a)}', 0],
  ['only refer to pictures', 'p:not(b){background:url(a.png)}', 1],
])('reads a text with thousands of rules at once if they %s', (_, rule, kept) => {
  // Styles such as `fill` also reach what is inside an element, so elements within each other
  // multiply the uses of every rule. `findReferences` has to stop counting early here.
  const nested = '<b>'.repeat(300) + '</b>'.repeat(300);
  const html = `<style>${rule.repeat(2000)}</style><svg><path id="a"></path></svg>${nested}`;
  expect(CoreDomUtils.toSafeElement(html).querySelectorAll('[id]')).toHaveLength(kept);
});
