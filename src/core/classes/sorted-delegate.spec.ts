/*
 * Checks, with a mocked current site, that a sorted delegate orders its handlers by priority after
 * a login, keeps them when another site's event arrives, and drops them at logout.
 */
import { expect, it, vi } from 'vitest';
import { CoreCurrentSite } from '@/core/singletons/current-site';
import { CoreEvents } from '@/core/singletons/events';
import type { CoreSite } from './site/site';
import { type CoreDelegateDisplayHandler, CoreSortedDelegate } from './sorted-delegate';

interface Data {
  title: string;
  priority?: number;
}

function handler(name: string, priority?: number, own?: number): CoreDelegateDisplayHandler<Data> {
  return {
    name,
    priority,
    isEnabled: async () => true,
    // Spreading `undefined` adds nothing, so without `own` the data have no `priority` and the
    // handler's counts.
    getDisplayData: () => ({ title: name, ...(own && { priority: own }) }),
  };
}

it('shows the handlers of the current site, highest priority first', async () => {
  vi.spyOn(CoreCurrentSite, 'get').mockReturnValue({ getId: () => '1' } as CoreSite);
  const delegate = new CoreSortedDelegate<Data, CoreDelegateDisplayHandler<Data>>('Delegate');
  [handler('none'), handler('low', 300), handler('high', 500), handler('own', 100, 900)].forEach((one) =>
    delegate.registerHandler(one),
  );

  // Not awaited yet: while `loaded` is false, the promise waits for a list that is emitted after
  // loading.
  const loaded = delegate.getHandlersWhenLoaded();
  CoreEvents.trigger(CoreEvents.LOGIN, {}, '1');
  expect((await loaded).map(({ name, priority }) => [name, priority])).toEqual([
    ['own', 900],
    ['high', 500],
    ['low', 300],
    ['none', 0],
  ]);

  // The current site's id is '1', so this event doesn't match and clears nothing.
  CoreEvents.trigger(CoreEvents.SITE_POLICY_AGREED, {}, 'another');
  expect(delegate.areHandlersLoaded()).toBe(true);

  CoreEvents.trigger(CoreEvents.LOGOUT, {}, '1');
  expect([delegate.areHandlersLoaded(), delegate.getHandlers()]).toEqual([false, []]);
});
