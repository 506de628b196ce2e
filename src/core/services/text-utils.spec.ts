/*
 * Checks the text functions through the `CoreTextUtils` singleton, mostly by comparing results for
 * small inputs with exact values. Most cases stand alone, but some steps build on earlier ones in
 * the same test: an error object is changed and then read again, and the device or the language is
 * switched halfway. The file address tests go both ways, so that a text comes back exactly as it
 * was before its addresses were replaced.
 */
import { SecurityContext } from '@angular/core';
import { expect, it, vi } from 'vitest';
import { CoreError } from '@/core/classes/errors/error';
import { DomSanitizer, Translate } from '@/core/singletons';
import { playDevice } from '@/device/profile';
import { CoreTextUtils } from './text-utils';

it('reads JSON, or answers the default', () => {
  const log = vi.fn();
  expect([CoreTextUtils.parseJSON('{"a":', null, log), CoreTextUtils.parseJSON('[1,2]', null)]).toEqual([null, [1, 2]]);
  expect(log).toHaveBeenCalledOnce();
});

it('reads what a server has serialised', () => {
  // PHP counts bytes, and "ï" has two of them
  const text = 'a:4:{s:10:"printintro";s:1:"0";s:5:"naïf";b:1;s:3:"max";d:0.5;s:4:"list";a:2:{i:0;i:7;i:1;N;}}';
  // PHP arrays become plain objects even when their keys are numbers, so `list` is no JavaScript
  // array.
  expect(CoreTextUtils.unserialize(text)).toEqual({ printintro: '0', naïf: true, max: 0.5, list: { 0: 7, 1: null } });
  // The second text claims nine bytes for "x", so the reader lands behind the end, finds no ";"
  // there and throws, which `unserialize` turns into undefined.
  expect(['', 'a:1:{s:9:"x";i:1;}', 'x'].map((broken) => CoreTextUtils.unserialize(broken))).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});

it('finds the message of an error and adds to it', () => {
  const error = new CoreError('Broken');
  // The title is assigned to the same object, so the identity of a caught error is kept.
  expect(CoreTextUtils.addTitleToError(error, 'Title')).toBe(error);
  expect(CoreTextUtils.addTextToError(error, '!')).toMatchObject({ message: 'Broken!', title: 'Title' });
  // The order matters: `addTextToError` has changed `error` itself, so its message is "Broken!"
  // from here on.
  expect(
    [error, 'text', { error: 'inner' }, {}, undefined].map((one) => CoreTextUtils.getErrorMessageFromError(one)),
  ).toEqual(['Broken!', 'text', 'inner', undefined, undefined]);
  expect(CoreTextUtils.buildSeveralParagraphsMessage(['Some', error])).toBe('<p>Some</p><p>Broken!</p>');
  expect(CoreTextUtils.buildMessage([])).toBe('');
});

it.each<[html: string, text: string]>([
  ['<b>one\ntwo</b>', 'one two'],
  ['<p>one</p><p>two</p>', 'one two'],
  ['one<br>two &amp; three', 'one two & three'],
  ['a &lt;b&gt;', 'a <b>'],
  ['<img src="x" onerror="window.broken = 1">plain', 'plain'],
])('takes the tags out of %s', (html, text) => {
  // `trim` isn't set, so these cases also show that the break added after the last closing tag is
  // removed again: "two</p>" leaves no blank at the end.
  expect(CoreTextUtils.cleanTags(html, { singleLine: true })).toBe(text);
  expect(window).not.toHaveProperty('broken');
});

it('reads very long texts at once', () => {
  const count = 50_000;
  // Each text has a long run of blanks or line breaks, where a pattern that tried again from every
  // blank would take quadratic time.
  for (const html of ['</div>\n'.repeat(count), `<p>${'\n'.repeat(count)}`, `<p>${' '.repeat(count)}`]) {
    expect(CoreTextUtils.cleanTags(`${html}x`, { singleLine: true }).trim()).toBe('x');
  }
  expect(CoreTextUtils.hasHTMLTags('<a'.repeat(count))).toBe(false);
});

it('escapes and decodes HTML', () => {
  expect(CoreTextUtils.escapeHTML('<a b="&amp;">')).toBe('&lt;a b=&quot;&amp;amp;&quot;&gt;');
  expect(CoreTextUtils.escapeHTML('&amp; & <', false)).toBe('&amp; &amp; &lt;');
  // "&copy" stays because only references that end with a semicolon are decoded; otherwise the
  // parameter of an address would be damaged.
  expect(CoreTextUtils.decodeHTML('<b>&lt;i&gt; &eacute;&#39;</b>?a&copy=1')).toBe("<b><i> é'</b>?a&copy=1");
});

it('keeps the lines of a plain text', () => {
  expect(['a\nb', '<p>a\nb</p>', ''].map((text) => CoreTextUtils.formatHtmlLines(text))).toEqual([
    '<p>a<br>b</p>',
    '<p>a\nb</p>',
    '',
  ]);
});

it('knows blank HTML', () => {
  // `trim` also removes the no-break space, while an image counts as content although it has no
  // text.
  const texts = ['<p>&nbsp; </p>', undefined, '<p><img src="a"></p>', '<p>a</p>'];
  expect(texts.map((html) => CoreTextUtils.htmlIsBlank(html))).toEqual([true, true, false, false]);
});

// Tags such as `<b>` add no break, so "on" and "e" stay one word. A hyphen doesn't separate words,
// and a lone "!" counts as one.
it.each<[text: string, words: number]>([
  ['', 0],
  ['one', 1],
  ['<p>one two</p><p>three</p>', 3],
  ['one<br>two', 2],
  ['on<b>e</b>', 1],
  ['one—two', 2],
  ["it's  well-known&nbsp;!", 3],
])('counts the words of %j', (text, words) => {
  expect(CoreTextUtils.countWords(text)).toBe(words);
});

it('marks what was searched in the text only', () => {
  expect(CoreTextUtils.highlightText('<b title="b">B &amp; b</b>', 'b')).toBe(
    '<b title="b"><mark>B</mark> &amp; <mark>b</mark></b>',
  );
  // The searched text is escaped before it is compared, so "&" finds "&amp;" in the HTML.
  expect(CoreTextUtils.highlightText('A &amp; b', 'a & B')).toBe('<mark>A &amp; b</mark>');
});

it('changes plain texts', () => {
  // For 9, the first 8 characters are "one two ", which are cut at the last blank, and the
  // ellipsis follows.
  expect([CoreTextUtils.shortenText('one two three', 9), CoreTextUtils.shortenText('one', 3)]).toEqual([
    'one two…',
    'one',
  ]);
  expect(CoreTextUtils.substrReplace('abcd', 'x', 1, 2)).toBe('axd');
  expect('aXb').not.toMatch(new RegExp(CoreTextUtils.escapeForRegex('a.b')));
  expect(CoreTextUtils.removeSpecialCharactersForFiles('a/b?c:d é.txt')).toBe('a_b_c_d é.txt');
  expect(CoreTextUtils.replaceArguments('x?d=[[devicetype]]&o=[[other]]', { devicetype: 'a b' }, 'uri')).toBe(
    'x?d=a%20b&o=[[other]]',
  );
  expect([CoreTextUtils.decodeURIComponent('100%'), CoreTextUtils.decodeURI('a%20b')]).toEqual(['100%', 'a b']);
  expect([{ a: ['x', { b: '😀' }] }, { a: 'é' }].map((data) => CoreTextUtils.hasUnicodeData(data))).toEqual([
    true,
    false,
  ]);
});

it('shows an address on the map that the device has', () => {
  // A function, as the link depends on the device profile at the time of the call.
  const url = (): string | null =>
    DomSanitizer.sanitize(SecurityContext.URL, CoreTextUtils.buildAddressURL('Main Street 1'));
  expect(url()).toBe('geo:0,0?q=Main%20Street%201');
  playDevice('ios');
  expect(url()).toBe('https://maps.google.com?q=Main%20Street%201');
});

it('writes numbers for people', () => {
  const sizes = [500, 1536, 1024 ** 2 * 1.256, 5 * 1024 ** 3];
  expect(sizes.map((bytes) => CoreTextUtils.bytesToSize(bytes, 1))).toEqual(['500 bytes', '1.5 KB', '1.3 MB', '5 GB']);
  Translate.use('de');
  expect(CoreTextUtils.bytesToSize(1536)).toBe('1,5 KB');
  const numbers = [
    [3.14159, 2],
    [1.005, 2],
    [-2.5, 0],
    [1e-7, 2],
    [10.075, 2],
  ];
  // 1.005 becomes "1.005e2", which is 100.5, rounds to 101 and gives 1.01. The text of 1e-7 has an
  // exponent already, so it goes through `toFixed` instead.
  expect(numbers.map(([number, decimals]) => CoreTextUtils.roundToDecimals(number, decimals))).toEqual([
    3.14, 1.01, -3, 0, 10.08,
  ]);
  expect([5, 12].map((number) => CoreTextUtils.twoDigits(number))).toEqual(['05', '12']);
});

it('puts the addresses of files into a text and takes them out again', () => {
  const folder = 'https://school.example/webservice/pluginfile.php/5/mod/intro';
  // One folder in `filepath` plus the file name make two parts to cut off the address, which
  // leaves `folder`.
  const files = [{ filename: 'a b.png', filepath: '/x/', fileurl: `${folder}/x/a%20b.png?forcedownload=1` }];
  const text = '<img src="@@AREAFILES@@/x/a%20b.png"><a href="@@AREAFILES@@/c.pdf">c</a>';
  const shown = CoreTextUtils.replacePluginfileUrls(text, files);
  expect(shown).toBe(`<img src="${folder}/x/a%20b.png"><a href="${folder}/c.pdf">c</a>`);
  // Both forms of the address must be turned back into the placeholder, with and without
  // "/webservice".
  for (const sent of [shown, shown.replace('/webservice', '')])
    expect(CoreTextUtils.restorePluginfileUrls(sent, files)).toBe(text);
  expect(CoreTextUtils.replacePluginfileUrls(text, [])).toBe(text);
});

it('does the same with files of an answer that is being written', () => {
  const site = 'https://school.example';
  const answer = `<img src="${site}/draftfile.php/5/user/draft/77/a%20b.png">`;
  const files = [{ filename: 'a b.png', filepath: '/', fileurl: `${site}/webservice/pluginfile.php/9/a%20b.png` }];
  const { text } = CoreTextUtils.replaceDraftfileUrls(site, answer, files);
  expect(text).toBe(`<img src="${files[0].fileurl}">`);
  // The draft address can't be derived from `sent`, so it is looked up in the question's HTML and
  // matched to the file by its decoded path, "a b.png".
  for (const sent of [text, text.replace('/webservice', '')])
    expect(CoreTextUtils.restoreDraftfileUrls(site, sent, `<textarea>${answer}</textarea>`, files)).toBe(answer);
});
