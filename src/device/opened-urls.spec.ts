import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { deliverOpenedUrls, passOnOpenedUrl } from './opened-urls';

const URL_OF_APP = 'didavivirevad://token=a+b/c==';
const own = location.href;

/** Opens the app with an address, as a link in another program does. */
const openWith = (url: string): void => history.replaceState(null, '', `?x=1&openurl=${encodeURIComponent(url)}#y`);

beforeEach(() => {
  window.handleOpenURL = vi.fn();
  // the test runs in a frame, and the code ignores addresses there
  vi.stubGlobal('parent', window);
});
afterEach(() => {
  vi.unstubAllGlobals();
  history.replaceState(null, '', own);
  delete window.handleOpenURL;
});

it('hands an address to the app, once, and also when another page got it', async () => {
  const { handleOpenURL } = window;
  // the app has not started far enough to take an address
  delete window.handleOpenURL;
  openWith(URL_OF_APP);
  deliverOpenedUrls();
  expect(location.search + location.hash).toBe('?x=1#y');
  window.handleOpenURL = handleOpenURL;
  await vi.waitFor(() => expect(handleOpenURL).toHaveBeenCalledExactlyOnceWith(URL_OF_APP));

  openWith('didavivirevad://link=second');
  vi.spyOn(window, 'close').mockReturnValue();
  void passOnOpenedUrl();
  await expect.element(page.getByText('You can close this one.')).toBeVisible();
  expect(handleOpenURL).toHaveBeenLastCalledWith('didavivirevad://link=second');
  document.querySelector('.notice')?.remove();
});

it('lets the app start when nothing is to be passed on', async () => {
  await passOnOpenedUrl();
});

it('takes no address from a frame, which any text can show', async () => {
  vi.unstubAllGlobals();
  openWith(URL_OF_APP);
  deliverOpenedUrls();
  await passOnOpenedUrl();
  expect(window.handleOpenURL).not.toHaveBeenCalled();
});
