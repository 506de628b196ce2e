/*
 * Puts the example changes of the addons through a sudden end of the app, a slow site, a switch of
 * users and a full device. The tests make a change called "Mine", disturb the sending through
 * endWhileSending or a replaced demoSite.fetch, and then look at what waits, what the demo site
 * has received or run, and what was refused. The sync handlers are run by hand, so nothing depends
 * on a timer of the cron.
 */
import { expect, test, vi } from 'vitest';
import { CoreError } from '@/core/classes/errors/error';
import { CORE_COMMENTS_TABLE } from '@/core/features/comments/services/database';
import { CORE_XAPI_STATEMENTS_TABLE, CORE_XAPI_STATES_TABLE } from '@/core/features/xapi/services/database';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { OUTBOX_TABLE_NAME } from '@/core/services/sync/schema';
import { logIn, useLoggedInSite } from '@/testing/demo-site';
import { endWhileSending } from '@/testing/sudden-end';
import { ADDON_MESSAGES_CONVERSATION_TABLE, ADDON_MESSAGES_USER_TABLE } from './messages/services/database';
import { CHANGES, HANDLERS, PLAYED_CHANGES, SCHEMAS, WAITING_TABLES } from './testing';

/** Their players and dialogs see to it, and have tests of their own. */
const PLAYED = [CORE_XAPI_STATES_TABLE, ...PLAYED_CHANGES.map(({ table }) => table)];
/** What is being sent lies there from the start, and is marked. */
const MARKED = [
  ADDON_MESSAGES_CONVERSATION_TABLE,
  ADDON_MESSAGES_USER_TABLE,
  CORE_COMMENTS_TABLE,
  CORE_XAPI_STATEMENTS_TABLE,
];

test('every table in which work waits has an example in the list above', () => {
  // The outbox is shared by many changes and so has no example of its own.
  const known = [OUTBOX_TABLE_NAME, ...PLAYED, ...CHANGES.map(({ table }) => table)];
  // Comparing the leftover names with an empty list makes a failure name the tables that lack an
  // example.
  expect(WAITING_TABLES.filter((table) => !known.includes(table))).toEqual([]);
});

// Every change runs twice, so three changes would give six tests: one where the site had the
// request before the end, one where it had not.
test.each(CHANGES.flatMap((change) => [true, false].map((hasArrived) => ({ ...change, hasArrived }))))(
  'nothing is lost, refused or there twice when the app ends while it sends: $name, has arrived: $hasArrived',
  async ({ user = 'aino', table, name, adds = false, make, hasArrived }) => {
    const { demoSite, site } = await useLoggedInSite(user, { schemas: SCHEMAS });
    const run = vi.spyOn(demoSite, 'run');
    const countWaiting = async () => {
      const counts = await Promise.all(
        WAITING_TABLES.map(async (each) => [each, await site.getDb().countRecords(each)] as const),
      );
      // Empty tables are dropped, so {} means that nothing waits anywhere, and a record in an
      // unexpected table shows up by name.
      return Object.fromEntries(counts.filter(([, count]) => count > 0));
    };
    const { left, startAgain } = await endWhileSending({ demoSite, site }, { name, hasArrived }, () =>
      make('Mine', demoSite),
    );
    // no page shows it meanwhile, and no sync sends it
    expect(left.filter((each) => WAITING_TABLES.includes(each))).toEqual([
      MARKED.includes(table) ? table : OUTBOX_TABLE_NAME,
    ]);

    await startAgain();
    // After the restart the work must be in the table of its own feature, once, and no longer in
    // the outbox.
    expect(await countWaiting()).toEqual({ [table]: 1 });

    await Promise.all(HANDLERS.map((handler) => handler.execute(site.getId(), true)));
    // Both are checked together, because work that was refused would also no longer wait.
    expect([await countWaiting(), await CoreRefusedWork.getAll()]).toEqual([{}, []]);
    // Results and calls of a spy share their index, which is how the name belonging to a result is
    // found. Calls that threw are left out.
    const { length } = run.mock.results.filter(
      ({ type }, index) => run.mock.calls[index][0] === name && type === 'return',
    );
    // Running an adding change twice would leave two of it on the site. The others may be sent
    // again.
    if (adds) expect(length).toBe(1);
    else expect(length).toBeGreaterThan(0);
  },
);

test.each(CHANGES.filter(({ adds }) => adds))(
  'a slow site gets it once, although the app has ended and started again before it was done there: $name',
  async ({ user = 'aino', name, make }) => {
    const { demoSite, site } = await useLoggedInSite(user, { schemas: SCHEMAS });
    const run = vi.spyOn(demoSite, 'run');
    // Bound before fetch is replaced, otherwise the replacement would call itself.
    const answer = demoSite.fetch.bind(demoSite);
    let finish: (() => Promise<unknown>) | undefined;
    demoSite.fetch = async (request) => {
      // Only the first request that mentions the function is held back; once finish is set, later
      // ones go through. The body is read from a clone, as it can be read only once.
      if (finish || !`${request.url} ${await request.clone().text()}`.includes(name)) return answer(request);
      // Without its signal the held request can still be carried out after the app has given up on
      // it.
      const taken = new Request(request, { signal: null });
      finish = () => answer(taken);
      return new Response();
    };
    const { startAgain } = await endWhileSending({ demoSite, site }, { name, hasArrived: true }, () =>
      make('Mine', demoSite),
    );
    vi.spyOn(performance, 'now').mockReturnValue(4500);
    await startAgain();
    const syncing = Promise.all(HANDLERS.map((handler) => handler.execute(site.getId(), true)));
    // Gives the sync time to meet a site that has not finished yet. Only then does the first
    // request run.
    await new Promise((resolve) => setTimeout(resolve, 200));
    await finish!();
    await syncing;
    expect(
      run.mock.results.filter(({ type }, index) => type === 'return' && run.mock.calls[index][0] === name),
    ).toHaveLength(1);
  },
);

test.each(CHANGES)(
  'the regular sync sends what waits in the name of who has done it, while somebody else uses the device: $name',
  async ({ user = 'aino', table, name, make }) => {
    const { demoSite, site } = await useLoggedInSite(user, { schemas: SCHEMAS });
    const countWaiting = () => site.getDb().countRecords(table);
    const answer = demoSite.fetch.bind(demoSite);
    demoSite.fetch = async (request) => {
      // A failed fetch rejects with a TypeError too, so the change is made as if there were no
      // connection.
      if (`${request.url} ${await request.clone().text()}`.includes(name)) throw new TypeError('The line is gone');
      return answer(request);
    };
    await make('Mine', demoSite);
    demoSite.fetch = answer;
    // From here on another user is logged in, while site and its database still belong to the one
    // who made the change.
    await logIn(demoSite, 'mei');
    expect(await countWaiting()).toBe(1);

    // No site is named, unlike in the tests above, as the work is not that of the current user.
    await Promise.all(HANDLERS.map((handler) => handler.execute()));
    // The failed attempt is not among these, since it threw before reaching the demo site.
    const senders = demoSite.received.filter((call) => call.name === name).map((call) => call.user);
    expect([await countWaiting(), senders]).toEqual([0, [user]]);
  },
);

test.each(CHANGES)('what the site has is not told as failed when the device gets full: $name', async (change) => {
  const { user = 'aino', name, make } = change;
  const { demoSite, site } = await useLoggedInSite(user, { schemas: SCHEMAS });
  const db = site.getDb();
  const answer = demoSite.fetch.bind(demoSite);
  demoSite.fetch = async (request) => {
    // Read before the request is answered, because its body is used up afterwards.
    const isTold = `${request.url} ${await request.clone().text()}`.includes(name);
    const response = await answer(request);
    if (isTold) {
      // Kept from before the spy, so that reading still works while all writing fails.
      const execute = db.execute.bind(db);
      const full = (): Promise<never> => Promise.reject(new CoreError('The device is full'));
      vi.spyOn(db, 'executeBatch').mockImplementation(full);
      vi.spyOn(db, 'execute').mockImplementation((sql, params) =>
        /^\s*SELECT/.test(sql) ? execute(sql, params) : full(),
      );
    }
    return response;
  };
  // Must not reject: the site has the change, even if the device can no longer note that.
  await make('Mine', demoSite);
  expect(demoSite.received.filter((call) => call.name === name)).toHaveLength(1);
});
