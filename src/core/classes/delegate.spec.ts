/*
 * Checks which handlers a delegate treats as enabled on a site, and where it sends calls. A small
 * subclass makes protected members reachable, and `logIn` replaces the current site and triggers
 * the login event that starts an update. The tests register handlers, log in, wait for the update
 * and then ask the delegate.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { CoreUtils } from '@/core/services/utils';
import { CoreCurrentSite } from '@/core/singletons/current-site';
import { CoreEvents } from '@/core/singletons/events';
import { CoreDelegate, type CoreDelegateHandler } from './delegate';
import { CorePromisedValue } from './promised-value';
import type { CoreSite } from './site/site';

interface Handler extends CoreDelegateHandler {
  kind: string;
  greet?(name: string): string;
}

class Delegate extends CoreDelegate<Handler> {
  /**
   * Differs from `name` on purpose of lookup: calls find a handler by its kind, while a site
   * switches it off by prefix and name.
   */
  protected override handlerNameProperty = 'kind';
  protected override featurePrefix = 'Delegate_';
  protected override defaultHandler: Handler = { ...handler('Default', 'default'), greet: (name) => `Hello ${name}` };
  /**
   * Resolves once, after the first update that was not overtaken, so it can't be used to wait for
   * later ones.
   */
  ready = (): Promise<void> => this.handlersInitPromise;
  /**
   * An arrow function keeps its `this` when it is passed to `map` on its own.
   */
  greet = (kind: string): string | undefined => this.executeFunctionOnEnabled(kind, 'greet', ['you']);
}

function handler(name: string, kind: string, isEnabled = async () => true): Handler {
  return { name, kind, isEnabled };
}

function logIn(siteId: string, disabled: string[] = []): void {
  const site = { getId: () => siteId, isFeatureDisabled: (name: string) => disabled.includes(name) };
  // The site must be in place before the event, as the delegate ignores events whose id is not
  // that of the current site.
  vi.spyOn(CoreCurrentSite, 'get').mockReturnValue(site as unknown as CoreSite);
  CoreEvents.trigger(CoreEvents.LOGIN, {}, siteId);
}

let delegate: Delegate;
beforeEach(() => {
  delegate = new Delegate('Delegate');
});

it('enables what works and what the site does not switch off', async () => {
  delegate.registerHandler(handler('AddonA', 'a'));
  delegate.registerHandler(handler('AddonB', 'b'));
  delegate.registerHandler(handler('AddonC', 'c', () => Promise.reject(new Error('broken'))));
  vi.spyOn(console, 'error').mockReturnValue();

  // `Delegate_AddonB` switches off b. `Delegate_a` has no effect, because it holds the kind
  // instead of the name. The check of c rejects, which counts as not enabled.
  logIn('1', ['Delegate_AddonB', 'Delegate_a']);
  await delegate.ready();
  expect(['a', 'b', 'c'].map((kind) => delegate.hasHandler(kind, true))).toEqual([true, false, false]);
  expect(delegate.hasHandler('b')).toBe(true);
});

it('routes calls to the enabled handler, else to the default one', async () => {
  delegate.registerHandler({ ...handler('AddonA', 'a'), greet: (name) => `Hi ${name}` });
  delegate.registerHandler(handler('AddonB', 'b'));
  expect(delegate.greet('a')).toBe('Hello you');

  logIn('1');
  await delegate.ready();
  // The handler for b is enabled but has no `greet`, so the answer is undefined; the default
  // handler steps in only for c, which has no handler.
  expect(['a', 'b', 'c'].map(delegate.greet)).toEqual(['Hi you', undefined, 'Hello you']);
});

it('drops what it found out for a site that was left', async () => {
  const answer = new CorePromisedValue<boolean>();
  // The first login gets the open promise, and the second gets false at once.
  delegate.registerHandler(handler('AddonA', 'a', vi.fn().mockReturnValueOnce(answer).mockResolvedValue(false)));
  logIn('1');
  logIn('2');
  await delegate.ready();
  answer.resolve(true);
  await answer;
  expect(delegate.hasHandler('a', true)).toBe(false);
});

it.each([
  ['', false],
  [', in the same moment as the plugins of the site', true],
])('knows its handlers also when it is loaded after the login%s', async (_, hasPlugins) => {
  logIn('1', ['Delegate_AddonB']);
  const late = new Delegate('Delegate');
  // With plugins, the event and the constructor each start an update. The later one takes the slow
  // answer, so the wait has to go on past the first.
  const answers = [Promise.resolve(true), CoreUtils.wait(20).then(() => true)];
  late.registerHandler(handler('AddonA', 'a', () => answers.shift()!));
  late.registerHandler(handler('AddonB', 'b'));
  if (hasPlugins) CoreEvents.trigger(CoreEvents.SITE_PLUGINS_LOADED, {}, '1');
  await late.whenHandlersUpdated();
  expect(['a', 'b'].map((kind) => late.hasHandler(kind, true))).toEqual([true, false]);
});
