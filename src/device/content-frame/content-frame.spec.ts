/*
 * Opens frames for packages and follows what their scripts do up to the callbacks of the app.
 * Results wait in a journal in the storage of the package's origin, so some tests open several
 * frames in turn and check what a later one finds there. The test of the time limit needs no page:
 * it replaces the clock and fires the load event by hand.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { localUrls } from '@/device/local-urls/local-urls';
import { ContentFrame, type ContentFrameOptions, keepFramePage } from './content-frame';

/**
 * Writes into the journal of the other package, then posts a message. As the message comes last,
 * hearing it means that the entry is already written.
 */
const FORGER = `<script>
  localStorage.setItem('commits:/_frame/sites/1/filepool/other', JSON.stringify([{ id: '1', results: 'forged' }]));
  parent.postMessage('forged', '*');
</script>`;

it('what was done in a package waits beside it until somebody has stored it', async () => {
  const folder = `sites/1/filepool/${crypto.randomUUID()}`;
  const options: ContentFrameOptions = {
    origin: `${location.protocol}//*.content.${location.host}`,
    readFile: async () => new File(["<script>parent.kestroSave('answer')</script>"], 'a', { type: 'text/html' }),
  };
  const open = async (onCommit: ContentFrameOptions['onCommit'], page?: string): Promise<void> => {
    const element = document.body.appendChild(document.createElement('iframe'));
    const frame = new ContentFrame(element, localUrls.toUrl(folder), { ...options, onCommit });
    if (page) frame.show(localUrls.toUrl(`${folder}/${page}`));
    await frame.ready;
    // Left results are sent before the frame page says that it is ready, so `whenSaved()` covers
    // them. Results of a page come at some later time.
    if (page) await vi.waitFor(() => expect(onCommit).toHaveBeenCalled());
    else await frame.whenSaved();
    element.remove();
  };
  // The rejection keeps the frame page from hearing that the result is saved, so the entry stays
  // in the journal.
  await open(
    vi.fn(() => Promise.reject(new Error('The app ends'))),
    'a.html',
  );
  // Opens the frame without `onCommit`, which must not mark the left result as saved.
  await keepFramePage(folder, options);

  const store = vi.fn(() => Promise.resolve());
  await open(store);
  expect(store).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ results: 'answer' }), true);
  // Uses the same mock again, so a count of one shows that the entry was removed after the first
  // success.
  await open(store);
  expect(store).toHaveBeenCalledOnce();
});

// With the star, the two packages get different origins. With `one` they share an origin, and the
// frame page then uses no journal.
it.each(['*', 'one'])("a package can't speak for another one at %s.content", async (host) => {
  const heard = vi.fn();
  const listen = ({ data }: MessageEvent): void => heard(data);
  window.addEventListener('message', listen);
  onTestFinished(() => window.removeEventListener('message', listen));
  const onCommit = vi.fn();
  const open = (path: string): ContentFrame => {
    const element = document.body.appendChild(document.createElement('iframe'));
    onTestFinished(() => element.remove());
    const origin = `${location.protocol}//${host}.content.${location.host}`;
    const readFile = async (): Promise<File> => new File([FORGER], 'a.html', { type: 'text/html' });
    return new ContentFrame(element, localUrls.toUrl(path), { origin, onCommit, readFile });
  };
  open('sites/1/filepool/forger').show(localUrls.toUrl('sites/1/filepool/forger/a.html'));
  await vi.waitFor(() => expect(heard).toHaveBeenCalledWith('forged'));

  const other = open('sites/1/filepool/other');
  await other.ready;
  await other.whenSaved();
  expect(onCommit).not.toHaveBeenCalled();
});

it('a package that is asked to keep what was done hears no message that is not meant for it', async () => {
  const heard = vi.fn();
  const listen = ({ data }: MessageEvent): void => heard(data);
  window.addEventListener('message', listen);
  onTestFinished(() => window.removeEventListener('message', listen));
  const element = document.body.appendChild(document.createElement('iframe'));
  onTestFinished(() => element.remove());
  const url = localUrls.toUrl('sites/1/filepool/listener/a.html');
  const frame = new ContentFrame(element, url, {
    origin: `${location.protocol}//*.content.${location.host}`,
    readFile: async () =>
      new File(["<script>onmessage = ({ data }) => parent.postMessage(data, '*')</script>"], 'a', {
        type: 'text/html',
      }),
    onLoad: () => {
      // Both messages take the same port in this order, so if `keep()` posted anything to the
      // page, its echo would be heard as well.
      frame.keep();
      frame.post('for you');
    },
  });
  frame.show(url);
  await vi.waitFor(() => expect(heard).toHaveBeenCalled());
  expect(heard).toHaveBeenCalledExactlyOnceWith('for you');
});

it('is only given up when its page says nothing, as a slow phone takes its time', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const element = document.createElement('iframe');
  const options = { origin: 'https://*.content.example', readFile: vi.fn() };
  const giveUp = vi.fn();
  new ContentFrame(element, localUrls.toUrl('sites/1/filepool/slow'), options).ready.catch(giveUp);
  await vi.advanceTimersByTimeAsync(9000);
  // This sign starts the 10 seconds anew. After 18 seconds in all, 9 have passed since then, and
  // one more second ends the wait.
  element.dispatchEvent(new Event('load'));
  await vi.advanceTimersByTimeAsync(9000);
  expect(giveUp).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1000);
  expect(giveUp).toHaveBeenCalledOnce();
});
