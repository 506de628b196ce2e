/*
 * Feeds pairs of input and expected style sheets to `prefixCSS`. Each input goes through twice:
 * with `.p` the result is compared without its spacing, and with an empty prefix the text must
 * come back unchanged.
 */
import { expect, test } from 'vitest';
import { prefixCSS } from './prefix-css';

/**
 * Makes the browser's spacing irrelevant: `.p h1, .p h2 { color: red; }` becomes `.p h1,.p
 * h2{color:red}`.
 */
const simplify = (css: string): string =>
  css
    .replace(/\s+/g, ' ')
    .replace(/ ?([{}:;,]) ?/g, '$1')
    .replaceAll(';}', '}');

test.each([
  ['h1, h2 { color: red }', '.p h1,.p h2{color:red}'],
  ['a:is(b, c) { color: red }', '.p a:is(b,c){color:red}'],
  ['/* h1, { */ p { color: red } // a comment\n h2 { color: blue }', '.p p{color:red}.p h2{color:blue}'],
  ['p { background: url(//host/x.png) } h2 { color: blue }', '.p p{background:url("//host/x.png")}.p h2{color:blue}'],
  [`p { background: url("data:a(b)//c") }`, '.p p{background:url("data:a(b)//c")}'],
  [
    '@media (width > 1px) { p { color: red } } h2 { color: blue }',
    '@media (width > 1px){.p p{color:red}}.p h2{color:blue}',
  ],
  ['@keyframes x { from { color: red } }', '@keyframes x{0%{color:red}}'],
  ['@import "x.css"; p { color: red }', '.p p{color:red}'],
])('%s', (css, prefixed) => {
  expect(simplify(prefixCSS(css, '.p'))).toBe(prefixed);
  expect(prefixCSS(css, '')).toBe(css);
});
