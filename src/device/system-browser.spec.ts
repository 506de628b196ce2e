/*
 * Watches clicks on links to check what `open` passes to the device, without following any.
 */
import { expect, it, vi } from 'vitest';
import { webSystemBrowser } from './system-browser';

it('leaves other schemes to the programs of the device, and refuses scripts', async () => {
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue();
  await webSystemBrowser().open('mailto:ada@s.example');
  expect(click.mock.contexts).toEqual([expect.objectContaining({ href: 'mailto:ada@s.example' })]);
  await expect(webSystemBrowser().open('javascript:alert(1)')).rejects.toThrow();
  // Still one click: the script's address was refused before a link existed.
  expect(click).toHaveBeenCalledOnce();
});
