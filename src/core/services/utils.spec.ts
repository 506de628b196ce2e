/*
 * Checks the general functions through the `CoreUtils` proxy, as callers use them, and not through
 * the modules that hold them. The two tables fix how settings and errors are judged. The tests
 * below them give small inputs with their full results, and some switch the language first, as
 * numbers and country names depend on it.
 */
import { expect, it } from 'vitest';
import { CoreAjaxError } from '@/core/classes/errors/ajax-error';
import { CoreError } from '@/core/classes/errors/error';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { Translate } from '@/core/singletons';
import { TransferError, TransferErrorCode } from '@/device/files/errors';
import { type CoreTreeNode, CoreUtils } from './utils';

// The flags are the expected answers of `isTrueOrOne` and `isFalseOrZero`. These are no opposites:
// an empty, missing or unknown value such as 2 or 'yes' is neither on nor off, so one function
// can't be replaced by the negation of the other.
it.each<[value: unknown, isOn: boolean, isOff: boolean]>([
  [true, true, false],
  [1, true, false],
  ['1', true, false],
  ['true', true, false],
  [false, false, true],
  [0, false, true],
  ['0', false, true],
  ['false', false, true],
  ['', false, false],
  [undefined, false, false],
  [null, false, false],
  [2, false, false],
  ['yes', false, false],
])('reads the setting %j', (value, isOn, isOff) => {
  expect([CoreUtils.isTrueOrOne(value), CoreUtils.isFalseOrZero(value)]).toEqual([isOn, isOff]);
});

// `isWebServiceError` wants an `errorcode` or an `exception`, and then rules out the codes in
// `NOT_JUDGED_CODES`. So `{ errorcode: 'x' }` is a refusal, but 'tokenexpired' isn't, even with an
// exception beside it. A wrong true would keep a change from being stored and sent again later.
it.each<[error: unknown, isRefusal: boolean]>([
  [new CoreWSError({ errorcode: 'attemptalreadyclosed', message: 'Closed' }), true],
  [new CoreWSError({ warningcode: 'cannotcomplete', message: 'No' }), true],
  [new CoreWSError({ exception: 'required_capability_exception', message: 'No' }), true],
  [new CoreWSError({ errorcode: 'userdeleted', message: 'Gone' }), true],
  [{ errorcode: 'x' }, true],
  [new CoreWSError({ message: 'Timeout' }), false],
  [new CoreWSError({ errorcode: 'sitepolicynotagreed', message: 'Agree first' }), false],
  [new CoreWSError({ errorcode: 'tokenexpired', exception: 'x', message: 'Log in' }), false],
  [new CoreWSError({ errorcode: 'invalidresponse', message: 'Rubbish' }), false],
  [
    new CoreWSError({ errorcode: 'errorcoursecontextnotvalid', exception: 'x', message: 'You are not in this course' }),
    false,
  ],
  [new CoreNetworkError('Offline'), false],
  [new CoreAjaxError('x'), false],
  [new CoreError('x'), false],
  [new TransferError(TransferErrorCode.CONNECTION, 'https://a.example', 'Broken', 'Failed to fetch'), false],
  ['text', false],
  [undefined, false],
])('knows whether the site has refused a change: %s', (error, isRefusal) => {
  expect(CoreUtils.isWebServiceError(error)).toBe(isRefusal);
});

it('copies values deeply', () => {
  const run = (): void => undefined;
  const source = { list: [{ a: 1 }], date: new Date(0), nothing: null, run };
  const copy = CoreUtils.clone(source);
  copy.list[0].a = 2;
  copy.date.setFullYear(2000);
  // A shallow copy would fail here, as both edits go into nested objects. `toEqual` compares
  // functions by identity, so `run` has to be handed over as it is.
  expect(source).toEqual({ list: [{ a: 1 }], date: new Date(0), nothing: null, run });
});

it('compares what the left value has', () => {
  // Keys that only the right value has, here `c` and `d`, don't count, so the arguments can't be
  // swapped.
  expect(CoreUtils.basicLeftCompare({ a: { b: [1] } }, { a: { b: [1], c: 2 }, d: 3 }, 3)).toBe(true);
  expect(CoreUtils.basicLeftCompare({ a: { b: 1 } }, { a: { b: 2 } }, 3)).toBe(false);
  expect(CoreUtils.sameAtKeyMissingIsBlank({ a: null }, { a: '' }, 'a')).toBe(true);
});

it('turns objects into lists and back', () => {
  // With true at the end, the list is in the order of the names: b, a becomes a, b.
  const list = CoreUtils.objectToArrayOfObjects({ b: 1, a: 2 }, 'name', 'value', true);
  expect(list).toEqual([
    { name: 'a', value: 2 },
    { name: 'b', value: 1 },
  ]);
  expect(CoreUtils.objectToKeyValueMap(list, 'name', 'value')).toEqual({ a: 2, b: 1 });
  // Entries with the same id must not overwrite each other: both stay in the list under 1.
  expect(
    CoreUtils.arrayToObjectMultiple(
      [
        { id: 1, x: 1 },
        { id: 1, x: 2 },
      ],
      'id',
    ),
  ).toEqual({
    1: [
      { id: 1, x: 1 },
      { id: 1, x: 2 },
    ],
  });
  // Nested values get their path in brackets, which are encoded too: `filter[ids][0]=2` is written
  // with %5B and %5D.
  expect(CoreUtils.objectToGetParams({ 'a b': 'c&d', filter: { from: 1, ids: [2, 3] } })).toBe(
    'a%20b=c%26d&filter%5Bfrom%5D=1&filter%5Bids%5D%5B0%5D=2&filter%5Bids%5D%5B1%5D=3',
  );
});

it('writes equal values as equal texts', () => {
  expect(CoreUtils.sortAndStringify({ b: [{ d: 1, c: 2 }], a: '5' })).toBe('{"a":"5","b":[{"c":2,"d":1}]}');
});

it('puts posts below their parents', () => {
  const posts = [
    { id: 1, parentid: 0 },
    { id: 3, parentid: 1 },
    { id: 2, parentid: 1 },
    { id: 4, parentid: 3 },
  ];
  // Reduces a node to its id and its children, so that a leaf is `[id, []]`.
  const ids = (nodes: CoreTreeNode<(typeof posts)[0]>[]): unknown =>
    nodes.map(({ id, children }) => [id, ids(children)]);
  // Post 1 is the root and isn't in the result, which starts with its children in the order of the
  // list: 3 before 2.
  expect(ids(CoreUtils.formatTree(posts, 'parentid', 'id', 1))).toEqual([
    [3, [[4, []]]],
    [2, []],
  ]);
});

it('makes a menu of a scale', () => {
  // 0 belongs to the default label, so the scale counts from 1.
  expect(CoreUtils.makeMenuFromList('Poor, Good', 'None')).toEqual([
    { label: 'None', value: 0 },
    { label: 'Poor', value: 1 },
    { label: 'Good', value: 2 },
  ]);
});

it('tests one site for all, or each', async () => {
  const isEnabled = async (id: string): Promise<boolean> => id !== 'b';
  // 'b' stays although `isEnabled` denies it, as the answer for one site decides for the whole
  // list here.
  expect(await CoreUtils.filterEnabledSites(['a', 'b'], isEnabled, false)).toEqual(['a', 'b']);
  expect(await CoreUtils.filterEnabledSites(['a', 'b'], isEnabled, true)).toEqual(['a']);
});

it('writes and reads numbers as people do', () => {
  expect([CoreUtils.formatFloat('7.50'), CoreUtils.formatFloat(undefined)]).toEqual(['7.5', '']);
  Translate.use('de');
  expect([CoreUtils.formatFloat(7.5), CoreUtils.unformatFloat('7,5', true), CoreUtils.unformatFloat('7.5')]).toEqual([
    '7,5',
    7.5,
    7.5,
  ]);
  // This is still in German. An empty text stays empty, while a text that is no number gives
  // false. Both are falsy, so callers must compare strictly to tell them apart.
  expect(['', 'x', '1,2,3', '۱۲٫۵'].map((text) => CoreUtils.unformatFloat(text, true))).toEqual([
    '',
    false,
    false,
    12.5,
  ]);
});

it('names countries in the language of the app', async () => {
  const names = (await CoreUtils.getCountryListSorted()).map(({ name }) => name);
  // A sort by character codes would put Å behind Z, but the collator puts it among the names with
  // A.
  expect(names.slice(0, 2)).toEqual(['Afghanistan', 'Åland Islands']);
  Translate.use('de');
  expect([CoreUtils.getCountryName('ES'), CoreUtils.getCountryName('?')]).toEqual(['Spanien', '?']);
});
