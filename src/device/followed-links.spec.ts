import { expect, it, onTestFinished, vi } from 'vitest';
import { handOverLinks } from './followed-links';

it('keeps the app in its place when a link leads out of it', () => {
  const open = window.onOverrideUrlLoading = vi.fn();
  onTestFinished(() => { window.onOverrideUrlLoading = undefined; });
  handOverLinks();
  document.body.innerHTML = '<a href="https://a.example/x">x</a><svg><a xlink:href="https://b.example/"><text y="9">y</text></a></svg><a href="#here">z</a>';
  document.querySelectorAll('a').forEach((link) => link.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true })));
  expect(open.mock.calls).toEqual([['https://a.example/x'], ['https://b.example/']]);
});
