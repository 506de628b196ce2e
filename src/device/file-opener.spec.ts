/*
 * Checks how the file opener decides between showing a file, saving it and handing it to another
 * app. `fetch`, the click on links and the sharing functions are replaced where a test needs a
 * certain answer, and a fake system browser records what would be shown. The tests then compare
 * calls of these replacements instead of looking at real tabs or downloads.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { webFileOpener } from './file-opener';

const systemBrowser = { open: vi.fn(async () => undefined), openTab: vi.fn() };
// The fake is shared by the tests, and the first table compares exact call counts of `open`.
afterEach(() => systemBrowser.open.mockClear());

it.each([
  ['a picture', '/_local/a.png', 'image/png', 'shown'],
  ['a file on a site', 'https://s.example/a.html', 'text/html', 'shown'],
  ['a stored page, which could run scripts as the app', '/_local/a.html', 'text/html', 'saved'],
  ['a stored drawing, which could too', '/_local/a.svg', 'image/svg+xml', 'saved'],
  ['what browsers do not show', '/_local/a%20b.docx', 'application/msword', 'saved'],
])('opens %s', async (_, url, type, expected) => {
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue();
  // The type under test is in the response, while `open` is told "image/png" each time. If it
  // trusted that argument, the stored page and drawing would be shown and the test would fail.
  vi.spyOn(window, 'fetch').mockResolvedValue(new Response('', { headers: { 'Content-Type': type } }));
  await webFileOpener(systemBrowser).open(url, 'image/png');
  expect([systemBrowser.open.mock.calls.length, click.mock.calls.length]).toEqual(
    expected === 'shown' ? [1, 0] : [0, 1],
  );
});

// An underscore with 32 hexadecimal digits is dropped before the extension, unless nothing would
// be left of the name. A short ending such as "_2" stays, and "%20" becomes a space.
it.each([
  ['plan_0cc175b9c0f1b6a831c399e269772661.docx', 'plan.docx'],
  ['my%20plan_0cc175b9c0f1b6a831c399e269772661', 'my plan'],
  ['_0cc175b9c0f1b6a831c399e269772661.zip', '_0cc175b9c0f1b6a831c399e269772661.zip'],
  ['plan_2.zip', 'plan_2.zip'],
])('saves %s as %s', async (stored, name) => {
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue();
  vi.spyOn(window, 'fetch').mockResolvedValue(new Response('', { headers: { 'Content-Type': 'application/msword' } }));
  await webFileOpener(systemBrowser).open(`/_local/sites/1/filepool/${stored}`);
  expect((click.mock.contexts[0] as HTMLAnchorElement).download).toBe(name);
});

it('has a tab ready only for what browsers show', () => {
  const { openTab } = webFileOpener(systemBrowser);
  // Of these, only the PDF may open a tab. A missing type counts as an empty string, which must
  // not match either.
  for (const type of ['application/pdf', 'text/html', 'application/msword', undefined]) openTab(type);
  expect(systemBrowser.openTab).toHaveBeenCalledOnce();
});

it('asks for another tap when the file has come too late to be handed to other apps', async () => {
  // Only the first call is refused, as browsers do without a recent tap. The second, made from the
  // button, succeeds.
  const share = vi.fn().mockRejectedValueOnce(new DOMException('', 'NotAllowedError')).mockResolvedValue(undefined);
  Object.assign(navigator, { canShare: () => true, share });
  vi.spyOn(window, 'fetch').mockResolvedValue(new Response('film'));
  // Not awaited yet, because the promise can't settle before the button below has been tapped.
  const opened = webFileOpener(systemBrowser).openWith('/_local/film.mp4');
  await vi.waitFor(() => page.getByRole('button', { name: 'Open with…' }).element());
  await page.getByRole('button', { name: 'Open with…' }).click();
  await opened;
  expect(share).toHaveBeenCalledTimes(2);
});

it('fails for a file that is not there', async () => {
  await expect(webFileOpener(systemBrowser).open('/_local/missing.pdf')).rejects.toThrow('404');
});
