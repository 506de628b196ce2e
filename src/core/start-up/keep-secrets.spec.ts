/*
 * Checks that addresses of a site's files lose the token or access key when text is copied, cut,
 * dragged or sent. The tests build a site whose fixPluginfileURL puts the secret into an address,
 * show the result in the shared page element, and send made-up clipboard or drag events. What the
 * listeners of keepSecrets wrote is then read from the DataTransfer that went along with the
 * event.
 */
import { afterEach, expect, it } from 'vitest';
import { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteInfo } from '@/core/classes/site/types';
import { CoreWS } from '@/core/services/ws';
import { keepSecrets } from './keep-secrets';

const URL = 'https://a.example/pluginfile.php/5/a.png';
/**
 * The link already has a parameter of its own, which must still be there when the secret is taken
 * out again.
 */
const TEXT = `<p>See <img src="${URL}" alt="x"><a href="${URL}?preview=1">this</a></p>`;
const page = document.createElement('div');

afterEach(() => page.remove());

it.each([
  ['a token', undefined],
  ['an access key', 'key-of-aino'],
])('what is copied, dragged or sent has no address with %s', (_, userprivateaccesskey) => {
  keepSecrets();
  const site = new CoreSite('1', 'https://a.example', 'token-of-aino', { userprivateaccesskey } as CoreSiteInfo);
  // The addresses go back into attributes, so each & has to be escaped as it would be in the HTML
  // of a page.
  const shown = TEXT.replace(/https:[^"]*/g, (url) => site.fixPluginfileURL(url).replace(/&/g, '&amp;'));
  // Without this, the test would also pass if no secret had been added at all. Both the token and
  // the key end in the same letters, so one check serves both cases.
  expect(shown).toContain('of-aino');
  page.innerHTML = shown;
  document.body.append(page);
  document.getSelection()!.selectAllChildren(page);

  const taken = ['copy', 'dragstart'].map((type) => {
    const data = new DataTransfer();
    // A made-up drag starts with no data, so the HTML is put in by hand for the listener to read.
    // For a copy, the listener takes the selection of the page instead.
    if (type === 'dragstart') data.setData('text/html', shown);
    const init = { bubbles: true, cancelable: true };
    page.dispatchEvent(
      type === 'copy'
        ? new ClipboardEvent(type, { ...init, clipboardData: data })
        : new DragEvent(type, { ...init, dataTransfer: data }),
    );
    return data.getData('text/html');
  });
  expect(taken).toEqual([TEXT, TEXT]);
  // The second message is percent-encoded as a whole, so the secret must also be found in that
  // form, and inside a list of objects.
  const posts = [{ message: shown }, { message: encodeURIComponent(shown) }];
  expect(JSON.stringify(CoreWS.convertValuesToString({ posts }))).not.toContain('of-aino');
});

// The elements around the selection are kept up to the first one that isn't in KEPT_AROUND. In the
// link, b and a are kept and p ends the chain; in the list, ul is kept and div is not. The address
// in the list stands only in the style of the ul, outside the selected items.
it.each([
  [
    'in a list with a picture behind it',
    `<div><ul style="background: url(&quot;${URL}&quot;);"><li>a&nbsp;b</li><li><!----><i>c</i><b hidden="">d</b></li></ul></div>`,
    'ul',
    `<ul style="background: url(&quot;${URL}&quot;);"><li>a&nbsp;b</li><li><i>c</i></li></ul>`,
  ],
  ['in a link', `<p>See <a href="${URL}"><b>this</b></a></p>`, 'b', `<a href="${URL}"><b>this</b></a>`],
  ['in a heading', `<h2>See <a href="${URL}">this</a></h2>`, 'a', `<h2><a href="${URL}">this</a></h2>`],
])('who copies a part of a text, gets what belongs to it: %s', (_, html, selected, expected) => {
  keepSecrets();
  const site = new CoreSite('1', 'https://a.example', 'token-of-aino', { userprivateaccesskey: 'key' } as CoreSiteInfo);
  page.innerHTML = html.replace(URL, site.fixPluginfileURL(URL));
  document.body.append(page);
  document.getSelection()!.selectAllChildren(page.querySelector(selected)!);
  const clipboardData = new DataTransfer();
  page.dispatchEvent(new ClipboardEvent('copy', { bubbles: true, cancelable: true, clipboardData }));
  expect(clipboardData.getData('text/html')).toBe(expected);
  // For the list, the fixed space has become a common one, each item has its own line, and the
  // hidden "d" is missing.
  expect(clipboardData.getData('text/plain')).toMatch(/^(?:a b\nc|this)$/);
});

it('browsers copy all other texts by themselves', () => {
  keepSecrets();
  page.innerHTML = TEXT;
  document.body.append(page);
  document.getSelection()!.selectAllChildren(page);
  const event = new ClipboardEvent('copy', { bubbles: true, cancelable: true, clipboardData: new DataTransfer() });
  page.dispatchEvent(event);
  // No address here has a secret, so the listener returns before it prevents the browser's own
  // copy.
  expect(event.defaultPrevented).toBe(false);
});

it('who cuts while nothing is selected in a link to a file loses no letter', () => {
  keepSecrets();
  const site = new CoreSite('1', 'https://a.example', 'token-of-aino', {} as CoreSiteInfo);
  page.innerHTML = `<div contenteditable><a href="${site.fixPluginfileURL(URL)}">this</a></div>`;
  document.body.append(page);
  const link = page.querySelector('a')!;
  link.parentElement!.focus();
  // The caret stands after "th" with nothing selected. The listener must stop at the collapsed
  // selection, as its delete command would otherwise take away the letter before the caret.
  document.getSelection()!.collapse(link.firstChild, 2);
  const init = { bubbles: true, cancelable: true, clipboardData: new DataTransfer() };
  link.dispatchEvent(new ClipboardEvent('cut', init));
  expect(link.textContent).toBe('this');
});
