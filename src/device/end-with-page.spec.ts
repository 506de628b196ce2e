/*
 * Lets a worker take a lock, sends the page event that announces a kept page, and expects to get
 * the lock itself.
 */
import { expect, it } from 'vitest';
import { endWithPage } from './end-with-page';

it('frees what a worker holds when the browser keeps its page', async () => {
  const script = 'navigator.locks.request("held", () => { postMessage(0); return new Promise(() => undefined); })';
  const worker = new Worker(URL.createObjectURL(new Blob([script])));
  endWithPage(worker);
  // The worker posts its message inside the lock's callback, so the lock is held before the event
  // is sent.
  await new Promise((held) => {
    worker.onmessage = held;
  });
  dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true }));
  expect(await navigator.locks.request('held', () => 'free')).toBe('free');
});
