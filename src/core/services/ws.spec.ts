/*
 * Runs the requests of `CoreWS` against a demo site that the tests can make refuse, fall silent or
 * answer with a given text. The main concern is to tell a refusal by the site from no answer at
 * all, because a change that got no answer must be kept by its sender. Further tests cover the
 * reading of answers, long lists, calls without a token, the conversion of parameters and the
 * transfer of files. They share `site` and `account`, which are set anew before each test.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { DemoSite } from '../../../demo-site/site';
import { CoreUtils } from '@/core/services/utils';
import { CoreFile } from '@/core/services/file';
import { playConnection, useDemoSite } from '@/testing/demo-site';
import { CoreWS, type CoreWSPreSets } from './ws';
import { CoreInterceptor } from './ws/interceptor';

let site: DemoSite;
let account: CoreWSPreSets;
// Tests change both the site and the token in `account`, so neither may be carried over to the
// next one.
beforeEach(async () => {
  site = await useDemoSite();
  account = { siteUrl: site.url, wsToken: site.accounts.createTokens('student').token };
});

/**
 * Turns a failure into a value that can be examined. Both handlers belong to one `then`, so the
 * error of `expect.fail` isn't caught by the second one and still fails the test.
 */
const failureOf = (promise: Promise<unknown>): Promise<unknown> =>
  promise.then(
    () => expect.fail('It worked'),
    (error: unknown) => error,
  );

describe('an answer and no answer', () => {
  // `cmid` is written as text because `call` sends its parameters as they are, unless it is asked
  // to clean them.
  const call = () => CoreWS.call('core_group_get_activity_groupmode', { cmid: '212' }, account);

  it('gives what the site answers', async () => {
    expect(await call()).toMatchObject({ groupmode: 1 });
  });

  // The last entry of a row is a function because `site` doesn't exist yet when the table is
  // built.
  it.each<[string, object, () => unknown]>([
    [
      'a refusal',
      { errorcode: 'nopermission', message: 'No.' },
      () => site.failNext('nopermission', { message: 'No.' }),
    ],
    ['an exception', { exception: 'a_exception' }, () => site.failNext('', { exception: 'a_exception' })],
    [
      'a missing record',
      { errorcode: 'invalidcoursemodule' },
      () => {
        site.courses[1].sections = [];
      },
    ],
  ])('knows %s of the site', async (_, expected, arrange) => {
    arrange();
    const error = await failureOf(call());
    expect(error).toMatchObject(expected);
    expect(CoreUtils.isWebServiceError(error)).toBe(true);
  });

  // The two rows about tokens belong here although the site itself turns the request down: a bad
  // token says nothing about whether the request would have been accepted.
  it.each<[string, () => unknown]>([
    ['the device is offline', () => playConnection('none')],
    [
      'the site is down',
      () => {
        site.offline = true;
      },
    ],
    [
      'a proxy answers with a page',
      () => {
        site.rubbish = '<h1>Please log in to the hotel network</h1>';
      },
    ],
    [
      'half of the answer arrives',
      () => {
        site.rubbish = '{"groupmode":';
      },
    ],
    [
      'nothing arrives',
      () => {
        // An empty body counts as a failure because `call` expects a response unless
        // `responseExpected` is false.
        site.rubbish = '';
      },
    ],
    ['the token has expired', () => site.accounts.expireTokens()],
    [
      'the token is unknown',
      () => {
        account.wsToken = 'x';
      },
    ],
  ])('takes it for no answer when %s', async (_, arrange) => {
    arrange();
    const error = await failureOf(call());
    expect(error).toBeInstanceOf(Error);
    expect(CoreUtils.isWebServiceError(error)).toBe(false);
    expect((error as Error).message).not.toBe('');
  });

  // An expired token isn't a web service error in the table above, so callers need this separate
  // test to recognise it.
  it('tells an expired token from everything else', async () => {
    site.accounts.expireTokens();
    expect(CoreUtils.isExpiredTokenError(await failureOf(call()))).toBe(true);
  });
});

// A row has the settings, the raw body and the expected result, where undefined means that the
// body must be rejected. Null can't have that meaning, as it is a valid result for the type "any".
// Where nothing is expected, only null or an empty body passes and becomes {}; any object, even an
// empty one, may come from something between the app and the site. For "jsonstring" just the outer
// layer is decoded, so the result is still text.
it.each<[string, Partial<CoreWSPreSets>, string, unknown]>([
  ['null where nothing is expected', { responseExpected: false }, 'null', {}],
  ['nothing where nothing is expected', { responseExpected: false }, '', {}],
  ['a boolean', { typeExpected: 'boolean' }, 'false', false],
  ['a number', { typeExpected: 'number' }, '5', 5],
  ['JSON text', { typeExpected: 'jsonstring' }, '"{\\"a\\":1}"', '{"a":1}'],
  ['null where data are expected', {}, 'null', undefined],
  ["a firewall's object where nothing is expected", { responseExpected: false }, '{"error":"blocked"}', undefined],
  ['an empty object where nothing is expected', { responseExpected: false }, '{}', undefined],
  [
    'an answer without what the function promises',
    { membersExpected: { status: 'boolean' } },
    '{"ok":true}',
    undefined,
  ],
  [
    'an answer whose member is of another type',
    { membersExpected: { status: 'boolean' } },
    '{"status":"blocked"}',
    undefined,
  ],
  ['whatever a function answers that says nothing', { typeExpected: 'any' }, 'null', null],
  ["a firewall's object from such a function", { typeExpected: 'any' }, '{"error":"blocked"}', undefined],
  ['a text where a number is expected', { typeExpected: 'number' }, '"5"', undefined],
])('reads %s', async (_, preSets, answer, expected) => {
  site.rubbish = answer;
  // The name of the function doesn't matter, since the site sends `rubbish` whatever is called.
  const result = CoreWS.call('any', {}, { ...account, ...preSets });
  if (expected === undefined) await expect(result).rejects.toMatchObject({ errorcode: 'invalidresponse' });
  else expect(await result).toEqual(expected);
});

it('sends a long list in portions and answers as if it had been one', async () => {
  const ids = site.users.slice(0, 12).map((user) => String(user.id));
  const users = await CoreWS.call<{ id: number }[]>(
    'core_user_get_users_by_field',
    { field: 'id', values: ids },
    {
      ...account,
      splitRequest: { param: 'values', maxLength: 5 },
    },
  );
  expect(users.map((user) => String(user.id))).toEqual(ids);
  // With at most 5 values in a request, 12 ids need three requests. The check before this one
  // shows that the joined answers keep the order of the ids.
  expect(site.received.map(({ params }) => params['values'].length)).toEqual([5, 5, 2]);
});

it('calls without a token', async () => {
  expect(await CoreWS.callAjax('core_auth_is_minor', { age: 12, country: 'PT' }, account)).toEqual({ status: true });
  await expect(CoreWS.callAjax('core_auth_is_minor', { age: 'x' }, account)).rejects.toMatchObject({
    errorcode: 'invalidparameter',
  });

  // From here on the site refuses such calls with "codingerror" unless `noLogin` adds its field to
  // the parameters. The last call also sends them in the address instead of the body.
  site.forcesLogin = true;
  const params = { age: 18, country: 'PT' };
  await expect(CoreWS.callAjax('core_auth_is_minor', params, account)).rejects.toMatchObject({
    errorcode: 'codingerror',
  });
  expect(await CoreWS.callAjax('core_auth_is_minor', params, { ...account, noLogin: true, useGet: true })).toEqual({
    status: false,
  });

  site.offline = true;
  // Without an answer there must be no `errorcode`, or the caller would take the failure for a
  // refusal.
  expect(await failureOf(CoreWS.callAjax('core_auth_is_minor', {}, account))).not.toHaveProperty('errorcode');
});

// The result is there without `await`, and errors are thrown directly, hence the function around
// the second call. Numbers are fine here because `syncCall` converts the parameters itself.
it('answers at once to those who cannot wait', () => {
  expect(CoreWS.syncCall('core_group_get_activity_groupmode', { cmid: 222 }, account)).toMatchObject({ groupmode: 2 });
  expect(() => CoreWS.syncCall('core_group_get_activity_groupmode', { cmid: 0 }, account)).toThrow(
    'Invalid course module ID',
  );
});

// Undefined and null are left out, other values become text at any depth. If cleaning leaves
// nothing of a text, the whole result is undefined, even when the text lies deep inside, and
// `call` then throws instead of sending. A text that was empty before is kept.
it.each<[string, object, boolean, object | undefined]>([
  [
    'makes everything text',
    { id: 5, deep: [{ off: false }], none: undefined, no: null },
    false,
    { id: '5', deep: [{ off: 'false' }] },
  ],
  ['leaves out what old databases refuse', { text: 'Hello 🙂!' }, true, { text: 'Hello !' }],
  ['sends nothing rather than an emptied text', { list: [{ text: '🙂' }] }, true, undefined],
  ['keeps empty texts', { text: '' }, true, { text: '' }],
])('%s', (_, data, clean, expected) => expect(CoreWS.convertValuesToString(data, clean)).toEqual(expected));

it('writes the fields of a form, also empty ones when asked to', () => {
  const fields = { text: 'a b', none: undefined, list: [1, 2] };
  // Decoding makes the brackets readable but leaves the plus sign, which stands for the space in
  // "a b".
  expect(decodeURIComponent(CoreInterceptor.serialize(fields))).toBe('text=a+b&list[0]=1&list[1]=2');
  expect(CoreInterceptor.serialize({ none: null }, true)).toBe('none=');
});

describe('files', () => {
  // A function, since the address depends on the site and token of the current test. The token is
  // part of the address because `downloadFile` gets no account.
  const picture = (): string =>
    `${site.url}/webservice/pluginfile.php/20/course/overviewfiles/picture.svg?token=${account.wsToken}`;

  it('downloads, with the extension that the type asks for', async () => {
    const file = await CoreWS.downloadFile(picture(), 'sites/a/picture', true);
    expect(file).toMatchObject({ path: 'sites/a/picture.svg', extension: 'svg', name: 'picture.svg' });
    expect(await CoreFile.readFile(file.path)).toContain('<svg');
    // Only the first "picture" is replaced, which asks for a file that the site doesn't have.
    await expect(CoreWS.downloadFile(picture().replace('picture', 'none'), 'x')).rejects.toMatchObject({ status: 404 });
    site.breaksFiles = true;
    await expect(CoreWS.downloadFile(picture(), 'x')).rejects.toThrow('could not be transferred');
  });

  it('knows sizes, and when it does not', async () => {
    expect(await CoreWS.getRemoteFileSize(picture())).toBeGreaterThan(100);
    site.hidesFileSizes = true;
    // Without a Content-Length header the size is -1. `urlWorks` isn't affected, as it looks only
    // at the status.
    expect(await CoreWS.getRemoteFileSize(picture())).toBeLessThanOrEqual(0);
    expect(await CoreWS.urlWorks(picture())).toBe(true);
    expect(await CoreWS.urlWorks(`${site.url}/pluginfile.php/20/course/overviewfiles/picture.svg`)).toBe(false);
  });

  it('uploads to the draft area', async () => {
    const entry = await CoreFile.writeFile('tmp/essay.txt', 'A bridge is …');
    const { itemid } = await CoreWS.uploadFile(
      entry.toURL(),
      { fileName: 'Essay.txt', mimeType: 'text/plain' },
      account,
    );
    // Passing the `itemid` of the first upload puts the second file into the same draft area, so
    // both are listed there under the names given in the options.
    const second = await CoreWS.uploadFile(entry.toURL(), { fileName: 'Copy.txt', itemId: itemid }, account);
    expect(second.itemid).toBe(itemid);
    expect(site.files.list('/3/user/draft/').map(({ path }) => path.split('/').pop())).toEqual([
      'Essay.txt',
      'Copy.txt',
    ]);
    await expect(CoreWS.uploadFile(entry.toURL(), {}, { ...account, wsToken: 'x' })).rejects.toMatchObject({
      errorcode: 'tokeninvalid',
    });
  });
});
