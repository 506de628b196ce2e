/*
 * Checks how addresses are read, changed and built, mostly with tables of an input and the exact
 * result. The largest part concerns files of a site: an address gets a token or access key so that
 * it opens without a session, and loses it again. An address that doesn't qualify has to come back
 * unchanged, so in those rows the input and the result are equal.
 */
import { expect, it } from 'vitest';
import { CoreUrlUtils } from './url-utils';

const SITE = 'https://school.example/learn';
const PLAIN = `${SITE}/pluginfile.php/5/intro/a%20b.png`;
const WITH_TOKEN = `${SITE}/webservice/pluginfile.php/5/intro/a%20b.png`;
const WITH_KEY = `${SITE}/tokenpluginfile.php/key1/5/intro/a%20b.png`;

it.each<[url: string, accessKey: string | undefined, fixed: string]>([
  [PLAIN, undefined, `${WITH_TOKEN}?token=t1`],
  [`${PLAIN}?forcedownload=1&amp;preview=thumb`, undefined, `${WITH_TOKEN}?forcedownload=1&preview=thumb&token=t1`],
  [`${WITH_TOKEN}?token=old`, undefined, `${WITH_TOKEN}?token=t1`],
  [PLAIN.replace('https://', 'http://www.'), 'key1', WITH_KEY],
  [PLAIN, 'key1', WITH_KEY],
  [`${SITE}/pluginfile.php?file=/5/a.png`, 'key1', `${SITE}/webservice/pluginfile.php?file=/5/a.png&token=t1`],
  [
    'https://school.example/learning/pluginfile.php/5/a.png',
    'key1',
    'https://school.example/learning/pluginfile.php/5/a.png',
  ],
  [`${SITE}/course/view.php?id=2`, 'key1', `${SITE}/course/view.php?id=2`],
  ...[
    '../../../~mallory/a.png?file=1',
    '..\\..\\%2E%2e/~mallory/a.png?file=1',
    ...['%2f..%2f', '%252F%252e.%252F', '/%252%65%25%32%65/', '/..;/', '/.%2525252525252e/'].map(
      (parent) => `5${parent}~mallory/a.png`,
    ),
  ].map((path): [string, string, string] => [
    // "../" in this path leads to another site on the same server
    `${SITE}/pluginfile.php/${path}`,
    'key1',
    `${SITE}/pluginfile.php/${path}`,
  ]),
])('opens %s without a session', (url, accessKey, fixed) => {
  expect(CoreUrlUtils.fixPluginfileURL(url, 't1', SITE, accessKey)).toBe(fixed);
});

it('takes all secrets out of the address of a file', () => {
  // The last address starts with two tokens. Both are removed before t1 is added, and removing
  // that one also takes away the "?" that would be left.
  const urls = [
    WITH_KEY,
    `${WITH_TOKEN}?token=t1`,
    `${WITH_TOKEN}?token=t1&preview=1#x`,
    `${PLAIN}?token=t1`,
    CoreUrlUtils.fixPluginfileURL(`${PLAIN}?token=a&token=b`, 't1', SITE),
  ];
  expect(urls.map((url) => CoreUrlUtils.unfixPluginfileURL(url, SITE))).toEqual([
    PLAIN,
    PLAIN,
    `${PLAIN}?preview=1#x`,
    PLAIN,
    PLAIN,
  ]);
});

it('adds parameters', () => {
  // New parameters go before the fragment. Null is left out, "&" is encoded as it would end the
  // value, and a value that is already encoded isn't encoded twice.
  expect(CoreUrlUtils.addParamsToUrl('/a?x=1#old', { y: 'b&c', z: null, u: 'https%3A%2F%2F' })).toBe(
    '/a?x=1&y=b%26c&u=https%3A%2F%2F#old',
  );
  expect(CoreUrlUtils.addParamsToUrl('/a', {}, 'new')).toBe('/a#new');
});

it('reads parameters', () => {
  // The value of "u" is cut off in the middle of an encoded character. Reading it must not throw,
  // and its result is left open here.
  expect(CoreUrlUtils.extractUrlParams('/a?x=1%202&u=%E0%A4%A#p40')).toMatchObject({ x: '1 2', urlHash: 'p40' });
  expect(CoreUrlUtils.extractUrlParams('/a')).toEqual({});
});

// A protocol needs "://" after it, while a scheme needs just ":". A slash or "?" before the colon
// means that there is neither. Spaces at the start and line breaks are dropped for the scheme
// alone.
it.each<[url: string, protocol: string | undefined, scheme: string | undefined]>([
  ['HTTPS://a.example', 'https', 'https'],
  ['didavivirevad://link=x', 'didavivirevad', 'didavivirevad'],
  ['a.example/x:y', undefined, undefined],
  ['page.html?x=a:b', undefined, undefined],
  [' java\nscript:alert(1)', undefined, 'javascript'],
  ['mailto:a@b.example', undefined, 'mailto'],
])('reads the protocol of %j', (url, protocol, scheme) => {
  expect([CoreUrlUtils.getUrlProtocol(url), CoreUrlUtils.getUrlScheme(url)]).toEqual([protocol, scheme]);
});

it('tells files of the device from those of a site on the same machine', () => {
  // The app's own origin counts as the device, but the same machine with another port, here 1,
  // doesn't.
  const urls = [
    `${location.origin}/_local/a.png`,
    'file:///a.png',
    'kestroappfs://localhost/a.png',
    'http://localhost:1/a.png',
    PLAIN,
    'a.png',
  ];
  expect(urls.map((url) => CoreUrlUtils.isLocalFileUrl(url))).toEqual([true, true, true, false, false, false]);
});

it('makes an address of what somebody typed', () => {
  expect(['school.example/', 'HTTP://school.example', 'ftp://x'].map((url) => CoreUrlUtils.formatURL(url))).toEqual([
    'https://school.example',
    'http://school.example',
    'ftp://x',
  ]);
  expect(['https://a.example/x', 'www.a.example'].map((url) => CoreUrlUtils.addOrRemoveWWW(url))).toEqual([
    'https://www.a.example/x',
    'a.example',
  ]);
  // An "@" after the first slash belongs to the path. Of several before it, the last one ends the
  // name, so an email address can be a user name.
  expect(
    ['ann@a.example/x', 'https://a.example/@x', 'ann@b.example@a.example'].map((url) =>
      CoreUrlUtils.getUsernameFromUrl(url),
    ),
  ).toEqual(['ann', undefined, 'ann@b.example']);
});

// A start time is converted to seconds: 1m5s is 65. A playlist without a video uses "videoseries",
// and a host that merely begins with "youtube.com" isn't accepted.
it.each<[url: string, embedded: string | undefined]>([
  ['https://www.youtube.com/watch?v=dQw4w9_WgXc&t=1m5s', 'https://www.youtube.com/embed/dQw4w9_WgXc?start=65'],
  ['https://youtu.be/dQw4w9_WgXc', 'https://www.youtube.com/embed/dQw4w9_WgXc'],
  ['//m.youtube.com/shorts/abc?list=L1', 'https://www.youtube.com/embed/abc?list=L1'],
  ['https://www.youtube.com/playlist?list=L1', 'https://www.youtube.com/embed/videoseries?list=L1'],
  ['https://www.youtube.com/about', undefined],
  ['https://youtube.com.example/watch?v=abc', undefined],
  ['', undefined],
])('embeds the video %s', (url, embedded) => {
  expect(CoreUrlUtils.getYoutubeEmbedUrl(url)).toBe(embedded);
});

it('writes a link that shows what it is given', () => {
  // The quote has to be escaped, as it would otherwise end the href attribute.
  expect(CoreUrlUtils.buildLink('https://a.example?a=1&b="', '<b>')).toBe(
    '<a href="https://a.example?a=1&amp;b=&quot;">&lt;b&gt;</a>',
  );
});
