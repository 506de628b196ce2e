/*
 * Checks what CoreIframeUtils does with frames in a document: a note takes their place offline,
 * their links and windows open through the app, and one frame at a time logs the user in. The
 * helper addFrame gives a frame a paragraph of its own, so that a test can read what appears
 * beside it. Tests override the providers whose answers they depend on, and the paragraphs are
 * removed after each test.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { CoreContentLinksHelperProvider } from '@/core/features/contentlinks/services/contentlinks-helper';
import { CoreIframeUtils } from '@/core/services/iframe-utils';
import { CoreSitesProvider } from '@/core/services/sites';
import { CoreUtilsProvider } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { playConnection } from '@/testing/demo-site';

const LOCAL = `${location.origin}/pkg/index.html`;
const REMOTE = 'https://site.example/page.html';

/**
 * The paragraph holds nothing else, so its text and number of children tell whether a note is
 * there. An object keeps its address in data, an iframe in src.
 */
function addFrame<Tag extends 'iframe' | 'object'>(tag: Tag, url?: string): HTMLElementTagNameMap[Tag] {
  const frame = document.createElement(tag);
  const parent = document.createElement('p');
  parent.className = 'frame-test';
  parent.append(frame);
  document.body.append(parent);
  if (url) Object.assign(frame, { [tag === 'object' ? 'data' : 'src']: url });
  return frame;
}

afterEach(() => document.querySelectorAll('.frame-test').forEach((element) => element.remove()));

describe('without a connection', () => {
  it('a frame makes room for a note until it is back', async () => {
    playConnection('none');
    TestBed.overrideProvider(CoreContentLinksHelperProvider, { useValue: { canHandleLink: async () => false } });
    const frame = addFrame('iframe', REMOTE);
    expect(CoreIframeUtils.checkOnlineFrameInOffline(frame)).toBe(true);
    // The answer above comes at once, but the note is added only after canHandleLink has answered.
    await vi.waitFor(() =>
      expect(frame.parentElement?.textContent).toBe(Translate.instant('core.networkerroriframemsg')),
    );
    // The class on the frame marks it as replaced, so this check returns early and adds no second
    // note.
    expect(CoreIframeUtils.checkOnlineFrameInOffline(frame)).toBe(true);
    expect(frame.parentElement?.querySelectorAll('.core-iframe-offline-warning')).toHaveLength(1);

    playConnection('wifi');
    expect(CoreIframeUtils.checkOnlineFrameInOffline(frame)).toBe(false);
    expect(frame.parentElement?.children).toHaveLength(1);
    expect(frame.className).toBe('');
  });

  it('a page that the app has is offered there', async () => {
    playConnection('none');
    const handleLink = vi.fn(async () => true);
    TestBed.overrideProvider(CoreContentLinksHelperProvider, {
      useValue: { canHandleLink: async () => true, handleLink },
    });
    const frame = addFrame('iframe', REMOTE);
    CoreIframeUtils.checkOnlineFrameInOffline(frame);
    const button = await vi.waitFor(() => frame.parentElement?.querySelector('ion-button') ?? expect.fail());
    button.click();
    expect(handleLink).toHaveBeenCalledWith(REMOTE, undefined);
  });

  it('local pages stay', () => {
    playConnection('none');
    for (const url of ['about:blank', LOCAL])
      expect(CoreIframeUtils.checkOnlineFrameInOffline(addFrame('iframe', url))).toBe(false);
  });
});

describe('windows and links', () => {
  it('of a frame of the app go through the app', async () => {
    const openInBrowser = vi
      .spyOn(TestBed.inject(CoreUtilsProvider), 'openInBrowser')
      .mockResolvedValue(undefined as never);
    const frame = addFrame('iframe');
    frame.src = 'about:blank';
    CoreIframeUtils.treatFrame(frame);
    // Links may come after treatFrame, because its listener is on the document and looks for the
    // link at each click.
    frame.contentDocument!.body.innerHTML = `<a href="${REMOTE}" target="_blank">out</a><a href="#">nowhere</a>`;
    const clicked = vi.fn((event: Event) => event.defaultPrevented);
    // Runs in the bubbling phase, after the listener that the service puts on the link, so it sees
    // the outcome: prevented for the outer address, untouched for #.
    frame.contentDocument!.addEventListener('click', clicked);
    frame.contentDocument!.querySelectorAll('a').forEach((link) => link.click());
    expect(openInBrowser).toHaveBeenCalledExactlyOnceWith(REMOTE);
    expect(clicked.mock.results.map(({ value }) => value)).toEqual([true, false]);
  });

  it('open relative to their frame, and no scripts', async () => {
    const object = addFrame('object', LOCAL);
    await CoreIframeUtils.windowOpen('page2.html', '_self', object);
    expect(object.data).toBe(`${location.origin}/pkg/page2.html`);
    expect(object.hasAttribute('src')).toBe(false);
    // Browsers drop line breaks in addresses, so this would still run as a script. The object has
    // to keep page2.html.
    await CoreIframeUtils.windowOpen('java\nscript:alert(1)', '_self', object);
    expect(object.data).toBe(`${location.origin}/pkg/page2.html`);
  });

  it('of another site stay in their frame', async () => {
    const frame = addFrame('iframe', REMOTE);
    const event = new Event('click', { cancelable: true });
    // Without a target the link stays in its frame, and as that shows another site, the frame gets
    // the address instead of the browser.
    await CoreIframeUtils.linkClicked({ href: 'https://site.example/b', originalHref: '/b' }, frame, event);
    expect([frame.src, event.defaultPrevented]).toEqual(['https://site.example/b', true]);
  });
});

it('logs in one frame at a time, and the next one after a failure', async () => {
  const getAutoLoginUrl = vi
    .fn()
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValue('https://site.example/in');
  TestBed.overrideProvider(CoreSitesProvider, { useValue: { getCurrentSite: () => ({ getAutoLoginUrl }) } });
  const frame = document.createElement('iframe'); // put in the page once it has its address
  // The failure has to give up the turn, or the next call would wait for ever.
  await expect(CoreIframeUtils.getAutoLoginUrlForIframe(frame, REMOTE)).rejects.toThrow('offline');

  expect(await CoreIframeUtils.getAutoLoginUrlForIframe(frame, REMOTE)).toBe('https://site.example/in');
  // Waits until the load event of the first frame ends its turn, then gets the plain address
  // without asking the site. So the count stays at two: one failure, one success.
  const second = CoreIframeUtils.getAutoLoginUrlForIframe(document.createElement('iframe'), REMOTE);
  frame.dispatchEvent(new Event('load'));
  expect(await second).toBe(REMOTE);
  expect(getAutoLoginUrl).toHaveBeenCalledTimes(2);
});

it('lets the next frame log the user in when the first one has left the page', async () => {
  const site = {
    getAutoLoginUrl: vi.fn().mockResolvedValueOnce('https://site.example/in?key=1&urltogo=a').mockResolvedValue(REMOTE),
  };
  // Both calls must get the same object, because an unused login address is only passed on within
  // the identical site.
  TestBed.overrideProvider(CoreSitesProvider, { useValue: { getCurrentSite: () => site } });
  const [frame, next] = [addFrame('iframe'), addFrame('iframe')];
  const urls = [frame, next].map((element) => CoreIframeUtils.getAutoLoginUrlForIframe(element, REMOTE));
  // The first call is still waiting for the site. It then finds its frame gone and leaves the
  // login address to the next frame, which keeps key=1 but replaces urltogo=a by its own page.
  frame.remove();
  expect(await Promise.all(urls)).toEqual([
    REMOTE,
    `https://site.example/in?key=1&urltogo=${encodeURIComponent(REMOTE)}`,
  ]);
});
