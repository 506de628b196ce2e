import { expect, it, vi } from 'vitest';
import { finishFirst, unfinishedWork } from './unfinished';

it('another tab waits until what is being sent has ended, but not for ever', async () => {
  vi.useFakeTimers();
  let end = (): void => undefined;
  void finishFirst(new Promise<void>((done) => (end = done)));
  const isOver = vi.fn();
  void unfinishedWork().then(isOver);
  await vi.advanceTimersByTimeAsync(1000);
  expect(isOver).not.toHaveBeenCalled();
  end();
  await vi.advanceTimersByTimeAsync(0);
  expect(isOver).toHaveBeenCalledOnce();

  void finishFirst(new Promise(() => undefined));
  void unfinishedWork().then(isOver);
  await vi.advanceTimersByTimeAsync(5000);
  expect(isOver).toHaveBeenCalledTimes(2);
  vi.useRealTimers();
});
