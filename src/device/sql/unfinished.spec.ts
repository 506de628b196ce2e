/*
 * Checks both ways in which the wait for unfinished work ends: the work settles, or the time limit
 * passes.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { UnfinishedWork } from './unfinished';

it('another tab waits until what is being sent has ended, but not for ever', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const work = new UnfinishedWork();
  let end = (): void => undefined;
  void work.add(new Promise<void>((done) => (end = done)));
  const isOver = vi.fn();
  void work.end().then(isOver);
  await vi.advanceTimersByTimeAsync(1000);
  expect(isOver).not.toHaveBeenCalled();
  end();
  // Zero milliseconds only let promise callbacks run, so the limit can't be what ends this wait.
  await vi.advanceTimersByTimeAsync(0);
  expect(isOver).toHaveBeenCalledOnce();

  // This never settles, so only the limit of 5000 ms can end the second wait.
  void work.add(new Promise(() => undefined));
  void work.end().then(isOver);
  await vi.advanceTimersByTimeAsync(5000);
  expect(isOver).toHaveBeenCalledTimes(2);
});
