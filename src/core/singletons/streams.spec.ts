/*
 * Checks the stream helpers with small streams that emit, fail or never end, including values that
 * arrive while a subscription is still being made.
 */
import { concat, firstValueFrom, NEVER, of, Subject, throwError, toArray } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { CoreRxUtils, CoreSubscriptions } from './streams';

/**
 * The factory makes a new error for each subscriber, so the tests can share this stream.
 */
const broken = throwError(() => new Error('broken'));

it('takes the first value of a stream', async () => {
  expect(await CoreRxUtils.promiseOfFirstValue(of('cached', 'fresh'))).toBe('cached');
  await expect(CoreRxUtils.promiseOfFirstValue(broken)).rejects.toThrow('broken');
});

it('gives what an asynchronous function provides, and its failure', async () => {
  const stream = CoreRxUtils.observableFromAsync(async () => of(1, 2));
  // `toArray` emits only when the stream ends, so this also proves that the end is passed on.
  expect(await firstValueFrom(stream.pipe(toArray()))).toEqual([1, 2]);
  await expect(
    firstValueFrom(CoreRxUtils.observableFromAsync(() => Promise.reject(new Error('broken')))),
  ).rejects.toThrow('broken');
});

it('ends with a default value instead of failing', async () => {
  expect(await firstValueFrom(CoreRxUtils.defaultOnError(concat(of(1), broken), {}).pipe(toArray()))).toEqual([1, {}]);
});

it('combines streams once each has given a value', () => {
  const [a, b] = [new Subject<number>(), new Subject<number>()];
  const received: number[][] = [];
  CoreRxUtils.combineWhenAllReady(a, b).subscribe((values) => received.push(values));
  a.next(1);
  a.next(2);
  // As long as `b` is silent nothing comes out, and 2 takes the place of 1 as the latest value of
  // `a`.
  expect(received).toEqual([]);
  b.next(3);
  expect(received).toEqual([[2, 3]]);
});

it('gives promises in the order in which they settle', async () => {
  const slow = new Promise<string>((resolve) => setTimeout(() => resolve('slow'), 5));
  // Both promises are awaited at the same time. Waiting for one after the other would put "slow"
  // first.
  const values = of(slow, Promise.resolve('quick')).pipe(CoreRxUtils.resolvePromises(), toArray());
  expect(await firstValueFrom(values)).toEqual(['quick', 'slow']);
});

it('listens to one event only', async () => {
  const stream = new Subject<number>();
  const onValue = vi.fn();
  const onError = vi.fn();
  CoreSubscriptions.once(stream, onValue, onError);
  stream.next(1);
  // `once` unsubscribes a tick later, so this value and the error still arrive and are dropped by
  // its `handled` flag.
  stream.next(2);
  stream.error('broken');
  expect([onValue.mock.calls, onError.mock.calls]).toEqual([[[1]], []]);

  const onEarly = vi.fn();
  // `NEVER` keeps the stream open, so only unsubscribing can end it.
  const end = CoreSubscriptions.once(concat(of(1), NEVER), onEarly); // emits a value while `once` is still subscribing
  await vi.waitFor(() => expect(onEarly).toHaveBeenCalledOnce());
  end();
});
