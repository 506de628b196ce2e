/*
 * Compares texts from the site with typed ones: entities and smiley pictures don't count beside
 * words, but two different smileys alone do.
 */
import { expect, test } from 'vitest';
import { hasSameWords } from './arrived';

test.each([
  ['<p>Yes &amp; no</p>', 'Yes & no', true],
  ['<p>Thanks <img class="emoticon" alt="smile">, bye</p>', 'Thanks :-), bye', true],
  ['<p>See you (at 8)</p>', 'See you :) (at 8)', true],
  ['<p>Yes</p>', 'Yes, please', false],
  [':(', ':-)', false],
  [null, '', true],
])('%j is the same as %j: %s', (onSite, written, isSame) => {
  expect(hasSameWords(onSite, written)).toBe(isSame);
});
