/*
 * Runs tables of addresses through the helpers and compares the answers: splitting, resolving
 * against a base, comparing, judging what a user typed, and joining paths. The helpers are static
 * and work on plain strings, so the tests need no set-up and share no state.
 */
import { expect, it } from 'vitest';
import { CorePath } from './path';
import { CoreUrl, type CoreUrlParts } from './url';

it.each<[url: string, parts: CoreUrlParts | undefined]>([
  [
    'HTTPS://ann:x@school.example:8080/a/b?c=d#e',
    {
      protocol: 'https',
      credentials: 'ann:x',
      domain: 'school.example',
      port: '8080',
      path: '/a/b',
      query: 'c=d',
      fragment: 'e',
    },
  ],
  ['javascript:alert(1)', { protocol: 'javascript', path: 'alert(1)' }],
  ['file:///a.png', { protocol: 'file', path: '/a.png' }],
  ['a b', undefined],
  ['', undefined],
])('splits %j', (url, parts) => {
  // The parser sets absent parts to undefined, and toEqual ignores such keys. So a row lists only
  // the parts that its address has.
  expect(CoreUrl.parse(url)).toEqual(parts && { ...parts });
});

it('makes addresses absolute and relative', () => {
  const base = 'https://school.example/learn/';
  // The slash at the end of the base matters: without it, "x.php" would replace "learn" instead of
  // going below it. "//cdn.example/a" takes only the protocol from the base, and "mailto:" is
  // complete by itself, so it stays as it is.
  expect(
    ['/mod/x.php', 'x.php', '//cdn.example/a', 'mailto:a@b.c', `${base}x`].map((url) =>
      CoreUrl.toAbsoluteURL(base, url),
    ),
  ).toEqual(['https://school.example/mod/x.php', `${base}x.php`, 'https://cdn.example/a', 'mailto:a@b.c', `${base}x`]);
  const urls = [`${base}mod/x.php?d=1#p`, 'http://school.example/learn', 'https://school.example/learning'];
  // The protocol isn't compared, so the "http" address still matches and leaves nothing.
  // "learning" also begins with "learn", but "ing" follows where only "/", "?", "#" or the end is
  // accepted, so that address comes back whole.
  expect(urls.map((url) => CoreUrl.toRelativeURL(base, url))).toEqual([
    'mod/x.php?d=1#p',
    '',
    'https://school.example/learning',
  ]);
});

it('compares domains and paths', () => {
  // Both become "school.example:/a": the case of the domain, the last slash and the query don't
  // count.
  expect(CoreUrl.sameDomainAndPath('http://School.example/a/', 'school.example/a?x=1')).toBe(true);
  expect(CoreUrl.sameDomainAndPath('https://school.example:81/a', 'https://school.example/a')).toBe(false);
});

it.each<[text: string, isAddress: boolean]>([
  ['school.example', true],
  [' https://school.example/learn ', true],
  ['127.0.0.1:4300', true],
  ['localhost', true],
  ['http://intranet', true],
  ['school', false],
  ['my school.example', false],
  ['', false],
  ['https://', false],
])('knows whether %j can be a site', (text, isAddress) => {
  expect(CoreUrl.isValidKestroUrl(text)).toBe(isAddress);
});

it.each<[text: string, guess: string]>([
  ['https://school.example/learn/course/view.php?id=2', 'https://school.example/learn'],
  ['school.example/login/index.php', 'school.example'],
  ['https://school.example/learn/my/', 'https://school.example/learn'],
  ['school.example:8080/unknown', 'school.example:8080'],
  ['school.example', 'school.example'],
])('guesses the site of %s', (text, guess) => {
  // An unknown path such as "/unknown" is dropped whole, while the port stays.
  expect(CoreUrl.guessKestroDomain(text)).toBe(guess);
});

it('finds the player of a Vimeo video', () => {
  const player = 'https://player.vimeo.com/video/123';
  const urls = ['https://vimeo.com/123/ab1', `${player}?x=1&h=ab1`, 'https://vimeo.com/about'];
  // The key "ab1" is found in the path or in "h", and other parameters are lost. "about" isn't a
  // number, so there is no video.
  expect(urls.map((url) => CoreUrl.getVimeoPlayerUrl(url))).toEqual([
    `${player}?dnt=1&h=ab1`,
    `${player}?dnt=1&h=ab1`,
    undefined,
  ]);
});

it('joins paths with one slash', () => {
  const parts = [
    ['a/', '/b'],
    ['a', 'b'],
    ['', 'b'],
    ['a/', ''],
  ];
  expect(parts.map(([left, right]) => CorePath.concatenatePaths(left, right))).toEqual(['a/b', 'a/b', 'b', 'a/']);
});
