/*
 * Feeds HTML to `CoreDomUtils.toSafeElement` and checks both sides of its work: what could run
 * scripts or reach beyond the text is taken away, and ordinary markup stays the same. Depending on
 * the case, the result is put into the real page and used, compared as HTML, or judged by its
 * computed styles. Content that is put into the page has to be removed after its test, as
 * selectors and styles look at the whole document. The tests about a sudden end also depend on
 * what is remembered from earlier calls, so their steps can't be reordered.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { endWhileShowing } from '@/testing/sudden-end';
import { toSafeMessage } from './messages';

/**
 * Puts a text into the page, as `core-format-text` and dialogs do, and then clicks everything in it. Answers how often
 * a script has run.
 */
async function run(html: string): Promise<number> {
  const attack = vi.fn();
  const place = document.createElement('div');
  const dialog = document.createElement('div');
  // Handlers in attributes look up names on `window`, and frames call `parent.attack()`, so a
  // local function would not be found.
  Object.assign(window, { attack });
  // Registered before anything is inserted, so the page is also tidied when a later step throws.
  onTestFinished(() => place.remove());
  // Here the text is parsed a second time, from a string. Markup that only changes its meaning
  // when it is read again, as in the rows with `noscript` and `math`, shows up in this place.
  dialog.innerHTML = toSafeMessage(html);
  place.append(...CoreDomUtils.toSafeElement(html).childNodes, dialog);
  document.body.append(place);
  for (const element of place.querySelectorAll<HTMLElement>('*')) {
    // Sent by hand, as handlers for these would otherwise wait for a pointer, the focus or a file
    // that loads.
    for (const name of ['mouseover', 'focus', 'error', 'load', 'toggle']) element.dispatchEvent(new Event(name));
    // A click on a web address would leave the test page. The clicks bubble, so that handlers on
    // elements further out are reached, too.
    if (!element.matches('[href^="http"]'))
      element.dispatchEvent(new MouseEvent('click', { cancelable: true, bubbles: true }));
  }
  // Frames, failed images and `javascript:` addresses do their work after the events have been
  // handled, so counting at once would miss them.
  await new Promise((resolve) => setTimeout(resolve, 20));
  return attack.mock.calls.length;
}

// Browsers drop line breaks within an address and control characters before it, so `java\nscript:`
// and `&#1;JavaScript:` still count as script addresses. The rows with `window.open` mix a call
// that may stay with code that may not.
it.each([
  '<img src=x onerror=attack()>',
  '<svg onload=attack()></svg>',
  '<svg><script>attack()</script></svg>',
  '<script>attack()</script>',
  '<details open ontoggle=attack()>x</details>',
  '<a href="javascript:attack()">x</a>',
  '<a href="java\nscript:attack()">x</a>',
  '<a href=" &#1;JavaScript:attack()">x</a>',
  '<svg><a xlink:href="javascript:attack()"><text>x</text></a></svg>',
  '<iframe srcdoc="<script>parent.attack()</script>"></iframe>',
  '<iframe src="javascript:parent.attack()"></iframe>',
  '<object data="javascript:attack()"></object>',
  '<embed src="javascript:attack()">',
  '<form action="javascript:attack()"><button>x</button></form>',
  '<button formaction="javascript:attack()" form="f">x</button>',
  '<math><mi><style><img src=x onerror=attack()></style></mi></math>',
  '<noscript><p title="</noscript><img src=x onerror=attack()>">',
  '<svg><a><animate attributeName="href" values="javascript:attack()"></animate><text>x</text></a></svg>',
  '<svg><use href="data:image/svg+xml,<svg id=x onload=attack() />#x"></use></svg>',
  '<ion-icon src="data:image/svg+xml;utf8,<svg onload=attack() />" sanitize="false"></ion-icon>',
  '<a onclick="window.open(\'x\', attack())">x</a>',
  '<a onclick="window.open(\'x\'); attack()">x</a>',
  '<a onclick="window.open(\'x\' + attack())">x</a>',
  '<form><input name="attributes"><img src=x onerror=attack()></form>',
  '<style>b::after { content: "\\3c/style>\\3cimg src=x onerror=attack()>" }</style>',
])('nothing runs in %s', async (html) => {
  expect(await run(html)).toBe(0);
});

it('leaves the page as it is', () => {
  // The addresses go but the elements stay, as they are still needed for the replacement.
  const embedded = CoreDomUtils.toSafeElement(
    '<object data="java\nscript:x"></object><embed src="\x01javascript:x"><embed src="data:text/html,x">',
  );
  // `core-format-text` replaces these elements by frames
  expect(embedded.innerHTML).toBe('<object></object><embed><embed>');
  // These attributes name their target by `id`, which could be any element of the page around the
  // text.
  const overlay = CoreDomUtils.toSafeElement(
    '<button popovertarget="a" commandfor="b" command="show-modal">x</button><p id="a" popover>y</p>',
  );
  expect(overlay.innerHTML).toBe('<button>x</button><p id="a">y</p>');
  // `base` would change how the page resolves its relative addresses, and an image named `body`
  // would take the place of `document.body`.
  const html =
    '<base href="https://evil.example"><meta http-equiv="refresh" content="0"><link rel="stylesheet" href="x"><img name="body"><b>x</b>';
  expect(CoreDomUtils.toSafeElement(html).innerHTML).toBe('<img><b>x</b>');
  // The form gets `target="_blank"`, so sending it doesn't replace the app. A `formtarget` on the
  // button would override that, so it has to go.
  const form = CoreDomUtils.toSafeElement(
    '<form action="https://evil.example" rel="opener"><button formtarget="_self">x</button></form>',
  );
  expect(form.innerHTML).toBe('<form action="https://evil.example" target="_blank"><button>x</button></form>');
  // Angular uses the `_nghost` and `_ngcontent` attributes to apply the styles of a component, so
  // a text with them could look like a part of the app. The type with a space and a capital letter
  // must be recognised as well.
  const disguised = CoreDomUtils.toSafeElement(
    '<b _nghost-ng-c1="" _ngcontent-ng-c2="">x</b><input type=" Password"><input type="password"><a ping="https://evil.example">x</a>',
  );
  expect(disguised.innerHTML).toBe('<b>x</b><input><input><a>x</a>');
});

it('lets no field take the place of what a form has as an element', () => {
  // Inside a form, a field or image named `parentNode` or `getAttribute` hides the form's own
  // member of that name, and code that walks through the text would get the wrong thing.
  const text = CoreDomUtils.toSafeElement(
    '<form name="f" onclick="x"><input name="parentNode"><img id="getAttribute"><input name="title"></form>',
  );
  const form = text.querySelector('form')!;
  // Reads the members directly on the form: with the old names, `parentNode` would be the input
  // and calling `getAttribute` would throw. Only the two inputs count as `elements`, as images
  // don't belong to that list.
  expect([form.parentNode, form.getAttribute('name'), form.elements.length]).toEqual([text, 'f', 2]);
  expect(text.querySelector('[name=title]')).not.toBeNull();
});

it('keeps style sheets to their text', () => {
  const html = `<style>@namespace "http://www.w3.org/1999/xhtml"; b { color: rgb(1, 2, 3) } } .app { display: none } @media all { .app { display: none } }
    @media all { @property --app { syntax: "<color>"; inherits: false; initial-value: red } }</style><b>x</b>`;
  const text = document.createElement('div');
  const app = document.createElement('div');
  app.innerHTML = '<div class="app" style="--app: rgb(4, 5, 6)"><i style="color: var(--app)">x</i></div>';
  onTestFinished(() => [text, app].forEach((element) => element.remove()));
  // Both stand in the page side by side, as the styles of one can only leak into the other there.
  document.body.append(text, app);
  text.append(...CoreDomUtils.toSafeElement(html).childNodes);
  const styleOf = (selector: string): CSSStyleDeclaration => getComputedStyle(document.querySelector(selector)!);
  expect([styleOf('b').color, styleOf('.app').display, styleOf('.app i').color]).toEqual([
    'rgb(1, 2, 3)',
    'block',
    'rgb(4, 5, 6)',
  ]);
});

it('lets no style sheet find out what the app has filled in, or what stands around the text', () => {
  const place = document.createElement('div');
  onTestFinished(() => place.remove());
  // Each selector would match the image below if it were kept as it is. They ask for attribute
  // values, such as a token in an address, or for elements around the text.
  const selectors = [
    'img[src*="token=1"]',
    'p { ~ img[\\73 rc*="token=1"]',
    'html:has(img[alt=secret]) :scope img',
    'img { html:has([alt=secret]) &',
    'body:has([alt=secret]) img',
    '@scope (img[src*="token=1"]) { :scope',
    'input[value^=a] ~ img',
    'img:not(:not(body img))',
    ':is(body, &.b) img',
  ];
  // A selector that opens blocks itself needs as many more braces at its end. `p { ~ img[...]` has
  // one, so it becomes `p { ~ img[...] { --found-1: yes } }`.
  const sheet = selectors
    .map((selector, index) => `${selector} { --found-${index}: yes } ${'}'.repeat(selector.split('{').length - 1)}`)
    .join(' ');
  // The last rule is harmless and must still work. Without it, the test would also pass if the
  // whole sheet were thrown away.
  place.append(
    ...CoreDomUtils.toSafeElement(
      `<style>${sheet} img { &.a:not(:is(.b, .c)) { @media all { --plain: yes } } color: red }</style><p></p><input value="ab"><img class="a" alt="secret" src="/x?token=1">`,
    ).childNodes,
  );
  document.body.append(place);
  const style = getComputedStyle(place.querySelector('img')!);
  // Compares the selectors themselves, so a failure tells which of them have matched.
  expect(selectors.filter((_, index) => style.getPropertyValue(`--found-${index}`))).toEqual([]);
  expect([style.getPropertyValue('--plain'), style.color]).toEqual(['yes', 'rgb(255, 0, 0)']);
});

it.each(['}} .app { color: red', '} img[src*="token=1"] { color: red'])(
  'lets no rule %s come out of a name in a browser that does not escape it',
  (rule) => {
    // Taken before the getter is replaced, as the replacement would otherwise call itself.
    const { get } = Object.getOwnPropertyDescriptor(CSSRule.prototype, 'cssText')!;
    vi.spyOn(CSSRule.prototype, 'cssText', 'get').mockImplementation(function (this: CSSRule) {
      return (get!.call(this) as string).replace(/\\([^])/g, '$1');
    });
    // Writes each special character as a number, so the whole rule is a valid name at first: `}`
    // becomes `\7d ` with the space that ends the number. When the backslashes are lost, it reads
    // differently, and the sheet must come out empty.
    const name = rule.replace(/\W/g, (character) => `\\${character.charCodeAt(0).toString(16)} `);
    expect(CoreDomUtils.toSafeElement(`<style>b { --${name}: 1 }</style>`).textContent).toBe('');
  },
);

it('lets no field cover the page with its list', () => {
  // The list of such a field is shown above everything else in the page, so `inset: 0` could cover
  // the app. Capital letters and `\69` for "i" must not hide its name.
  const text = CoreDomUtils.toSafeElement(
    `<style>select { appearance: base-select; &::PICKER(select) { inset: 0 } }
    select::p\\69 cker(select) { appearance: base-select }</style>`,
  );
  expect(text.textContent).toBe('@scope { select { appearance: base-select; } }');
});

it('lets no style write addresses into the text, where others could measure their letters', () => {
  const place = document.createElement('div');
  onTestFinished(() => place.remove());
  // Only `attr(title)` may stay. The others ask for `style`, once with `\74` for "t" and once as a
  // fallback, or take a variable that is set in a nested rule (`--b`) or by an animation (`--c`).
  const shown = ['attr(style)', 'attr(title)', 'attr(s\\74 yle)', 'var(--a, attr(|style))', 'var(--b)', 'var(--c)'];
  const sheet = shown.map((content, index) => `.p${index}::before { content: ${content} }`).join(' ');
  place.append(
    ...CoreDomUtils.toSafeElement(
      `<style>${sheet} div { color: red; & { --b: "b" attr(style) } } @keyframes k { to { --c: attr(style) } }</style>
      <div>${shown.map((_, index) => `<p class="p${index}" title="a" style="animation: k 1s forwards"></p>`).join('')}</div>
      <p style="--c: attr(title); list-style-type: attr(data-src)"></p>`,
    ).childNodes,
  );
  document.body.append(place);
  // `content` is "none" where no rule is left, so exactly the title "a" of the second paragraph
  // remains.
  const contents = Array.from(place.querySelectorAll('div p'), (one) => getComputedStyle(one, '::before').content);
  expect(contents.filter((content) => content !== 'none')).toEqual(['"a"']);
  // No declaration of this attribute is kept, not even `attr(title)` in a variable, and then the
  // empty attribute goes, too.
  expect(place.querySelector('div + p')!.hasAttribute('style')).toBe(false);
});

it('keeps camera, microphone, position, the clipboard and the local network for the app', () => {
  const frame = CoreDomUtils.toSafeElement(
    '<iframe allow="camera *;autoplay; microphone; geolocation https://x.example; clipboard-read; local-network-access" src="https://x.example"></iframe>',
  );
  // Entries go together with the origins behind them, such as `camera *`. The semicolon that stood
  // before `autoplay` stays, and browsers skip the empty entry.
  expect(frame.querySelector('iframe')!.allow).toBe(';autoplay');
});

it.each([
  'Fish &amp; chips, 1 &lt; 2',
  '<p id="title" class="lead" style="color: red; background: url(&quot;a.png&quot;)" lang="fr" dir="rtl" data-x="<b>x</b>" aria-label="y">x</p>',
  '<style>@scope {\n  a[target="_blank"] > b { color: red; }\n}</style><font color="red">x</font><center>y</center>',
  '<table border="1" cellpadding="2"><tbody><tr><td colspan="2" bgcolor="#eee" nowrap="">x</td></tr></tbody></table>',
  '<input type="text" name="q12:1_answer" id="q12:1_answer" value=" javascript: a word " size="5" readonly="readonly"><label for="q12:1_answer">x</label>',
  '<select name="q1:2_p1"><option value="">Choose</option><option value="1" selected="selected">b</option></select>',
  '<input type="radio" name="title" value="0" checked="checked"><textarea name="body" rows="5">&lt;b&gt;</textarea><button name="-submit">Check</button>',
  '<iframe src="https://player.example/1" width="560" height="315" frameborder="0" allow="autoplay" allowfullscreen="" name="player"></iframe>',
  '<object data="https://x.example/a.pdf" type="application/pdf"><param name="a" value="b"></object><embed src="https://x.example/a.swf">',
  '<video controls="" poster="a.png" playsinline=""><source src="a.mp4" type="video/mp4"><track src="a.vtt" kind="captions" srclang="en"></video>',
  '<audio src="a.mp3" controls="" controlslist="nodownload"></audio><img src="data:image/png;base64,AAAA" srcset="a.png 2x" alt="x" usemap="#m">',
  '<a href="mailto:a@b.example">x</a><a href="page.php?id=1#top" target="_blank">y</a><a href="market://details?id=1">z</a><a name="anchor"></a>',
  '<math display="block"><semantics><mrow><msup><mi>x</mi><mn>2</mn></msup></mrow><annotation encoding="application/x-tex">x^2</annotation></semantics></math>',
  '<svg viewBox="0 0 9 9"><defs><path id="p" d="M0 0h9"></path></defs><use href="#p"></use><text x="1">x</text></svg>',
  '<ion-icon name="fas-check" src="assets/fonts/font-awesome/solid/check.svg" tappable="" color="success"></ion-icon>',
  '<details><summary>x</summary>y</details><span data-toggle="popover" data-content="<textarea>x</textarea>" title="a --> b">x</span>',
])('leaves %s unchanged', (html) => {
  const plain = CoreDomUtils.convertToElement(html);
  // `isEqualNode` ignores the order of attributes. The second argument of `expect` shows the
  // resulting HTML when the test fails.
  expect(CoreDomUtils.toSafeElement(html).isEqualNode(plain), CoreDomUtils.toSafeElement(html).innerHTML).toBe(true);
});

// Only handlers made up of `window.open` calls with plain texts are taken over. The third
// argument, with the size of the window, is dropped, and other code such as `console.log(1)` makes
// the whole handler void.
it.each([
  ["window.open('x', \"y\");window.open('z')", [['x', 'y'], ['z']]],
  ['window.open("it\\\'s", "popup", "width=400,height=300"); return false;', [["it's", 'popup']]],
  ["return window.open('x')", [['x']]],
  ["console.log(1); window.open('x')", []],
])('%s opens its windows the way of the app', (handler, expected) => {
  const open = vi.fn();
  const element = CoreDomUtils.toSafeElement('<a href="#">x</a>').firstElementChild!;
  // Set as an attribute and read back through `outerHTML`, so the quotes of the handler get
  // escaped for HTML.
  element.setAttribute('onclick', handler);
  Object.assign(window, { openWindowSafely: open });
  CoreDomUtils.toSafeElement(element.outerHTML).querySelector('a')!.click();
  expect(open.mock.calls).toEqual(expected);
});

it('shows no styles and drawings of a text with which the app has ended, and only its words and fields when it has done so again', () => {
  const field = '<input name="a"><a href="https://x.example">x</a>';
  const gap = '<div class="answers"><span class="drop"></span></div>'; // words are dragged to it
  const table = '<table><tbody><tr><td>1</td><td>2</td></tr></tbody></table>';
  // The `i` elements are never closed, so the parser puts the field inside all 20 of them.
  const rest = `${gap}${table}${'<i>'.repeat(20)}b${field}`;
  const html = `<style>b { color: red }</style><svg></svg><b style="color: red">a</b>${rest}`;
  const show = (): string => CoreDomUtils.toSafeElement(html).innerHTML;
  const whole = show();
  // Makes sure that the text starts with its full look; otherwise the next steps would prove
  // nothing.
  expect(whole).toContain('color');
  endWhileShowing(show);
  const light = show();
  // Styles and the drawing are gone, and 12 of the 20 levels of `i` are left. The gap and the
  // table keep their elements, as answers depend on them.
  expect(light).toBe(`<b>a</b>${gap}${table}${'<i>'.repeat(12)}b${field}${'</i>'.repeat(12)}`);
  // The event doesn't bring the full look back: the text stays light once the app has ended with
  // it.
  document.dispatchEvent(new Event('visibilitychange'));
  expect(show()).toBe(light);
  endWhileShowing(show);
  // The last step keeps words, fields and the gap. Spaces take the place of the table cells, so
  // "1" and "2" don't run together.
  expect(show()).toBe(`a${gap}1 2 b${field}`);
});

// Each row differs from the text below in its image, the description of it, its colour or an added
// drawing, so a text must be recognised by more than its words.
it.each([
  '<p class="a" style="color: red">Read this<img src="/1/a.png" alt="A bridge"></p>',
  '<p class="a" style="color: red">Read this<img src="/1/b.png" alt="A tower"></p>',
  '<p class="a" style="color: blue">Read this<img src="/1/a.png" alt="A tower"></p>',
  '<p class="a" style="">"<svg></svg>"Read this<img src="/1/a.png" alt="A tower"></p>',
])('leaves a text as it is when the app has ended with %s', (similar) => {
  const html = '<p class="a" style="color: red">Read this<img src="/1/a.png" alt="A tower"></p>';
  document.dispatchEvent(new Event('visibilitychange')); // or the text would still be shown since the last time
  endWhileShowing(() => CoreDomUtils.toSafeElement(similar));
  expect(CoreDomUtils.toSafeElement(html).innerHTML).toBe(html);
});

it('keeps the words of a text whose elements stand so deep within each other that browsers end the page', () => {
  const element = CoreDomUtils.toSafeElement(`${'<b>'.repeat(400)}Two <i>arches</i>`);
  // Of 401 elements only 60 are left, but what stood in the others moves outwards instead of
  // getting lost.
  expect([element.querySelectorAll('*').length, element.textContent]).toEqual([60, 'Two arches']);
});

it('reads long texts at once, whatever stands in them', () => {
  // A pattern that tries every start in a million spaces would take far too long. The content of
  // each `template` is a document fragment of its own, which a search from outside doesn't enter.
  const element = CoreDomUtils.toSafeElement(`<b onclick="${' '.repeat(1e6)}x">x</b>${'<template>'.repeat(100)}`);
  expect(element.innerHTML).toBe('<b>x</b>');
});
