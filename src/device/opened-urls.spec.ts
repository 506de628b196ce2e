import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { deliverOpenedUrls, passOnOpenedUrl } from './opened-urls';

const URL_OF_APP = 'didavivirevad://token=a+b/c==';
const own = location.href;

/** The address with which something outside opens the app. */
const openWith = (url: string): void => history.replaceState(null, '', `?x=1&openurl=${encodeURIComponent(url)}#y`);

beforeEach(() => {
  window.handleOpenURL = vi.fn();
  vi.stubGlobal('parent', window); // tests run in a frame
});
afterEach(() => {
  vi.unstubAllGlobals();
  history.replaceState(null, '', own);
  delete window.handleOpenURL;
});

it('hands an address to the app, once, and also when another page got it', async () => {
  const { handleOpenURL } = window;
  delete window.handleOpenURL; // the app is not that far yet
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
