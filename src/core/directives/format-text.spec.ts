/*
 * Shows texts through the real directive and checks the elements, layout and service calls that
 * come out. Most tests go through `show`, which puts the directive in a host component, waits
 * until it is ready and returns helpers to change inputs and find elements. Spies and the login
 * that the first rendering needs must be set up before that call. Work that goes on after the text
 * is ready is awaited with `vi.waitFor` or a short timer. The style sheet of video.js is loaded
 * because one text uses its class names.
 */
import 'video.js/dist/video-js.css';
import { TestBed } from '@angular/core/testing';
import { expect, it, onTestFinished, vi } from 'vitest';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CORE_REFRESH_CONTEXT } from '@/core/classes/refresh-context';
import { CoreFilterHelperProvider } from '@/core/features/filter/services/filter-helper';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFilepoolProvider } from '@/core/services/filepool';
import { CoreIframeUtilsProvider } from '@/core/services/iframe-utils';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { CoreDom } from '@/core/singletons/dom';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import { showTemplate } from '@/testing/templates';
import { CoreFormatTextDirective } from './format-text';

/**
 * A name added here must also be added to `BINDINGS`, or its value never reaches the directive.
 */
interface Inputs {
  text?: string;
  contextLevel?: string;
  contextInstanceId?: number;
  courseId?: number;
  filter?: unknown;
  hideIfEmpty?: boolean;
  disabled?: boolean;
  clean?: boolean;
  highlight?: string;
}

/**
 * Becomes `[text]="inputs.text" [contextLevel]="inputs.contextLevel"` and so on. Inputs that a
 * test leaves out are therefore bound as undefined, not left unbound.
 */
const BINDINGS = [
  'text',
  'contextLevel',
  'contextInstanceId',
  'courseId',
  'filter',
  'hideIfEmpty',
  'disabled',
  'clean',
  'highlight',
]
  .map((name) => `[${name}]="inputs.${name}"`)
  .join(' ');

/** Shows a text on the page, and waits until it can be seen. */
async function show(inputs: Inputs) {
  // The host shares this array, so the `push` in its template can be seen by the test.
  const events: string[] = [];
  // Several tests rely on the width of 200px, such as those with an image of 300px that has no
  // room.
  const fixture = showTemplate(
    `<div style="width: 200px">
      <core-format-text style="display: block" ${BINDINGS} (afterRender)="events.push('render')"></core-format-text>
    </div>`,
    class {
      /**
       * The right side is the parameter of `show`, as an initializer reaches fields only through
       * `this`.
       */
      inputs = inputs;
      events = events;
    },
  );
  const element = (fixture.nativeElement as HTMLElement).querySelector<HTMLElement>('core-format-text')!;
  // Changes the given inputs and keeps the others. A new text may still be in preparation when
  // this resolves, so tests that need it also wait for its event.
  const change = async (changes: Inputs): Promise<void> => {
    fixture.componentInstance.inputs = { ...fixture.componentInstance.inputs, ...changes };
    // Setting a field of the host doesn't tell Angular that there is something to check.
    fixture.changeDetectorRef.markForCheck();
    await fixture.whenStable();
  };
  await CoreDirectivesRegistry.waitDirectiveReady(element, CoreFormatTextDirective);
  // The `!` only quiets the compiler: the result is null if nothing matches, and some tests count
  // on that.
  const find = <T extends Element = HTMLElement>(selector: string): T => element.querySelector<T>(selector)!;
  return { fixture, element, events, change, find };
}

/**
 * Stands in for the filters of the site and gives the text back unchanged. The recorded calls tell
 * whether a text would be filtered, and in which context.
 */
function spyOnFilters() {
  return vi
    .spyOn(TestBed.inject(CoreFilterHelperProvider), 'getFiltersAndFormatText')
    .mockImplementation(async (text) => ({ text, filters: [] }));
}

it.each([
  [undefined, '&nbsp;'],
  [true, ''],
])('an empty text takes a line unless it is to be hidden (%s)', async (hideIfEmpty, html) => {
  const filters = spyOnFilters();
  const { element, events } = await show({ text: '', hideIfEmpty });
  // `finish` removes the class `core-loading` a tick before it emits, so the directive can be
  // ready while the event is still to come.
  await vi.waitFor(() => expect(events).toEqual(['render']));
  expect([element.innerHTML, element.classList.contains('core-loading')]).toEqual([html, false]);
  // An empty text returns from `render` before `format` is reached.
  expect(filters).not.toHaveBeenCalled();
});

// For a course, id 0 becomes the id of the site home, here 1, and a missing id is taken from
// `courseId`, here 5. A module keeps its own id 7. `filter: true` works without a context, which
// is then sent as '' and -1, while '0' switches the filters off although there is a context.
it.each<[Inputs, [string, number] | undefined]>([
  [{ contextLevel: 'course', contextInstanceId: 0 }, ['course', 1]],
  [{ contextLevel: 'course', courseId: 5 }, ['course', 5]],
  [{ contextLevel: 'module', contextInstanceId: 7, courseId: 5 }, ['module', 7]],
  [{ filter: true }, ['', -1]],
  [{ contextLevel: 'module', contextInstanceId: 7, filter: '0' }, undefined],
  [{}, undefined],
])('filters %o in its context', async (inputs, context) => {
  await useLoggedInSite();
  const filters = spyOnFilters();
  await show({ text: 'Hello', ...inputs });
  expect(filters.mock.calls.map(([, level, id]) => [level, id])).toEqual(context ? [context] : []);
});

it('lets nothing run in a text of a site that nobody has logged in to', async () => {
  const run = vi.fn();
  // Inline handlers and `javascript:` addresses look up names in the global scope, so the function
  // has to be there to be noticed.
  Object.assign(window, { runFromText: run });
  const { element, find } = await show({
    text: '<b>School</b><img src="data:image/png," onerror="runFromText()"><a href="javascript:runFromText()">x</a>',
  });
  find('a').click();
  // The picture has no data, so its error event would come some time after the text is shown.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect([element.textContent, run.mock.calls.length]).toEqual(['Schoolx', 0]);
});

// `format` escapes a clean text only if nothing is highlighted, since otherwise the `mark` tags
// would be shown as text. In both cases the written `<b>` has to stay text and not become an
// element.
it.each([
  [undefined, '1 &lt; 2 &lt;b&gt;'],
  ['2', '1 &lt; <mark>2</mark> &lt;b&gt;'],
])('a text without tags stays without (%s marked)', async (highlight, html) => {
  await useLoggedInSite();
  expect((await show({ text: '<p>1 &lt; 2 &lt;b&gt;</p>', clean: true, highlight })).element.innerHTML).toBe(html);
});

it('sends the windows that a text opens the way of the app', async () => {
  await useLoggedInSite();
  const open = vi.fn();
  // Has to be global, as the handler in the text is expected to call it in place of `window.open`.
  Object.assign(window, { openWindowSafely: open });
  const { find } = await show({ text: "<a onclick=\"window.open('x', 'y');window.open('z')\">window.open(1)</a>" });
  find('a').click();
  // Both calls of the handler arrive with their arguments, and the same words in the visible text
  // stay as they are.
  expect([open.mock.calls, find('a').textContent]).toEqual([[['x', 'y'], ['z']], 'window.open(1)']);
});

it('prepares media for a small screen', async () => {
  await useLoggedInSite();
  const { find } = await show({
    text: `
    <video id="plain" src="https://v.example/a.mp4" controlslist="nofullscreen"></video>
    <video id="timed" src="https://v.example/a.mp4#t=5"></video>
    <video id="poster" poster="https://v.example/a.png" src="https://v.example/a.mp4"></video>`,
  });
  const src = (id: string): string => find<HTMLVideoElement>(`#${id}`).src;
  await vi.waitFor(() => expect(src('poster')).toContain('embedded'));
  // The new value joins the author's own one and doesn't replace it.
  expect(find('#plain').getAttribute('controlslist')).toBe('nofullscreen nodownload');
  // A start time is added only where the address has none: `#t=5` stays.
  expect([src('plain'), src('timed')]).toEqual(['https://v.example/a.mp4#t=0.001', 'https://v.example/a.mp4#t=5']);
});

it('marks the colours of a text, which were chosen for a light page', async () => {
  await useLoggedInSite();
  // The transparent background of the third text doesn't count, so its colour is marked. The white
  // of the box and the red of the cell belong to a background of their own and are left alone.
  const { element } = await show({
    text: `
    <b style="color: black">own</b><font color="navy">own</font><b style="color: red; background: transparent">own</b>
    <b style="background-color: rgb(0, 0, 0); color: white">box</b><table bgcolor="#eee"><tr><td style="color: red">plain</td></tr></table>`,
  });
  // The text of the table is that of its only cell, so 'plain' stands for the table with the
  // `bgcolor`.
  const find = (selector: string): string[] =>
    Array.from(element.querySelectorAll(selector), ({ textContent }) => textContent);
  expect([find('[style*="--core-own-color"]'), find('.core-own-background')]).toEqual([
    ['own', 'own', 'own'],
    ['box', 'plain'],
  ]);
});

// `render` takes a number from `lastRender` and gives up after a wait if a higher one has been
// given out since.
it('shows the newest text, whichever is ready first', async () => {
  await useLoggedInSite();
  const filters = spyOnFilters();
  const { element, change, events } = await show({ text: '1', filter: true });
  const late = new CorePromisedValue<void>();
  filters.mockImplementation(async (text) => {
    if (text === '2') await late;
    return { text, filters: [] };
  });
  void change({ text: '2' });
  await change({ text: '3' });
  await vi.waitFor(() => expect(events).toHaveLength(2));
  // Comes only after the newest text was announced, so an older text would now be the last one to
  // be ready.
  late.resolve();
  await new Promise((resolve) => setTimeout(resolve, 20));
  // A third event would mean that an outdated text was announced as well.
  expect([element.textContent, events.length]).toEqual(['3', 2]);
});

it('keeps what is not on the screen from playing', async () => {
  await useLoggedInSite();
  const text = '<iframe src="about:blank"></iframe><audio autoplay></audio>';
  const { element, find, change, events } = await show({ text, disabled: true });
  expect([find('iframe'), find<HTMLAudioElement>('audio').autoplay]).toEqual([null, false]);
  await change({ disabled: false });
  // A change of `disabled` alone goes to `setDisabled` of the existing content. The text isn't
  // rendered again, so there is still one event, and the frame is back in its place before the
  // audio.
  expect([element.firstElementChild?.tagName, events.length]).toEqual(['IFRAME', 1]);
});

it('shows the frames of a text that comes on the screen while it is being prepared', async () => {
  const { site } = await useLoggedInSite();
  // the address of the picture never comes, and the text must only wait for a short time
  vi.spyOn(TestBed.inject(CoreFilepoolProvider), 'getSrcByUrl').mockReturnValue(new Promise(() => undefined));
  const text = `<img src="${site.getURL()}/pluginfile.php/1/a.png"><iframe src="about:blank"></iframe>`;
  // `show` can't be used here: it returns when the text is ready, and the input has to change
  // before that.
  const fixture = showTemplate(
    '<core-format-text [text]="text" [disabled]="disabled"></core-format-text>',
    class {
      text = text;
      disabled = true;
    },
  );
  await new Promise((resolve) => setTimeout(resolve, 100));
  // `ngOnChanges` finds no content yet to pass this on to. `render` has to notice later that the
  // text was prepared with another value of `disabled`.
  fixture.componentInstance.disabled = false;
  fixture.changeDetectorRef.markForCheck();
  await vi.waitFor(() => expect((fixture.nativeElement as HTMLElement).querySelector('iframe')).not.toBeNull());
});

it('waits no longer for a frame when its text is gone', async () => {
  const { site } = await useLoggedInSite();
  // Holds back the address of the frame until the text has been destroyed.
  const login = new CorePromisedValue<string>();
  const logIn = vi.spyOn(TestBed.inject(CoreIframeUtilsProvider), 'getAutoLoginUrlForIframe').mockReturnValue(login);
  const { fixture, element, find } = await show({ text: `<iframe src="${site.getURL()}/a"></iframe>` });
  await vi.waitFor(() => expect(logIn).toHaveBeenCalled());
  const frame = find('iframe');
  // Set only now, so that the first recorded result is the wait that begins after the login.
  const wait = vi.spyOn(CoreDom, 'waitToBeInDOM');
  fixture.destroy();
  element.remove();
  login.resolve('about:blank');
  await vi.waitFor(() => expect(wait).toHaveBeenCalled());
  const ended = vi.fn();
  void (wait.mock.results[0].value as Promise<void>).then(ended);
  // A wait that was still going on would end now, as the frame is on the page again.
  document.body.append(frame);
  await new Promise((resolve) => setTimeout(resolve));
  // Done before the check, so that a failure leaves no frame behind for other tests.
  frame.remove();
  expect(ended).not.toHaveBeenCalled();
});

// The last column is true for a file of the site: its frame gets no scripts, and leaving the page
// is held up while the frame has the focus. The other two get scripts. None keeps the right to
// navigate the top window, although each text asks for it.
it.each([
  ['https://evil.example/a', false],
  ['{site}/mod/url/view.php?id=7', false],
  ['{site}/pluginfile.php/1/a.pdf?b=1', true],
])('lets no frame take the place of the app: %s', async (src, isFree) => {
  const { site } = await useLoggedInSite();
  const { find } = await show({
    text: `<iframe sandbox="allow-top-navigation" src="${src.replace('{site}', site.getURL())}"></iframe>`,
  });
  const frame = await vi.waitUntil(() => find<HTMLIFrameElement>('iframe'));
  expect([frame.sandbox.contains('allow-scripts'), frame.sandbox.contains('allow-top-navigation')]).toEqual([
    !isFree,
    false,
  ]);
  // a tap on a link in the file also sets the focus to the frame
  frame.focus();
  // `defaultPrevented` would stay false if the event couldn't be cancelled.
  const leaving = new Event('beforeunload', { cancelable: true });
  // Listeners run before this returns, and an event made by hand doesn't leave the page.
  dispatchEvent(leaving);
  expect(leaving.defaultPrevented).toBe(isFree);
});

// An object with an embed inside gives a single frame that keeps the width, and Flash gives way to
// its fallback content. A PDF of another site becomes a button with the decoded name. So do
// addresses of the site that mention a PDF but have another script, a `file` parameter or an
// encoded path in them. An address with an invalid port must not stop the rest of the text from
// being shown.
it.each([
  [
    '<object data="https://x.example/page" width="300"><embed src="https://x.example/page"></object>',
    '<iframe width="300" src="https://x.example/page"',
  ],
  ['<object data="{site}/a.png" type="image/png"></object>', '<img'],
  ['<embed src="https://x.example/a.mp4">', '<video controls'],
  ['<object type="application/x-shockwave-flash" data="a.swf"><param name="a"><b>Old</b></object>', '<b>Old</b>'],
  [
    '<iframe src="https://x.example/My%20file.pdf"></iframe>',
    '<button type="button" class="btn">Open My file.pdf in browser</button>',
  ],
  ['<iframe src="{site}/mod/url/view.php/pluginfile.php/a.pdf?id=7"></iframe>', '<button'],
  ['<iframe src="{site}/pluginfile.php/a.pdf?file=/1/a.html"></iframe>', '<button'],
  ['<iframe src="{site}/pluginfile.php/a.pdf?%20file=/1/a.html"></iframe>', '<button'],
  ['<iframe src="{site}/mod/url/view%2Ephp/a.pdf?id=7"></iframe>', '<button'],
  ['<iframe src="{site}/pluginfile.php/..%2f..%2f~mallory/a.pdf"></iframe>', '<button'],
  ['<iframe src="https://x.example:page"></iframe><b>More</b>', '<b>More</b>'],
])('shows what is embedded in a way that is safe: %s', async (text, expected) => {
  const { site } = await useLoggedInSite();
  const { element } = await show({ text: text.replace('{site}', site.getURL()) });
  await vi.waitFor(() => expect(element.innerHTML).toContain(expected));
  // Whatever the case, no `object` or `embed` may be left, and a frame must have a sandbox.
  expect([element.querySelector('object, embed'), element.querySelector('iframe:not([sandbox])')]).toEqual([
    null,
    null,
  ]);
});

// The ways out are an escaped property name (`\6f` is the letter o), a style element, an open
// dialog, class names of style sheets in the app, and a negative margin.
it.each([
  '<b style="p\\6fsition: fixed; inset: 0">x</b>',
  '<b class="all">x</b><style>:scope, .all { position: fixed; inset: 0; contain: none !important }</style>',
  '<dialog open><b style="display: block; width: 900px">x</b></dialog>',
  '<b class="sc-ion-loading-md-h">x</b>',
  '<div class="vjs-full-window"><b class="video-js vjs-fullscreen">x</b></div>',
  '<b style="display: block; margin-right: -900px">x</b>',
])('keeps what could cover the page within its text: %s', async (text) => {
  const { element } = await show({ text: `<p>x</p>${text}` });
  const { top, right, bottom, width } = element.getBoundingClientRect();
  // Looks 5px to the right of the text, once for each pixel of its height. `elementsFromPoint`
  // also finds what lies beneath other elements.
  const beside = Array.from({ length: bottom - top }, (_, y) => document.elementsFromPoint(right + 5, top + y)).flat();
  expect([beside.includes(element.querySelector('b')!), width]).toEqual([false, 200]);
});

// Shadows and border images can't be found with `elementsFromPoint`, so this looks for the
// containment in the style instead. The last style only resets such values and must not be
// confined.
it.each([
  ['border-image: url(data:,) 20 fill / 1px / 900px', true],
  ['text-shadow: red 0 -300px', true],
  ['-webkit-text-stroke: 900px red', true],
  ['font-size: 700px; line-height: 0', true],
  // what word processors add
  [
    'border: 1px solid; border-image: initial; -webkit-text-stroke-width: 0px; text-shadow: none; line-height: 1',
    false,
  ],
])('keeps what is drawn beyond its element within the text: %s', async (style, isConfined) => {
  const { element } = await show({ text: `<p style="${style}">x</p>` });
  expect(!!element.querySelector('[style*="contain: layout"]')).toBe(isConfined);
});

// In the first text, the paragraph overflows upwards from a box without height. In the second, the
// padding of an inline element reaches 40px above its line without moving it.
it.each([
  '<div style="display: flex; height: 0; align-items: flex-end"><p>The<br>teacher<br>says</p></div>',
  'A title <span style="padding: 40px; background: white">The teacher says</span>',
])('no text covers the name above it: %s', async (text) => {
  const { element } = await show({ text });
  const style = document.head.appendChild(document.createElement('style'));
  // Registered before the import, so that the styles are also removed if a later step fails.
  onTestFinished(() => style.remove());
  // The cast keeps TypeScript from looking for a module with this name.
  const styles = (await import('./format-text/format-text.scss?inline' as string)) as { default: string };
  style.textContent = styles.default;
  // Makes room for the points above the text, which lie up to 37px over its top.
  element.style.marginBlockStart = '90px';
  const isAbove = (): boolean => {
    const { left, top } = element.getBoundingClientRect();
    // Takes 150 points, each 1px further to the right, at heights that run from 8px to 37px above
    // the text and then start again.
    return Array.from({ length: 150 }, (_, i) => document.elementsFromPoint(left + 2 + i, top - 8 - (i % 30)))
      .flat()
      .some((found) => element.contains(found));
  };
  // Removes the inline `display` from the template of `show`, so that the style sheet decides.
  element.style.display = '';
  expect(isAbove()).toBe(false);
  // Proves that the points can find such a text, and that the overflow is what holds it back.
  element.style.overflow = 'visible';
  expect(isAbove()).toBe(true);
});

it('offers to enlarge an image that has no room', async () => {
  await useLoggedInSite();
  const view = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'viewImage').mockResolvedValue();
  // The picture is part of its address, so its size is known without a connection.
  const picture = (width: number): string =>
    `data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='${width}' height='9'/>`;
  const { element, find } = await show({
    text: `
    <img id="large" src="${picture(300)}" width="300" alt="A map"><img id="small" src="${picture(50)}" width="50">
    <a href="#"><img id="linked" src="${picture(300)}" width="300"></a><img id="half" src="${picture(50)}" width="50%">
    <img id="late" src="data:,">`,
  });
  // Only the first image qualifies: the small ones fit into 200px, one is inside a link, and the
  // last has no picture yet.
  await vi.waitFor(() => expect(element.querySelectorAll('.core-image-viewer-icon:not(.hidden)')).toHaveLength(1));
  find('#large + button').click();
  expect(view).toHaveBeenCalledWith(picture(300), 'A map', undefined, undefined);
  expect(find('#half').style.width).toBe('50%');

  // The image gets its picture after the text was shown, and its size has to be judged again then.
  find<HTMLImageElement>('#late').src = picture(300);
  await vi.waitFor(() => expect(find('#late + button:not(.hidden)')).toBeTruthy());
});

it('opens what a part of a picture leads to', async () => {
  const { site } = await useLoggedInSite();
  const open = vi.spyOn(site, 'openInBrowserWithAutoLogin').mockResolvedValue();
  const { find } = await show({ text: '<map><area href="https://a.example/" target="_blank"></map>' });
  find('area').click();
  await vi.waitFor(() => expect(open.mock.calls.map(([url]) => url)).toEqual(['https://a.example/']));
});

it('a control in a text keeps its click for itself', async () => {
  await useLoggedInSite();
  const onClick = vi.fn();
  // `show` doesn't bind `onClick`, so this test needs its own template.
  const template = '<core-format-text text="<b>x</b><input>" (onClick)="onClick()"></core-format-text>';
  const fixture = showTemplate(
    template,
    class {
      onClick = onClick;
    },
  );
  const element = (fixture.nativeElement as HTMLElement).querySelector('core-format-text')!;
  await CoreDirectivesRegistry.waitDirectiveReady(element, CoreFormatTextDirective);
  element.querySelector('b')!.click();
  element.querySelector('input')!.click();
  expect(onClick).toHaveBeenCalledOnce();
});

it('opens pages of the site with the user logged in', async () => {
  const refresh = vi.fn();
  // Has to come before the login, as TestBed can't be configured any more once something was
  // injected.
  TestBed.configureTestingModule({
    providers: [{ provide: CORE_REFRESH_CONTEXT, useValue: { refreshContext: refresh } }],
  });
  const { site } = await useLoggedInSite();
  const open = vi.spyOn(site, 'openInBrowserWithAutoLogin').mockResolvedValue();
  const openInApp = vi.spyOn(site, 'openInAppWithAutoLogin').mockResolvedValue({} as never);
  // The user declines the first question and agrees to the later ones, which is why 'asks' is
  // clicked twice below.
  const confirm = vi
    .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm')
    .mockRejectedValueOnce(undefined)
    .mockResolvedValue(undefined as never);
  const { find } = await show({
    text: `<a id="plain" data-app-url="https://demo.example/a">a</a>
    <button id="asks" data-app-url="https://demo.example/b" data-app-url-confirm="core.areyousure">b</button>
    <a id="own-words" data-app-url="https://demo.example/d" data-app-url-confirm="Please enter your password">d</a>
    <a id="inside" data-app-url="https://demo.example/c" data-open-in="app" data-app-url-resume-action="refresh">c</a>`,
  });

  for (const id of ['plain', 'asks', 'asks', 'own-words', 'inside']) {
    find(`#${id}`).click();
    // Lets the work of one click end before the next, including the listener for the refresh.
    await new Promise((resolve) => setTimeout(resolve));
  }
  // The address with b appears once, for the second click, and without the browser warning, as the
  // user has just agreed. The text of 'own-words' is no translation key, so it isn't asked, and
  // the warning stays.
  expect(open.mock.calls).toEqual([
    ['https://demo.example/a', undefined, { showBrowserWarning: true }],
    ['https://demo.example/b', undefined, { showBrowserWarning: false }],
    ['https://demo.example/d', undefined, { showBrowserWarning: true }],
  ]);
  expect([confirm.mock.calls.length, openInApp.mock.calls]).toEqual([2, [['https://demo.example/c']]]);
  expect(confirm.mock.lastCall![0]).toMatch(/https:\/\/demo\.example\/b$/);

  expect(refresh).not.toHaveBeenCalled();
  // Only the first exit may refresh, so the event is sent twice.
  CoreEvents.trigger(CoreEvents.IAB_EXIT);
  CoreEvents.trigger(CoreEvents.IAB_EXIT);
  expect(refresh).toHaveBeenCalledOnce();
});
