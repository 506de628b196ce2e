/*
 * Checks how addresses of files turn into ids, revisions, folder names and package ids. The cases
 * start from one address with revision 3 and encoded signs in its name, and change a single trait
 * at a time. A handler registered before each test tells where the revision stands, which the ids
 * need in order to ignore it.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { CoreFilepool } from '@/core/services/filepool';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';

const SITE = 'https://s.example';
const FILE = `${SITE}/webservice/pluginfile.php/9/mod_resource/content/3/Notes%20%26%20more.v2.pdf`;

beforeEach(() => {
  CorePluginFileDelegate.registerHandler({
    name: 'Resource',
    component: 'mod_resource',
    isEnabled: async () => true,
    // Only the area "content" has a revision in its path. For the file above, the first group
    // catches "3", and the replacement turns it into 0, so revisions 3 and 12 end in the same
    // text.
    getComponentRevisionRegExp: ([, , area]) => (area === 'content' ? /\/mod_resource\/content\/(\d+)\// : undefined),
    getComponentRevisionReplace: () => '/mod_resource/content/0/',
  });
});

describe('ids of files', () => {
  const id = (url: string): string => CoreFilepool.getFileIdByUrl(url);

  // An empty token and a repeated parameter have to vanish too, and the encoded name has to equal
  // the decoded one, because the hash is made of the decoded address.
  it.each([
    `${FILE}?token=a1b2`,
    `${FILE}?forcedownload=1&token=a1&preview=thumb&offline=1&offline=0`,
    `${FILE}?token=#page=4`,
    FILE.replace('/content/3/', '/content/12/'),
    FILE.replace('/webservice/pluginfile.php/', '/tokenpluginfile.php/f00/'),
    FILE.replace('%20', ' ').replace('%26', '&amp;'),
  ])('are the same for %s', (url) => expect(id(url)).toBe(id(FILE)));

  // Parameters must be cut off before the name is decoded. In the other order, the "?" of "Why?
  // 1.pdf" would begin a query, and "C# 2.pdf" and "C# 3.pdf" could both shrink to "C".
  it('know names with signs that have a meaning in addresses', () => {
    const [first, second] = ['Why%3F%201.pdf', 'C%23%202.pdf'].map((name) => FILE.replace(/[^/]+$/, name));
    for (const url of [first, second]) expect(id(`${url}?token=a1&forcedownload=1`)).toBe(id(url));
    expect(id(second)).not.toBe(id(second.replace('2.pdf', '3.pdf')));
  });

  // An unknown parameter such as x=1 may select other content, so it stays part of the hash.
  it.each([
    `${FILE}?token=a&x=1`,
    FILE.replace('/9/', '/8/'),
    FILE.replace('/content/', '/intro/'),
    FILE.replace('mod_resource', 'mod_other'),
    FILE.replace('mod_resource', 'mod_other').replace('/3/', '/4/'),
  ])('differ for %s', (url) => expect(id(url)).not.toBe(id(FILE)));

  it.each([
    [FILE, 'Notes & more.v2'],
    [`${SITE}/webservice/pluginfile.php?file=/9/mod_x/intro/a/pic.png&token=a1`, 'pic'],
    ['https://www.gravatar.com/avatar/f00?s=100', 'gravatar_f00'],
    [`${SITE}/theme/image.php/boost/core/170/u/f1`, 'default_170_f1'],
    ['https://other.example/a/b.css?v=1', 'b'],
  ])('begin with the name: %s', (url, name) =>
    expect(id(url)).toMatch(new RegExp(`^${name.replace('.', '\\.')}_[\\da-f]{32}$`)),
  );
});

it('reads revisions', () => {
  const urls = [
    FILE,
    FILE.replace('/webservice/pluginfile.php/', '/tokenpluginfile.php/f00/'),
    FILE.replace('/content/', '/intro/'),
    `${SITE}/x`,
  ];
  // The access key form still yields 3. The area "intro" has no pattern, and the last address is
  // no plugin file, so both fall back to 0.
  expect(urls.map((url) => CoreFilepool.getRevisionFromUrl(url))).toEqual([3, 3, 0, 0]);
  expect(CoreFilepool.getRevisionFromFileList([{ url: FILE }, { fileurl: FILE.replace('/3/', '/7/') }])).toBe(7);
});

// The extension is kept for plugin files unless it is "php". Other addresses give the bare hash,
// even when they end in ".zip".
it.each([
  [
    `${SITE.replace('s.', 'site.')}/webservice/pluginfile.php/9/mod_scorm/package/0/pack.zip?token=a1`,
    '981e48c0f02013767712d0f8d9cb2884.zip',
  ],
  [`${FILE.replace('.pdf', '.php')}`, expect.stringMatching(/^[\da-f]{32}$/)],
  [`${SITE}/mod/imscp/view.zip`, expect.stringMatching(/^[\da-f]{32}$/)],
])('names the folder of the package %s', (url, name) => expect(CoreFilepool.getPackageDirNameByUrl(url)).toEqual(name));

it('names packages', () => {
  expect(CoreFilepool.getPackageId('mod_resource', 7)).toBe('55751a63865fe93d19e9fce1316d9549');
  expect(CoreFilepool.getPackageId('mod_resource', '7')).toBe('55751a63865fe93d19e9fce1316d9549');
});

// Only texts that are numbers as a whole are converted: "3-forum" must not become 3.
it.each([
  [12, 12],
  ['12', 12],
  [undefined, -1],
  ['forum-3', 'forum-3'],
  ['3-forum', '3-forum'],
  ['', ''],
])('takes %j as the component id %j', (given, expected) => expect(CoreFilepool.fixComponentId(given)).toBe(expected));
