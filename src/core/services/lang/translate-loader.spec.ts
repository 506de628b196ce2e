/*
 * Breaks the language files with invalid JSON and checks that English then comes from its second
 * copy with one logged error, while German rejects.
 */
import { expect, it, vi } from 'vitest';
import { readLangFile } from './translate-loader';

it('reads English texts also when the school has made a mistake in them', async () => {
  // Read before the mock is set, to compare the fallback with.
  const texts = await readLangFile('en');
  const original = window.fetch;
  vi.spyOn(window, 'fetch').mockImplementation((url) =>
    String(url).includes('/lang/') ? Promise.resolve(new Response('{ "core.yes": "Yes" "core.no"')) : original(url),
  );
  const report = vi.spyOn(console, 'error').mockReturnValue();
  expect(await readLangFile('en')).toEqual(texts);
  expect(report).toHaveBeenCalledOnce();
  await expect(readLangFile('de')).rejects.toThrow();
});
