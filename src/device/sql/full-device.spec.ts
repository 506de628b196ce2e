import { cdp } from 'vitest/browser';
import { expect, it, onTestFinished } from 'vitest';
import { deviceSqlEngine } from './ownership';
import { SqlErrorCode } from './sql';

/** Each has a page of its own. The log has no room for so many changes. */
const ROWS = 140;

/** Lets the page store this many bytes, or as many as usual. */
async function limit(quotaSize?: number): Promise<void> {
  const browser = cdp() as unknown as { send(name: string, params: object): Promise<void> };
  await browser.send('Storage.overrideQuotaForOrigin', { origin: location.origin, quotaSize });
}

it('opens on a full device at each start, and changes what it has', async () => {
  const name = `test-${Math.random()}`;
  let db = await deviceSqlEngine().open(name);
  onTestFinished(async () => {
    await limit();
    await deviceSqlEngine().delete(name);
    deviceSqlEngine().dispose();
  });
  await db.run('CREATE TABLE t (a INTEGER PRIMARY KEY, b)');
  const insert = ['INSERT INTO t (b) VALUES (?)', ['-'.repeat(5000)]] as [string, string[]];
  await db.batch(Array.from({ length: ROWS }, () => insert));
  const { usage } = await navigator.storage.estimate();

  // others may take what the app gives back
  for (const [start, quota] of [
    ['1', usage],
    ['2', 1],
  ] as const) {
    await limit(quota);
    const fill = async (): Promise<never> => {
      for (;;) await db.run('INSERT INTO t (b) VALUES (?)', ['-'.repeat(50_000)]);
    };
    await expect(fill()).rejects.toMatchObject({ code: SqlErrorCode.DISK_FULL });
    for (let a = 1; a <= ROWS; a++) await db.run('UPDATE t SET b = ? WHERE a = ?', [start.repeat(5000), a]);
    deviceSqlEngine().dispose();
    db = await deviceSqlEngine().open(name);
    const { rows } = await db.run('SELECT COUNT(*) AS count FROM t WHERE b = ?', [start.repeat(5000)]);
    expect(rows).toEqual([{ count: ROWS }]);
  }
});
