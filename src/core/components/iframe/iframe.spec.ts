/*
 * Runs `core-iframe` in a real page and follows an address from the input to what the frame shows:
 * pages of the site, video players, files of the device and stored packages. `show` does the
 * common work: it replaces the system bars, logs in, renders the template, and returns once the
 * component is initialized. The later tests use its result to change the address, send messages as
 * the framed page would, turn the device or go back, and then look at the class on the body.
 */
import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import { CoreFile } from '@/core/services/file';
import { CoreScreenOrientation } from '@/core/services/screen';
import { CoreIframeUtilsProvider } from '@/core/services/iframe-utils';
import { CoreUtilsProvider } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { watchStoredPages } from '@/core/start-up/watch-stored-pages';
import { SYSTEM_BARS } from '@/device';
import { pressBackButton } from '@/testing/back-button';
import { useLoggedInSite } from '@/testing/demo-site';
import { showTemplate } from '@/testing/templates';
import { CoreIframeComponent } from './iframe';

const LOCAL = `${location.origin}/assets/lang/en.json`;

/** Shows a frame on a page. Only files of the app and of the device can load in this test. */
async function show(src: string, attributes = '') {
  // The `load` event does not bubble, but it does pass the document in the capture phase. Stopping
  // it there keeps it from the component's listener, so a frame with an address outside the app's
  // host never counts as loaded.
  const keepBack = (event: Event): void => {
    if (event.target instanceof HTMLIFrameElement && !event.target.src.includes(`${location.host}/`))
      event.stopPropagation();
  };
  document.addEventListener('load', keepBack, true);
  onTestFinished(() => document.removeEventListener('load', keepBack, true));

  const bars = { showStatusBar: vi.fn(), hideStatusBar: vi.fn() };
  TestBed.overrideProvider(SYSTEM_BARS, { useValue: bars });
  const { site } = await useLoggedInSite();
  // Only addresses of the site get the key, so a test can tell from the frame's address whether
  // the login was applied.
  vi.spyOn(site, 'getAutoLoginUrl').mockImplementation(async (url) => (site.containsUrl(url) ? `${url}&key=1` : url));
  const treat = vi.spyOn(TestBed.inject(CoreIframeUtilsProvider), 'fixIframeCookies');

  const fixture = showTemplate(
    `
    <div class="ion-page" [class.ion-page-hidden]="isHidden"><ion-content>
      <core-iframe [src]="src" ${attributes} (loaded)="loaded($event)"></core-iframe>
    </ion-content></div>`,
    class {
      src = src;
      isHidden = false;
      loaded = vi.fn();
    },
  );
  const frame = (fixture.nativeElement as HTMLElement).querySelector('iframe')!;
  const component = fixture.debugElement.query(By.directive(CoreIframeComponent))
    .componentInstance as CoreIframeComponent;
  // The address is prepared asynchronously, and before that the frame has no `src` to look at.
  await vi.waitFor(() => expect(component.initialized).toBe(true));
  await fixture.whenStable();
  return {
    fixture,
    site,
    component,
    frame,
    bars,
    treat,
    isFullscreen: () => document.body.classList.contains('core-iframe-fullscreen'),
  };
}

// The class is on the body, outside the fixture, so it could otherwise reach the next test.
afterEach(() => document.body.classList.remove('core-iframe-fullscreen'));

it.each([
  ['https://demo.example/mod/page/view.php?id=1', /id=1&key=1$/],
  ['https://www.youtube.com/watch?v=abcdefghijk', /youtube.*\/embed\/abcdefghijk/],
  ['https://vimeo.com/1234', /player\.vimeo\.com\/video\/1234/],
])('shows %s with the user logged in, or as a player', async (src, shown) => {
  const { component, frame } = await show(src);
  expect(frame.src).toMatch(shown);
  expect([component.loading, frame.classList.contains('core-iframe-loading')]).toEqual([true, true]);
});

// For a local address, `prepareUrl` returns before the login, the help and the cookies are
// considered, and `loading` is false without waiting for the frame.
it('shows a file of the device at once, and as it is', async () => {
  const { component, frame, treat, fixture } = await show(LOCAL);
  expect([component.loading, component.displayHelp, frame.src, treat.mock.calls.length]).toEqual([
    false,
    false,
    LOCAL,
    0,
  ]);
  await vi.waitFor(() => expect(fixture.componentInstance.loaded).toHaveBeenCalledWith(frame));
});

it('shows stored pages with their neighbours, but out of reach of the app', async () => {
  const heard: unknown[] = [];
  const listen = ({ data }: MessageEvent): void => void heard.push(data);
  window.addEventListener('message', listen);
  onTestFinished(() => window.removeEventListener('message', listen));
  const { fixture, frame, component, isFullscreen } = await show(LOCAL, '[showFullscreenOnToolbar]="true"');
  const openOutside = vi.spyOn(TestBed.inject(CoreUtilsProvider), 'openInBrowser').mockResolvedValue();
  const openFile = vi.spyOn(TestBed.inject(CoreUtilsProvider), 'openFile').mockResolvedValue();
  watchStoredPages();
  await CoreFile.writeFile('sites/a1/filepool/pkg/script.js', 'window.answer = 42');
  await CoreFile.writeFile('sites/a1/filepool/other.txt', 'not yours');
  // The page reports whether its neighbour script ran, which address it sees, whether it can reach
  // the app's document, and what it gets for a file outside its folder. When it receives a
  // message, it passes that on and clicks its links.
  const page = `<a href="https://school.example/more">x</a><a href="plan.pdf" target="_blank">y</a><script src="script.js?v=1"></script><script>
    const attempt = (reach) => { try { return String(reach()); } catch (error) { return error.name; } };
    addEventListener('message', ({ data }) => {
      parent.postMessage({ told: data }, '*');
      document.querySelectorAll('a').forEach((link) => link.click());
    });
    onload = async () => parent.postMessage({
      answer, address: location.search + location.hash, app: attempt(() => top.document), other: (await fetch('../other.txt')).status,
    }, '*');
  </script>`;
  await CoreFile.writeFile('sites/a1/filepool/pkg/index.html', new Blob([page], { type: 'text/html' }));
  // The first page may have been counted already, and only the load of the stored page matters
  // below.
  fixture.componentInstance.loaded.mockClear();
  fixture.componentInstance.src = `${CoreFile.getBasePathInstant()}sites/a1/filepool/pkg/index.html?a=1#b`;
  fixture.changeDetectorRef.markForCheck();
  await vi.waitFor(() =>
    expect(heard).toContainEqual({ answer: 42, address: '?a=1#b', app: 'SecurityError', other: 404 }),
  );
  // The page gets a host name of its own, so the browser treats it as another origin. This is why
  // reaching for `top.document` ends in a `SecurityError`.
  expect(new URL(frame.src).host).toMatch(new RegExp(`^\\w+\\.content\\.${location.host}$`));
  await vi.waitFor(() => expect(fixture.componentInstance.loaded).toHaveBeenCalledExactlyOnceWith(frame));

  component.toggleFullscreen();
  await vi.waitFor(() => expect(heard).toContainEqual({ told: 'enterFullScreen' }));
  expect(isFullscreen()).toBe(true);
  // The relative link is resolved against the package's folder on the device and opened as a file,
  // while the web address goes to the browser.
  await vi.waitFor(() =>
    expect(openFile).toHaveBeenCalledWith(`${CoreFile.getBasePathInstant()}sites/a1/filepool/pkg/plan.pdf`),
  );
  expect(openOutside.mock.calls[0][0]).toBe('https://school.example/more');
});

// A plain number becomes pixels, and a value that is no size falls back to the full width.
it.each([
  ['[iframeWidth]="300"', '300px'],
  ['iframeWidth="50%"', '50%'],
  ['iframeWidth="abc"', '100%'],
  ['', '100%'],
])('with %s it is %s wide', async (attribute, width) => {
  expect((await show(LOCAL, attribute)).frame.style.width).toBe(width);
});

// Browsers drop line breaks within an address, so this one would still run as a script. The frame
// must lose its `src` instead of keeping the former page.
it('lets no address run as a part of the app', async () => {
  const { fixture, frame } = await show(LOCAL);
  fixture.componentInstance.src = 'java\nscript:parent.location = "x"';
  fixture.changeDetectorRef.markForCheck();
  await vi.waitFor(() => expect(frame.hasAttribute('src')).toBe(false));
});

it('goes on without a page that never says that it is ready', async () => {
  // Only `setTimeout` is replaced, and its clock also moves with real time, so the waiting inside
  // `show` can still finish. The 14 seconds stay below the limit of 15, with one second to spare
  // for the time that `show` took.
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true });
  try {
    const { component } = await show('https://demo.example/slow.php?id=1');
    vi.advanceTimersByTime(14000);
    expect(component.loading).toBe(true);
    vi.advanceTimersByTime(1000);
    expect(component.loading).toBe(false);
  } finally {
    vi.useRealTimers();
  }
});

it('a page in the frame can ask for the full screen only where the user could', async () => {
  const { component, frame, bars, isFullscreen, fixture } = await show(LOCAL, '[showFullscreenOnToolbar]="true"');
  const told = vi.spyOn(frame.contentWindow!, 'postMessage');
  const announced: boolean[] = [];
  CoreEvents.on(CoreEvents.FULL_SCREEN_CHANGED, ({ enabled }) => announced.push(enabled));
  // This message comes from the app's own window and not from the frame, so it is ignored.
  window.dispatchEvent(new MessageEvent('message', { data: 'enterFullScreen', source: window }));
  expect(isFullscreen()).toBe(false);
  window.dispatchEvent(new MessageEvent('message', { data: 'enterFullScreen', source: frame.contentWindow }));
  // The page asked for this itself, so it is not told. A change made through `toggleFullscreen` is
  // sent to it, as the next check shows.
  expect([isFullscreen(), bars.hideStatusBar.mock.calls.length, told.mock.calls]).toEqual([true, 1, []]);
  component.toggleFullscreen();
  expect([isFullscreen(), bars.showStatusBar.mock.calls.length, told.mock.calls]).toEqual([
    false,
    1,
    [['exitFullScreen', '*']],
  ]);

  component.toggleFullscreen();
  // Removing the component in full screen must bring the status bar back, which makes the second
  // call.
  fixture.destroy();
  expect([isFullscreen(), bars.showStatusBar.mock.calls.length]).toEqual([false, 2]);
  expect(announced).toEqual([true, false, true, false]);
});

it("leaves the full screen with the phone's way back, and not the page", async () => {
  const { component, isFullscreen } = await show(LOCAL, '[showFullscreenOnToolbar]="true"');
  // The same priority as the component's own handler for the back button.
  const pressBack = (): boolean => pressBackButton(60);
  // where the browser hides its bars for the app, it keeps the press to itself
  for (const goBack of [
    pressBack,
    () => document.documentElement.dispatchEvent(new Event('fullscreenchange', { bubbles: true })),
  ]) {
    // Full screen is only a class here, so `document.fullscreenElement` is empty and a bare event
    // on the root element looks like the browser showing its bars again.
    component.toggleFullscreen();
    goBack();
    expect(isFullscreen()).toBe(false);
  }
  // Outside full screen the component registers no handler, so the press is left to others.
  expect(pressBack()).toBe(false);
});

// Without `showFullscreenOnToolbar`, even a message from the frame itself changes nothing.
it('stays as it is when a page asks for what is not offered', async () => {
  const { isFullscreen, frame } = await show(LOCAL);
  window.dispatchEvent(new MessageEvent('message', { data: 'enterFullScreen', source: frame.contentWindow }));
  expect(isFullscreen()).toBe(false);
});

it('follows the rotation of the device while its page is seen', async () => {
  const { fixture, isFullscreen } = await show(LOCAL, '[autoFullscreenOnRotate]="true"');
  const rotate = (orientation: CoreScreenOrientation): void =>
    CoreEvents.trigger(CoreEvents.ORIENTATION_CHANGE, { orientation });
  rotate(CoreScreenOrientation.LANDSCAPE);
  expect(isFullscreen()).toBe(true);
  rotate(CoreScreenOrientation.PORTRAIT);

  fixture.componentInstance.isHidden = true;
  fixture.changeDetectorRef.markForCheck();
  // The class that marks the page as hidden has to be in the DOM before the next rotation, as the
  // component looks for it at that moment.
  await fixture.whenStable();
  rotate(CoreScreenOrientation.LANDSCAPE);
  expect(isFullscreen()).toBe(false);
});
