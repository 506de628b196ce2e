/*
 * Compares pairs of HTML with isSameText in its default mode, where tags count: other spellings of
 * one text and empty forms are equal, while another word, format or a lone picture is a change.
 */
import { expect, it } from 'vitest';
import { isSameText } from './same-text';

it.each<[string, string | null, string | null, boolean]>([
  [
    'another way of writing it',
    '<p>Caf&eacute;<br />&#39;<b>now</b>&#39;</p>',
    "<p>Café<br>'<strong>now</strong>'</p>",
    true,
  ],
  ['no text', '', null, true],
  ['an empty paragraph', '<p></p>', null, true],
  ['another word', '<p>One</p>', '<p>Two</p>', false],
  ['another format', '<p>One</p>', '<p><em>One</em></p>', false],
  ['a picture in place of nothing', null, '<p><img src="a.png"></p>', false],
])('tells a change by the user from what the editor does: %s', (_, before, now, expected) =>
  expect(isSameText(before, now)).toBe(expected),
);
