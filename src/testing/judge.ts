/// <reference types="vite/types/importMeta.d.ts" />
import { expect, test, vi } from 'vitest';
import type { CoreSiteSchema } from '@/core/classes/database/schema';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { Play, type PlayedLine } from './play';

/** What people can do in one feature, and what the site has in the end. */
export interface JudgedFeature {
  /**
   * What people can do, each as often as the others. Forms are opened, filled in and saved as people do it: with the
   * real pages. Answers false when that isn't possible at the moment.
   */
  acts: Record<string, () => Promise<unknown>>;
  /** What the site has of the works, in any order. */
  onSite(): string[];
  /** Called whenever the app has started, for what its modules would register. */
  start?(): unknown;
  /** Called after each check, when the site has all that was saved, for example to let a teacher do something. */
  afterCheck?(): unknown;
}

export interface JudgeOptions {
  /** Who is logged in: a name from `demo-site/data/users.ts`. */
  username: string;
  /** The tables of the feature. */
  schemas: CoreSiteSchema[];
  /** The handlers that send what waits. */
  syncs: CoreCronHandler[];
  /** A few that are different. Hundreds are played by hand: `VITE_SEEDS=100-300 npm run unit -- <file>`. */
  seeds: number[];
  /** How many requests the longest act may need. The app ends before any of them. */
  requests?: number;
  begin(play: Play): Promise<JudgedFeature>;
}

const STEPS = 40;
const STEPS_BETWEEN_CHECKS = 5;
const LINES: PlayedLine[] = ['good', 'none', 'bad', 'bad'];

/**
 * Lets somebody do random things on good, bad and missing lines, while the app sometimes ends and, in half of the games,
 * syncs in the background. Compares what the site has with what was saved last. The same seed always plays the same
 * game.
 */
export function judge(title: string, { username, schemas, syncs, seeds, requests = 6, begin }: JudgeOptions): void {
  test.each(chosenSeeds() ?? seeds)(`${title} (seed %i)`, async (seed) => {
    vi.useFakeTimers({ toFake: ['Date'] });
    const play = await Play.begin(seed, username, schemas);
    const feature = await begin(play);
    const start = async (): Promise<void> => {
      play.watch();
      await feature.start?.();
    };
    await start();

    /** Answers how many have failed. */
    const sync = async (): Promise<number> => {
      const results = await Promise.allSettled(syncs.map(async (handler) => handler.execute(undefined, true)));
      const failures = results.filter((result) => result.status === 'rejected');
      for (const { reason } of failures) play.log(`  sync: ${String(reason)}`);
      return failures.length;
    };
    // those in the background begin while somebody is doing something
    let syncing: Promise<unknown> | undefined;
    let requestsBeforeSync = Infinity;
    const answer = play.demoSite.fetch;
    play.demoSite.fetch = (request) => {
      if (!requestsBeforeSync--) {
        play.log('    a sync begins');
        syncing = sync();
      }
      return answer(request);
    };
    const acts: [string, () => Promise<unknown>][] = [
      ...Object.entries(feature.acts),
      ['sync', sync],
      ['sync from another account', () => play.withOtherAccount(sync)],
    ];
    for (let step = 1; step <= STEPS; step++) {
      play.passTime();
      const [name, act] = play.pickFrom(acts);
      play.line = play.pickFrom(LINES);
      play.log(`${step} ${name}, ${play.line} line`);
      syncing = undefined;
      if (seed % 2) requestsBeforeSync = play.pick(requests);
      const hasEnded = await play.run(() => act().finally(() => syncing), !play.pick(10), requests);
      requestsBeforeSync = Infinity;
      if (hasEnded) {
        play.log('  the app has ended, and starts again');
        await play.restart();
        await start();
      }
      if (step % STEPS_BETWEEN_CHECKS) continue;

      play.passTime();
      play.line = 'good';
      play.log(`${step} check`);
      // the first one may only join a sync that has begun on a bad line
      if (await sync()) await sync();
      await play.settle();
      await play.compare(feature.onSite());
      await feature.afterCheck?.();
    }
    if (!chosenSeeds()) expect(play.countAttempts(), 'a seed with which something is saved').toBeGreaterThan(0);
  });
}

/** From the environment: "100-300", or "7,12". */
function chosenSeeds(): number[] | undefined {
  const chosen = import.meta.env['VITE_SEEDS'] as string | undefined;
  return chosen?.split(',').flatMap((part) => {
    const [first, last = first] = part.split('-').map(Number);
    return Array.from({ length: last - first + 1 }, (_, index) => first + index);
  });
}
