/*
 * Checks that an unsent text outlives a page that goes before the database answers: the promises
 * of `set` and `forget` stay pending, and `get` must still answer from the local storage.
 */
import { expect, test, vi } from 'vitest';
import { CoreSites } from '@/core/services/sites';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreUnsentText } from './unsent-text';

test('a text is there again although the page went before its database had it, and so is that it was sent', async () => {
  await useLoggedInSite();
  const site = CoreSites.getRequiredCurrentSite();
  const text = new CoreUnsentText('answer', site.getId());
  await text.set('Stone');
  // Never settles. Each mock takes one call, so the later `set` reaches the database again.
  const pageGoes = () => new Promise<never>(() => undefined);
  vi.spyOn(site, 'setLocalSiteConfig').mockImplementationOnce(pageGoes);
  vi.spyOn(site, 'deleteSiteConfig').mockImplementationOnce(pageGoes);

  void text.set('Stone and steel');
  expect(await text.get()).toBe('Stone and steel');
  void text.forget();
  expect(await text.get()).toBe('');

  await text.set('Wood');
  expect(await site.getLocalSiteConfig('answer')).toBe('Wood');
});
