/*
 * Runs the in-app browser with real frames. Pages made from blobs load in the sandboxed frame, and
 * what they report passes through the page channel and comes out as the events that `open`
 * records. Where a test needs a host of its choice, it dispatches the message itself or reads the
 * bar in the shadow root. The tests share `browser` and `opened`, and the hook after them closes
 * the window that was opened last.
 */
import { firstValueFrom } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { pageReportScript, POST_TO_APP } from '@/protocol';
import { type DeviceInAppBrowser, type InAppBrowserWindow, webInAppBrowser } from './in-app-browser';

let browser: DeviceInAppBrowser, opened: InAppBrowserWindow | undefined;
const systemBrowser = { open: async () => undefined, openTab: () => undefined };

/** Opens a page and records its events. */
function open(html: string): { page: InAppBrowserWindow; url: string; heard: [string, unknown][] } {
  const url = URL.createObjectURL(new Blob([html], { type: 'text/html' }));
  const heard: [string, unknown][] = [];
  browser = webInAppBrowser(systemBrowser);
  const page = (opened = browser.open(url));
  // This is early enough for the first "loadstart", as the browser emits it in a microtask, after
  // `open` has returned.
  for (const name of ['loadstart', 'loadstop', 'message', 'exit'] as const)
    page.on(name).subscribe((data) => heard.push([name, data]));

  return { page, url, heard };
}

afterEach(() => opened?.close());

/**
 * The blob pages have the origin of the app. With `location.origin` they therefore report to it,
 * and with another origin they stay silent.
 */
const report = (...origins: string[]): string => `<script>${pageReportScript(origins)}</script>`;

it('follows a page that reports, and runs scripts in it', async () => {
  const { page, url, heard } = open(`${report(location.origin)}<a href="didavivirevad://token=abc">go</a>`);
  // Scripts can only run from here on: the channel rejects them until a report has told it the
  // origin of the page.
  await firstValueFrom(page.on('loadstop'));

  expect(await page.executeScript({ code: 'document.links.length' })).toEqual([1]);
  await expect(page.executeScript({ code: 'missing()' })).rejects.toThrow('missing is not defined');
  // The first message is no JSON, so it is dropped, and only the second one appears among the
  // events.
  await page.executeScript({ code: `${POST_TO_APP}('no json'); ${POST_TO_APP}(JSON.stringify({ done: true }))` });
  await page.executeScript({ code: 'document.links[0].click()' });
  page.close();
  await firstValueFrom(page.on('exit'));

  // The page reports its own start too, but that adds no second "loadstart", as the address is the
  // one just requested. The link with the other scheme emits one without becoming the current
  // address, so "exit" still names the blob.
  expect(heard).toEqual([
    ['loadstart', { url }],
    ['loadstop', { url }],
    ['message', { data: { done: true } }],
    ['loadstart', { url: 'didavivirevad://token=abc' }],
    ['exit', { url }],
  ]);
});

it.each([
  ['carries no script', '<p>hello</p>'],
  ['belongs to another app', report('https://other.example')],
])('says no more than needed of a page that %s', async (_, html) => {
  const { page, url, heard } = open(html);
  // Without a report, this event comes from the `load` event of the frame, after a delay of 250
  // ms.
  await firstValueFrom(page.on('loadstop'));

  await expect(page.executeScript({ code: '1' })).rejects.toThrow();
  expect(heard).toEqual([
    ['loadstart', { url }],
    ['loadstop', { url }],
  ]);
});

it('goes on in the browser that is open, and opens another one when that is closed', async () => {
  const { page, heard } = open('');
  expect(browser.open('about:blank')).toBe(page);
  page.close();
  // The browser forgets its window only on "exit", which comes after `close` has returned. Opening
  // an address before that would answer the old window.
  await firstValueFrom(page.on('exit'));
  expect(heard.filter(([name]) => name === 'exit')).toHaveLength(1);
  expect((opened = browser.open('about:blank'))).not.toBe(page);
});

it("has the system's browser open a PDF file, with the address that logs the user in", () => {
  const open = vi.fn(async () => undefined);
  // The name of the original address decides that this is a PDF file. As the first address was not
  // used up by a frame, it is the one to open.
  webInAppBrowser({ ...systemBrowser, open }).open('https://a.example/login', '_blank', {
    originalUrl: 'https://a.example/b.pdf',
  });
  // The click also closes the window, which is why this test doesn't put it into `opened`.
  document.body.lastElementChild!.shadowRoot!.querySelector<HTMLElement>('main > button')!.click();
  expect(open).toHaveBeenCalledWith('https://a.example/login');
});

it('names the host that a page has reported, and no other', async () => {
  browser = webInAppBrowser(systemBrowser);
  opened = browser.open('about:blank', '_blank', { offersOutside: true });
  const { shadowRoot } = document.body.lastElementChild!;
  const heading = shadowRoot!.querySelector('h1')!;
  const offer = (): string | undefined => shadowRoot!.querySelector('main')?.textContent;
  expect(heading.textContent).toBe('Loading');
  // An empty page reports nothing, so the heading changes once the delay after loading is over.
  await vi.waitFor(() => expect(heading.textContent).toBe('Unknown address'));
  expect(offer()).toBe('Open in browser');

  // The host has 9 × 19 + 16 = 187 characters, more than the heading can show.
  const origin = `https://${'university.example.'.repeat(9)}somebody.example`;
  const source = shadowRoot!.querySelector('iframe')!.contentWindow;
  // The channel compares the source with the window of the frame, and the origin with that of the
  // reported address. So the first report below is ignored, and the second one is accepted.
  const report = (url: string): unknown =>
    dispatchEvent(new MessageEvent('message', { source, origin, data: { kestro: 'start', url } }));
  report('https://bank.example/');
  expect(heading.textContent).toBe('Unknown address');
  report(`${origin}/`);
  expect([heading.textContent, offer()]).toEqual([new URL(origin).host, '']);
  // the end tells whose page it is, so the beginning is cut off
  const name = document.createRange();
  // The range measures the text itself, which may be wider than its heading. If its right edge
  // lies within the heading, whatever doesn't fit is cut off on the left.
  name.selectNodeContents(heading);
  expect(name.getBoundingClientRect().right).toBeLessThanOrEqual(heading.getBoundingClientRect().right);
});

it('names no host any more when its page was left', async () => {
  const next = URL.createObjectURL(new Blob(['somebody else'], { type: 'text/html' }));
  // The next page has no script. The heading can only change because leaving the first page resets
  // the channel, which would otherwise still count as having reported.
  const { page } = open(`${report(location.origin)}<a href="${next}">go</a>`);
  await firstValueFrom(page.on('loadstop'));
  await page.executeScript({ code: 'document.links[0].click()' });
  const { shadowRoot } = document.body.lastElementChild!;
  await vi.waitFor(() => expect(shadowRoot!.querySelector('h1')!.textContent).toBe('Unknown address'));
});

// Parsing an address drops the space at its start and ignores the case of the scheme, so the
// second one is a script as well.
it.each(['javascript:alert(1)', ' JavaScript:alert(1)', 'data:text/html,hello'])('refuses %s', (url) => {
  expect(() => webInAppBrowser(systemBrowser).open(url)).toThrow();
});
