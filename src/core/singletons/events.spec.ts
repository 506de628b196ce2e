/*
 * Checks which listeners an event reaches, what they receive, and what happens when they
 * subscribe, unsubscribe or trigger events during delivery. Listeners run synchronously inside
 * `trigger`, so calls can be checked right after it.
 */
import { expect, it, vi } from 'vitest';
import { CoreEvents } from './events';

it('tells the listeners of a site only about that site', () => {
  const everybody = vi.fn();
  const ofA = vi.fn();
  const ofB = vi.fn();
  const data = {};
  CoreEvents.on(CoreEvents.LOGOUT, everybody);
  CoreEvents.on(CoreEvents.LOGOUT, ofA, 'A');
  CoreEvents.on(CoreEvents.LOGOUT, ofB, 'B');

  CoreEvents.trigger(CoreEvents.LOGOUT, data, 'A');

  // the same object, not a copy: changes that are made to it must reach the sender
  expect(everybody.mock.lastCall?.[0]).toBe(data);
  // `trigger` has written the site into the sender's own object.
  expect(data).toEqual({ siteId: 'A' });
  expect(ofA).toHaveBeenCalledOnce();
  expect(ofB).not.toHaveBeenCalled();
});

it('takes the site from the data, and leaves texts alone', () => {
  const shared = vi.fn();
  const language = vi.fn();
  CoreEvents.on(CoreEvents.FILE_SHARED, shared, 'A');
  CoreEvents.on(CoreEvents.LANGUAGE_CHANGED, language);

  // No site is passed separately, so the one in the data is compared with that of the listener.
  CoreEvents.trigger(CoreEvents.FILE_SHARED, { name: 'a.txt', siteId: 'A' });
  CoreEvents.trigger(CoreEvents.LANGUAGE_CHANGED, 'de');

  expect(shared).toHaveBeenCalledWith({ name: 'a.txt', siteId: 'A' });
  expect(language).toHaveBeenCalledWith('de');
});

it('delivers to those who listened when the event happened', () => {
  const calls: string[] = [];
  CoreEvents.on('x', () => {
    calls.push('first');
    // `trigger` goes through a copy of the listeners, so this one is still called, and the one
    // added next is not.
    second.off();
    CoreEvents.on('x', () => calls.push('late'));
  });
  const second = CoreEvents.on('x', () => calls.push('second'));

  CoreEvents.trigger('x');
  expect(calls).toEqual(['first', 'second']);
});

it('calls a listener for one occurrence once, also when that occurs again meanwhile', async () => {
  const once = vi.fn();
  const next = CoreEvents.waitUntil<'x', number>('x');
  // The inner event reaches the `once` listener first, with 2. The outer delivery still holds that
  // listener in its copy and must not call it again with 1. `waitUntil` subscribed earlier, so it
  // gets 1.
  CoreEvents.on('x', (data) => data === 1 && CoreEvents.trigger('x', 2));
  CoreEvents.once('x', once);

  CoreEvents.trigger('x', 1);
  expect(once).toHaveBeenCalledOnce();
  expect(await next).toBe(1);
});
