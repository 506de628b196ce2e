/*
 * Checks the order, the limit and the ids of the queue, with promises that the tests settle
 * themselves to decide when a job ends.
 */
import { expect, it } from 'vitest';
import { CorePromisedValue } from './promised-value';
import { CoreQueueRunner } from './queue-runner';

it('starts jobs in order, a limited number at a time, and goes on after a failure', async () => {
  const runner = new CoreQueueRunner(2);
  const started: string[] = [];
  const ends = new Map<string, CorePromisedValue<string>>();
  const jobs = ['a', 'b', 'c'].map((id) =>
    runner.run(id, () => {
      started.push(id);
      return ends.set(id, new CorePromisedValue()).get(id)!;
    }),
  );
  // `run` starts a job before it returns while there is room, so no waiting is needed here. The
  // limit of 2 holds back the third.
  expect(started).toEqual(['a', 'b']);

  ends.get('b')!.reject(new Error('broken'));
  await expect(jobs[1]).rejects.toThrow('broken');
  await expect.poll(() => started).toEqual(['a', 'b', 'c']);

  ends.get('c')!.resolve('done');
  expect(await jobs[2]).toBe('done');
});

it('runs a job with a known id once, or under another id', async () => {
  const runner = new CoreQueueRunner();
  const end = new CorePromisedValue<void>();
  let runs = 0;
  const first = runner.run('x', () => end.then(() => ++runs));
  // The second function is never called, or the counts below would go beyond 3.
  expect(runner.run('x', () => ++runs)).toBe(first);

  const repeated = ['x', 'x'].map((id) => runner.run(id, () => ++runs, { allowRepeated: true }));
  // The repeated jobs wait as x-1 and x-2. Once all have ended, their ids are free again.
  expect(runner.getUniqueId('x')).toBe('x-3');
  end.resolve();
  expect(await Promise.all([first, ...repeated])).toEqual([1, 2, 3]);
  expect(runner.getUniqueId('x')).toBe('x-1');
});
