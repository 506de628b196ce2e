/*
 * Clicks a link in HTML, one in SVG and one within the page, and expects that only the first two
 * addresses reach the app's handler, whether or not the browser reports navigation.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { handOverLinks } from './followed-links';

it.each(['tells where it goes', 'doesn’t'])(
  'keeps the app in its place when a link leads out of it, and the browser %s',
  (browser) => {
    const open = (window.onOverrideUrlLoading = vi.fn());
    onTestFinished(() => {
      window.onOverrideUrlLoading = undefined;
    });
    // Without `navigation`, `handOverLinks` listens for clicks, so the mock has to be set before
    // it is called.
    if (browser === 'doesn’t') vi.spyOn(window, 'navigation', 'get').mockReturnValue(undefined);
    handOverLinks();
    document.body.innerHTML = `<a href="https://a.example/x"><b>x</b></a><svg><a xlink:href="https://b.example/"><text y="9">y</text></a></svg>
    <a href="#here"><b>z</b></a>`;
    document
      .querySelectorAll('b, text')
      .forEach((word) => word.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true })));
    expect(open.mock.calls).toEqual([['https://a.example/x'], ['https://b.example/']]);
  },
);
