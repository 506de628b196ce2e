/*
 * Checks how failed calls to a site are sorted: either the site has refused the call, or the call
 * has not arrived. Each test logs in to a demo site, arranges a failure there or in the
 * connection, sends calls through `site`, and looks at the error, the stored answers or the calls
 * that the demo site has received. `CoreUtils.isWebServiceError` is the measure for most of this:
 * true for a refusal, false for a call that may be sent again. Later tests cover what follows from
 * a failure, such as events for the app, the use of stored answers and repeated calls.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../demo-site/site';
import { CoreSilentError } from '@/core/classes/errors/silent-error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreFile } from '@/core/services/file';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreWSProvider } from '@/core/services/ws';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import type { CoreSite } from './site';

const WRITE = 'core_files_delete_draft_files';
const READ = 'core_group_get_activity_groupmode';

let demoSite: DemoSite;
let site: CoreSite;
beforeEach(async () => ({ demoSite, site } = await useLoggedInSite()));

/**
 * Turns the expected rejection into a value. Both handlers belong to the same `then`, so the error
 * of `expect.fail` isn't caught by the second one, and a call that works makes the test fail.
 */
const failureOf = (promise: Promise<unknown>): Promise<Error> =>
  promise.then(
    () => expect.fail('It worked'),
    (error: Error) => error,
  );
const write = (): Promise<unknown> => site.write(WRITE, { draftitemid: 1, files: [] });

// Students' work depends on this difference: work that the site has refused is deleted, and work that has not arrived
// is kept and sent again.
describe.each<[string, () => Promise<unknown>]>([
  ['alone', () => write()],
  [
    'in a batch',
    async () => {
      // Not awaited, so that both calls are waiting at the same time and can share a request. Its
      // own failure is ignored, because many of the cases below make the whole request fail.
      void CoreUtils.ignoreErrors(site.write('core_user_get_users_by_field', { field: 'id', values: [3] }));
      await write();
    },
  ],
  [
    'to a site that takes no batches',
    () => {
      demoSite.missingFunctions.add('tool_mobile_call_external_functions');
      // The app learns from the site info which functions exist, so the info is set again after
      // the function has been taken away.
      site.setInfo({ ...site.getInfo()!, functions: demoSite.functionNames.map((name) => ({ name })) });
      return write();
    },
  ],
])('a change sent %s', (_, send) => {
  // The failures name the function, so that in a batch they hit the change and not the call beside
  // it. The second case has an empty code, which leaves the exception as the sign of a refusal.
  it.each<[string, () => unknown]>([
    ['a code', () => demoSite.failNext('attemptalreadyclosed', { functionName: WRITE })],
    ['an exception', () => demoSite.failNext('', { functionName: WRITE, exception: 'required_capability_exception' })],
    ['a user who is gone', () => demoSite.failNext('userdeleted', { functionName: WRITE })],
    ['a mistake in it', () => demoSite.failNext('invalidparameter', { functionName: WRITE })],
  ])('is refused with %s', async (__, arrange) => {
    arrange();
    expect(CoreUtils.isWebServiceError(await failureOf(send()))).toBe(true);
  });

  it.each<[string, () => unknown]>([
    ['the device is offline', () => playConnection('none')],
    [
      'the site is down',
      () => {
        demoSite.offline = true;
      },
    ],
    [
      'a proxy answers',
      () => {
        demoSite.rubbish = '<h1>Welcome to our Wi-Fi</h1>';
      },
    ],
    [
      'a server before the site fails',
      () => {
        demoSite.rubbish = '<h1>Bad gateway</h1>';
        demoSite.rubbishStatus = 502;
      },
    ],
    [
      'the answer breaks off',
      () => {
        // Valid up to the point where it stops, so it looks like the start of a real batch answer
        // but can't be parsed.
        demoSite.rubbish = '{"responses":[{"err';
      },
    ],
    [
      'the answer is empty',
      () => {
        demoSite.rubbish = '';
      },
    ],
    [
      'the answer takes too long',
      () => {
        // The answer needs 100 ms while the app waits for 20 ms, so the time limit is reached
        // first.
        demoSite.delay = 100;
        vi.spyOn(TestBed.inject(CoreWSProvider), 'getRequestTimeout').mockReturnValue(20);
      },
    ],
    [
      'the site is being updated',
      () => {
        demoSite.maintenance = '';
      },
    ],
    [
      'web services are switched off',
      () => {
        demoSite.webServices = false;
      },
    ],
    ['the session has expired', () => demoSite.accounts.expireTokens()],
    [
      'a new policy waits for consent',
      () => {
        demoSite.user('student').sessionProblem = 'sitepolicynotagreed';
      },
    ],
    [
      'the password has to be changed',
      () => {
        demoSite.user('student').sessionProblem = 'forcepasswordchangenotice';
      },
    ],
    [
      'the profile is incomplete',
      () => {
        demoSite.user('student').sessionProblem = 'usernotfullysetup';
      },
    ],
    [
      'the user is suspended',
      () => {
        demoSite.user('student').sessionProblem = 'wsaccessusersuspended';
      },
    ],
    ["the site's database is full", () => demoSite.failNext('dmlwriteexception', { functionName: WRITE })],
    ["the site's database can't be reached", () => demoSite.failNext('dbconnectionfailed', { functionName: WRITE })],
    [
      'a firewall answers with an error of its own',
      () => {
        // This can be parsed and even reports an error, but not in the form that the site uses.
        // Taking it for a refusal would delete the user's work.
        demoSite.rubbish = '{"error":"blocked"}';
      },
    ],
  ])('did not arrive when %s', async (__, arrange) => {
    arrange();
    const error = await failureOf(send());
    // The user may get to see this error, so it needs a text even when the answer was empty.
    expect(error.message).not.toBe('');
    expect(CoreUtils.isWebServiceError(error)).toBe(false);
  });
});

describe('a file', () => {
  // Writes a real file first, as the upload takes the URL of a file on the device. Without a file
  // area, the demo site has no reason to refuse it.
  const upload = async (fileArea?: string): Promise<unknown> => {
    const entry = await CoreFile.writeFile('tmp/essay.txt', 'A bridge is …');
    return site.uploadFile(entry.toURL(), { fileName: 'Essay.txt', fileArea });
  };

  it('is refused by the site only', async () => {
    expect(CoreUtils.isWebServiceError(await failureOf(upload('public')))).toBe(true);
  });

  it('does not wait when it is too large for the server, nor does a text', async () => {
    // The limit is so low that even a call without parameters exceeds it. Sending the same again
    // could never work, so both errors have to count as refusals.
    demoSite.largestRequest = 50;
    const error = await failureOf(upload());
    expect([CoreUtils.isWebServiceError(error), error.message]).toEqual([true, 'The file “Essay.txt” is too large.']);
    expect(CoreUtils.isWebServiceError(await failureOf(site.write(WRITE, {})))).toBe(true);
  });

  it.each<[string, () => unknown]>([
    [
      'the site is down',
      () => {
        demoSite.offline = true;
      },
    ],
    [
      'a proxy answers',
      () => {
        demoSite.rubbish = '<h1>Welcome to our Wi-Fi</h1>';
      },
    ],
    [
      'a proxy answers data',
      () => {
        // Parsing succeeds here, so the upload also has to notice that the answer doesn't describe
        // a file.
        demoSite.rubbish = '{}';
      },
    ],
    [
      'a server before the site fails',
      () => {
        demoSite.rubbish = '<h1>Bad gateway</h1>';
        demoSite.rubbishStatus = 502;
      },
    ],
    [
      'the site is being updated',
      () => {
        demoSite.maintenance = '';
      },
    ],
    ['the session has expired', () => demoSite.accounts.expireTokens()],
  ])('did not arrive when %s', async (_, arrange) => {
    arrange();
    expect(CoreUtils.isWebServiceError(await failureOf(upload()))).toBe(false);
  });
});

it('does not take the refusal of a batch for one of the calls in it, and repeats only reads', async () => {
  // Both calls start in the same turn and so travel in one batch. The read may not use a stored
  // answer, as that would hide whether it was sent again.
  const writeAndRead = (): Promise<[unknown, unknown]> =>
    Promise.all([failureOf(write()), site.read(READ, { cmid: 212 }, { getFromCache: false })]);
  // The failure belongs to the function that carries the batch, so its code says nothing about the
  // change inside.
  demoSite.failNext('accessexception', { functionName: 'tool_mobile_call_external_functions' });
  const [failure, answer] = await writeAndRead();
  expect([CoreUtils.isWebServiceError(failure), answer]).toEqual([false, expect.objectContaining({ groupmode: 1 })]);
  // The read got its answer from a second call, while the change must not be repeated without the
  // caller knowing.
  expect(demoSite.received.some(({ name }) => name === WRITE)).toBe(false);

  // the next attempt must arrive, also at a site that refuses all batches
  demoSite.failNext('attemptalreadyclosed', { functionName: WRITE });
  // This code can come only from the change itself, which proves that it has reached the site this
  // time.
  expect((await writeAndRead())[0]).toMatchObject({ errorcode: 'attemptalreadyclosed' });
});

it('takes a batch without answers for one that did not arrive, and does not repeat it for ever', async () => {
  // The batch is answered, but with no entry for the calls in it.
  demoSite.batchAnswers = 0;
  const errors = await Promise.all([failureOf(write()), failureOf(site.read(READ, { cmid: 212 }))]);
  expect(errors.map((error) => CoreUtils.isWebServiceError(error))).toEqual([false, false]);
  // One request in all: neither the change nor the read was sent a second time.
  expect(demoSite.received).toHaveLength(1);
});

it('what the site can’t answer holds up other calls only once', async () => {
  const fetch = demoSite.fetch.bind(demoSite);
  demoSite.fetch = async (request) => {
    // Fails like a broken connection for each request that contains the change, in its URL or its
    // body. The body is read from a clone, because it can be read only once and the real `fetch`
    // still needs it.
    if ((request.url + (await request.clone().text())).includes(WRITE)) throw new TypeError('Failed to fetch');
    return fetch(request);
  };
  const read = () => site.read(READ, { cmid: 212 }, { getFromCache: false });
  const attempt = async () => (await Promise.allSettled([write(), read()])).map(({ status }) => status);
  // The attempts run one after the other, as each `await` ends before the next begins. In the
  // first, the read fails along with the change. From the second on, the change still fails but no
  // longer takes the read with it.
  expect([await attempt(), await attempt(), await attempt()]).toEqual([
    ['rejected', 'rejected'],
    ['rejected', 'fulfilled'],
    ['rejected', 'fulfilled'],
  ]);
});

// Warnings carry `warningcode` where errors carry `errorcode`, and must lead to the same result.
it('knows a warning for a refusal', () => {
  const warning = { warningcode: 'cannotmarkcompleted', message: 'No.', item: 'module' };
  expect(CoreUtils.isWebServiceError(new CoreWSError(warning))).toBe(true);
});

// The last column tells whether the error is silent. It is where the app itself shows the user
// what to do, so that a second message would be too much.
it.each<[code: string, event: string, message: string, isSilent: boolean]>([
  ['tokenexpired', CoreEvents.SESSION_EXPIRED, 'Your session has ended', true],
  ['tokeninvalid', CoreEvents.SESSION_EXPIRED, 'Your session has ended', true],
  ['forcepasswordchangenotice', CoreEvents.PASSWORD_CHANGE_FORCED, 'change your password', true],
  ['usernotfullysetup', CoreEvents.USER_NOT_FULLY_SETUP, 'profile', true],
  ['sitepolicynotagreed', CoreEvents.SITE_POLICY_NOT_AGREED, 'policy', false],
  ['userdeleted', CoreEvents.USER_DELETED, 'deleted', false],
  ['wsaccessuserdeleted', CoreEvents.USER_DELETED, 'deleted', false],
  ['wsaccessusersuspended', CoreEvents.USER_SUSPENDED, 'suspended', false],
  ['wsaccessusernologin', CoreEvents.USER_NO_LOGIN, 'log in', false],
])('tells the app of "%s"', async (code, event, message, isSilent) => {
  const told: unknown[] = [];
  CoreEvents.on(event, (data) => told.push(data));
  demoSite.failNext(code);

  const error = await failureOf(write());
  expect(error.message).toContain(message);
  expect(error instanceof CoreSilentError).toBe(isSilent);
  // Comparing the whole list also checks that the event was triggered just once.
  expect(told).toEqual([expect.objectContaining({ siteId: site.getId() })]);
});

describe('a read that fails', () => {
  const read = (preSets = {}): Promise<unknown> => site.read(READ, { cmid: 212 }, { getFromCache: false, ...preSets });
  beforeEach(async () => {
    await read();
    // The stored answer has group mode 1 and the site now has 2, so a result of 1 proves that it
    // came from the device.
    demoSite.courses[1].sections[1].modules[1].groupmode = 2;
  });

  it.each<[string, () => unknown]>([
    [
      'the site is down',
      () => {
        demoSite.offline = true;
      },
    ],
    ['the session has expired', () => demoSite.accounts.expireTokens()],
    ['the site makes a mistake', () => demoSite.failNext('generalexceptionmessage')],
  ])('answers what is stored when %s', async (_, arrange) => {
    arrange();
    expect(await read()).toMatchObject({ groupmode: 1 });
  });

  // `recover` in the caller throws for these before it looks for a stored answer. Otherwise the
  // user would go on with old data and not learn of the refusal.
  it.each(['userdeleted', 'sitepolicynotagreed', 'nopermission'])('does not hide "%s" behind it', async (code) => {
    demoSite.failNext(code);
    await expect(read()).rejects.toMatchObject({ errorcode: code });
  });

  it('fails at once where an old answer would mislead', async () => {
    demoSite.offline = true;
    await expect(read({ emergencyCache: false })).rejects.toBeInstanceOf(CoreWSError);
    // The site has to be reachable again, or the expired session would not be noticed. The kind of
    // error then differs: silent for the session, of which the app tells the user, and normal for
    // the lost connection.
    demoSite.offline = false;
    demoSite.accounts.expireTokens();
    await expect(read({ emergencyCache: false })).rejects.toBeInstanceOf(CoreSilentError);
  });

  it('forgets what is stored only when the site has refused', async () => {
    demoSite.offline = true;
    expect(await read({ deleteCacheIfWSError: true })).toMatchObject({ groupmode: 1 });
    demoSite.offline = false;
    demoSite.failNext('invalidrecord');
    await expect(read({ deleteCacheIfWSError: true })).rejects.toMatchObject({ errorcode: 'invalidrecord' });
    demoSite.offline = true;
    // Reads without the option, so that a stored answer would be used if there were one. The
    // rejection shows that it is gone, and the absence of a code that the connection has failed.
    await expect(read()).rejects.not.toHaveProperty('errorcode', expect.anything());
  });
});

it('stores a lack of permission like an answer, and what the caller asks for', async () => {
  demoSite.failNext('nopermission', { message: 'error/nopermission' });
  demoSite.failNext('notopenyet');
  // The reads are awaited in turn, so the first takes 'nopermission' and the second 'notopenyet'.
  // Different module ids give different cache ids, so each refusal is stored in its own place.
  const read = (cmid: number): Promise<Error> => failureOf(site.read(READ, { cmid }, { cacheErrors: ['notopenyet'] }));
  await read(212);
  await read(222);
  // Emptied so that the last check sees only what is sent from here on.
  demoSite.received.length = 0;

  expect(await read(212)).toMatchObject({
    errorcode: 'nopermission',
    message: 'You don’t have permission to do this.',
  });
  expect(await read(222)).toMatchObject({ errorcode: 'notopenyet' });
  expect(demoSite.received).toEqual([]);
});

it('leaves out characters that the site cannot store, for all who wrote some', async () => {
  demoSite.storesEveryCharacter = false;
  const find = (name: string): Promise<unknown> =>
    site.write('core_user_get_users_by_field', { field: 'username', values: [`${name}🙂`] });
  // Both calls are under way when the site fails to store the character, so each has to be
  // repeated by itself. Without the emoji, 'mei🙂' becomes 'mei' and finds the user.
  expect(await Promise.all([find('mei'), find('lena')])).toMatchObject([
    [{ firstname: 'Mei' }],
    [{ firstname: 'Lena' }],
  ]);
  // Nothing is left of this value without the emoji, and an empty text would ask for something
  // else.
  await expect(find('')).rejects.toThrow('only characters that the site can’t store');
});

it('sends nothing once the user is logged out, but for saying goodbye', async () => {
  const told: unknown[] = [];
  const downloaded = { cacheKey: 'x', ...CoreSites.getReadingStrategyPreSets(CoreSitesReadingStrategy.PREFER_CACHE) };
  // Stores an answer while the user is still logged in, for the look-up after the logout.
  await site.read(READ, { cmid: 212 }, downloaded);
  demoSite.received.length = 0;
  CoreEvents.on(CoreEvents.SESSION_EXPIRED, (data) => told.push(data));
  site.setLoggedOut(true);

  await expect(site.read(READ, { cmid: 212 })).rejects.toBeInstanceOf(CoreSilentError);
  expect(told).toEqual([{ siteId: site.getId() }]);
  // the stored answer is used, so that an attempt that has begun offline can be finished
  expect(await site.read(READ, { cmid: 212 }, downloaded)).toHaveProperty('groupmode');
  // The same settings for another module, which has no stored answer, so the call would need the
  // site and fails.
  await expect(site.read(READ, { cmid: 222 }, downloaded)).rejects.toBeInstanceOf(CoreSilentError);
  await site.write('core_user_remove_user_device', { uuid: 'u', appid: 'a' });
  expect(demoSite.received.map(({ name }) => name)).toEqual(['core_user_remove_user_device']);
});

it('leaves the session alone when another account is refused while it is being added', async () => {
  const told = vi.fn();
  CoreEvents.on(CoreEvents.SESSION_EXPIRED, told);
  // A site that is being added has no id yet, so the caller doesn't let a refused token end a
  // session.
  await expect(CoreSites.newSite(demoSite.url, 'wrong')).rejects.toMatchObject({ errorcode: 'tokeninvalid' });
  expect(told).not.toHaveBeenCalled();
  expect(CoreSites.getCurrentSite()).toBe(site);
});

it.each<[string, () => unknown]>([
  ['is prepared', () => undefined],
  ['is on its way', () => CoreUtils.wait(20)],
])('sends a call again with the token of a log-in that came while it %s', async (_, meanwhile) => {
  const expired = vi.fn();
  CoreEvents.on(CoreEvents.SESSION_EXPIRED, expired);
  demoSite.delay = 50;
  // Both cases change the token before the answer comes after 50 ms: one at once, the other after
  // 20 ms. The call was made with the old token, and the caller repeats it when it finds that
  // `site.token` differs.
  const answer = site.read(READ, { cmid: 212 }, { skipQueue: true });
  await meanwhile();
  demoSite.accounts.expireTokens();
  site.setToken(demoSite.accounts.createTokens('student').token);
  expect(await answer).toMatchObject({ groupmode: 1 });
  expect(expired).not.toHaveBeenCalled();
});

it('does nothing offline for a site that forbids it, and asks for nothing that the site lacks', async () => {
  await expect(site.read('core_unknown')).rejects.toThrow('doesn’t offer');
  site.setConfig({ tool_mobile_disabledfeatures: 'NoDelegate_CoreOffline' });
  await site.read(READ, { cmid: 212 });
  playConnection('none');
  // The read before has succeeded online, yet with offline use disabled its answer must not be
  // used.
  await expect(site.read(READ, { cmid: 212 })).rejects.toThrow('internet');
  // The one call is the successful read. The unknown function was turned down in the app, before
  // anything was sent.
  expect(demoSite.received).toHaveLength(1);
});
