/*
 * Tests the field handlers through their delegate, and the helpers for dates and form files
 * directly. Most tests are tables whose rows run one field type through one delegate method, with
 * `f_12` as the form name of the field with id 12. Tests that need the delegate get it from
 * `useDelegate`, which first logs in to a site and waits for the handlers.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { useLoggedInSite } from '@/testing/demo-site';
import { AddonModDataFieldsDelegate } from '../services/data-fields-delegate';
import type { AddonModDataEntryContent, AddonModDataFieldRecord } from '../types';
import { contentOfDay, dayOfContent, localDay, noonOf } from './date/day';
import { getFormFiles, setFormFiles } from './file/stored-files';

/**
 * Each call makes a new object. This matters for files, whose lists are kept by record object and
 * not only by id.
 */
const field = (type: string, more: Partial<AddonModDataFieldRecord> = {}): AddonModDataFieldRecord => ({
  id: 12,
  dataid: 3,
  type,
  name: 'Name',
  ...more,
});

async function useDelegate() {
  await useLoggedInSite();
  await AddonModDataFieldsDelegate.whenHandlersUpdated();
  return AddonModDataFieldsDelegate;
}

afterEach(() => {
  // The last test replaces a method on the prototype that all dates share, so it has to be put
  // back after each of its runs.
  vi.restoreAllMocks();
});

test('knows twelve types, and does nothing with others', async () => {
  const delegate = await useDelegate();
  const types = [
    'checkbox',
    'date',
    'file',
    'latlong',
    'menu',
    'multimenu',
    'number',
    'picture',
    'radiobutton',
    'text',
    'textarea',
    'url',
  ];
  expect(
    await Promise.all(
      types.map(async (type) => (await delegate.getComponentForField(field(type)))?.name.toLowerCase()),
    ),
  ).toEqual(types.map((type) => expect.stringContaining(type) as string));
  // No handler has this type. Even though the field is required, there is no message, and the
  // content comes back without the offline value.
  const unknown = field('hologram', { required: true });
  expect([
    await delegate.getComponentForField(unknown),
    delegate.hasFiles(unknown),
    delegate.hasFieldDataChanged(unknown, { f_12: 1 }),
    delegate.getFieldEditData(unknown, { f_12: 1 }),
    delegate.getFieldsNotifications(unknown),
    delegate.overrideData(unknown, { content: 'a' }, { '': 'b' }),
  ]).toEqual([undefined, false, false, [], undefined, { content: 'a' }]);
});

// A row holds the type, the form values, the stored content, whether they count as changed, and
// the expected pairs of subfield and value. Numbers compare by value, so `'0'` equals `'0.0'`, and
// different line ends in a text area are no change. Spaces around a URL do count as a change,
// although they are trimmed from the value that is sent.
test.each<[string, Record<string, unknown>, AddonModDataEntryContent, boolean, unknown[]]>([
  ['text', { f_12: 'a' }, { content: 'a' }, false, [['', 'a']]],
  ['number', { f_12: '0' }, { content: '0.0' }, false, [['', 0]]],
  ['number', { f_12: 0 }, {}, true, [['', 0]]],
  ['url', { f_12: ' https://a ' }, { content: 'https://a' }, true, [['0', 'https://a']]],
  ['menu', { f_12: '' }, { content: 'a' }, true, []],
  ['radiobutton', { f_12: '' }, { content: 'a' }, true, [['', '']]],
  ['checkbox', { f_12: ['a', 'b'] }, { content: 'a##b' }, false, [['', ['a', 'b']]]],
  ['multimenu', {}, {}, false, [['', []]]],
  [
    'date',
    { f_12: '2024-05-09T00:00:00.000Z' },
    { content: '1715212800' },
    false,
    [
      ['year', '2024'],
      ['month', '05'],
      ['day', '09'],
    ],
  ],
  ['date', { f_12: undefined }, {}, false, []],
  [
    'latlong',
    { f_12_0: 51.4779, f_12_1: 0 },
    { content: '51.4779', content1: '0.0' },
    false,
    [
      ['0', 51.4779],
      ['1', 0],
    ],
  ],
  [
    'latlong',
    { f_12_0: '51,4779', f_12_1: '0' },
    { content: '51.4779', content1: '0' },
    false,
    [
      ['0', '51.4779'],
      ['1', '0'],
    ],
  ],
  [
    'latlong',
    { f_12_0: 'north' },
    {},
    true,
    [
      ['0', 'north'],
      ['1', ''],
    ],
  ],
  [
    'textarea',
    { f_12: '<p></p>' },
    { content: '' },
    true,
    [
      ['', ''],
      ['content1', 1],
      ['itemid', undefined],
    ],
  ],
  [
    'textarea',
    { f_12: '# Fish & <https://a>\n- dry' },
    { content: '# Fish & <https://a>\r\n- dry', content1: '4' },
    false,
    [
      ['', '# Fish & <https://a>\n- dry'],
      ['content1', 4],
      ['itemid', undefined],
    ],
  ],
])('%s: %j beside %j', async (type, values, content, isChanged, parts) => {
  const delegate = await useDelegate();
  const data = delegate.getFieldEditData(field(type), values, content);
  // A missing subfield is read as empty text, which is how the rows write it.
  expect(data.map(({ subfield = '', value }) => [subfield, value])).toEqual(parts);
  expect(delegate.hasFieldDataChanged(field(type), values, content)).toBe(isChanged);
});

// A row holds the type, the raw values of the items, and a part of the expected message, or
// `undefined` for none. The number 0 is a value and passes, also as a latitude or longitude. Two
// quotation marks pass for a text, while empty text doesn't.
test.each<[string, string[], string | undefined]>([
  ['text', ['""'], undefined],
  ['text', [''], 'fill this in'],
  ['number', ['0'], undefined],
  ['checkbox', ['[]'], 'fill this in'],
  ['checkbox', ['["a"]'], undefined],
  ['date', ['"2024"', '"05"'], 'fill this in'],
  ['latlong', ['"1"', ''], 'latitude and longitude'],
  ['latlong', ['0', '0'], undefined],
  ['latlong', ['', ''], 'fill this in'],
  ['file', ['{"online":[],"offline":0}'], 'fill this in'],
  ['file', ['{"online":[],"offline":1}'], undefined],
  ['textarea', ['"<p> </p>"'], 'fill this in'],
])('a required %s with %j', async (type, values, text) => {
  // Dates get the subfields `0` and `1` here instead of names, which works because their handler
  // goes by position.
  const items = values.map((value, index) => ({
    fieldid: 12,
    subfield: type === 'textarea' ? '' : String(index),
    value,
  }));
  const notification = (await useDelegate()).getFieldsNotifications(field(type, { required: true }), items);
  if (text) expect(notification).toContain(text);
  else expect(notification).toBeUndefined();
});

test.each<[string, Record<string, unknown>, AddonModDataEntryContent]>([
  ['checkbox', { '': ['a', 'b'] }, { content: 'a##b' }],
  ['number', { '': 0 }, { content: '0' }],
  ['url', { 0: 'https://b' }, { content: 'https://b' }],
  ['date', { year: '2024', month: '05', day: '09' }, { content: '1715212800' }],
  ['date', { year: '', month: '', day: '' }, { content: '' }],
  ['latlong', { 0: 0, 1: '' }, { content: '0', content1: '' }],
  ['file', { file: { online: [], offline: 0 } }, { content: '', files: [] }],
  [
    'picture',
    { file: { online: [{ filename: 'a.png', fileurl: 'u' }], offline: 0 }, alttext: 'A' },
    {
      content: 'a.png',
      content1: 'A',
      files: [{ filename: 'a.png', fileurl: 'u' }],
    },
  ],
])('%s that waits as %j', async (type, offline, content) => {
  // Made anew for each row, as handlers may write into the content they are given.
  const original = { content: 'old', files: [{ filename: 'old' }] };
  // Only the properties named in the row are compared, so a row without `files` doesn't say what
  // happens to the old file.
  expect((await useDelegate()).overrideData(field(type), original, offline)).toMatchObject(content);
});

test('the search of a check box knows an empty list from none, a date only counts when it is wanted', async () => {
  const delegate = await useDelegate();
  const search = (type: string, values: Record<string, unknown>) => delegate.getFieldSearchData(field(type), values);
  // An empty list with `allreq` gives two items, the list and the flag. Without a list, the flag
  // is dropped as well.
  expect([
    search('checkbox', { f_12: [], f_12_allreq: true }).length,
    search('checkbox', { f_12_allreq: true }),
  ]).toEqual([2, []]);
  // In some time zones this moment is already 10 May, but only the first ten characters count.
  const date = { f_12: '2024-05-09T22:00:00Z' };
  expect([search('date', date), search('date', { ...date, f_12_z: true }).map(({ value }) => value)]).toEqual([
    [],
    ['2024', '05', '09', 1],
  ]);
});

test('the files of a form are compared with the one that is shown', async () => {
  const delegate = await useDelegate();
  const [thumb, picture] = [{ filename: 'thumb_a.png' }, { filename: 'a.png' }];
  const content = { content: 'a.png', content1: null, files: [thumb, picture] };
  // The delegate gets another record object below, so `getFormFiles` can find this list only by
  // the session id `3_12`.
  setFormFiles(field('picture'), [picture]);
  expect([
    delegate.hasFieldDataChanged(field('picture'), {}, content),
    delegate.hasFieldDataChanged(field('picture'), { f_12_alttext: 'A' }, content),
  ]).toEqual([false, true]);
});

test('two forms have files of their own', async () => {
  await useDelegate();
  // Both records have the same ids and thus the same session id, so only the map by object can
  // keep their lists apart.
  const [one, other] = [field('file'), field('file')];
  setFormFiles(one, [{ filename: 'a.png' }]);
  setFormFiles(other, []);
  expect([getFormFiles(one).length, getFormFiles(other).length]).toEqual([1, 0]);
});

test.each([-600, 0, 480])('a day is the same day %i minutes from UTC', (offset) => {
  // Only `localDay` reads this offset. `noonOf` and `getDate` both use the real time zone of the
  // machine, so they still agree.
  vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(offset);
  // This is noon on 9 May in the simulated zone: an offset of -600 gives 02:00 UTC, and `localDay`
  // subtracts the offset to get back to 12:00.
  const evening = Date.UTC(2024, 4, 9, 12) + offset * 60_000;
  expect([
    localDay(evening),
    dayOfContent(contentOfDay('2024-05-09')),
    new Date(noonOf('2024-05-09')).getDate(),
  ]).toEqual(['2024-05-09', '2024-05-09', 9]);
});
