/*
 * Checks that a failed preparation of stored pages begins again when the connection returns. The
 * first attempt gets no load event from its frame, so the frame goes away and nothing is noted in
 * `localStorage`. Then the event is let through, and the note has to appear.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { CoreFile } from '@/core/services/file';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import { watchStoredPages } from './watch-stored-pages';

it('prepares what was downloaded again once the line is back', async () => {
  const { site } = await useLoggedInSite();
  const key = `frame-page:${CoreFile.getSiteFolder(site.getId())}/h5p`;
  const frame = (): Element | null => document.querySelector('iframe[src*=".content."]');
  const keepBack = (event: Event): void => {
    if (event.target === frame()) event.stopPropagation();
  };
  // Load events don't bubble, but they pass the document in the capture phase before they reach
  // the frame.
  document.addEventListener('load', keepBack, true);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());

  watchStoredPages();
  vi.advanceTimersByTime(10_000);
  await vi.waitFor(() => expect(frame()).toBeTruthy());
  vi.advanceTimersByTime(10_000);
  await vi.waitFor(() => expect(frame()).toBeNull());
  expect(localStorage.getItem(key)).toBeNull();

  document.removeEventListener('load', keepBack, true);
  playConnection('none');
  playConnection('wifi');
  // Far less than `RETRY_DELAY`, so the reconnection starts this attempt.
  vi.advanceTimersByTime(10_000);
  vi.useRealTimers();
  await vi.waitFor(() => expect(localStorage.getItem(key)).toBeTruthy(), 10_000);
});
