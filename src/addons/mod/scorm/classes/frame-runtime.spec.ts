/*
 * Runs the real runtime, whose import sets `contentRuntime` on the global object; `start` then
 * puts `API` there. One value is accepted and one refused, and the error code of the refused one
 * must outlive both calls of `keep`.
 */
import { expect, it, vi } from 'vitest';
import type { ContentRuntime } from '@/device/content-frame/messages';
import type { AddonModScormDataModel12 } from './data-model-12';
import type { AddonModScormPlayStart } from './frame-messages';
import './frame-runtime';

it('keeps what a package has said without its noticing it, and sends nothing when there is nothing new', () => {
  const around = globalThis as typeof globalThis & { API: AddonModScormDataModel12; contentRuntime: ContentRuntime };
  const start: AddonModScormPlayStart = {
    player: 'a',
    siteId: '1',
    scorm: { id: 1 },
    scoId: 1,
    attempt: 1,
    userData: { 1: { scoid: 1, userdata: {}, defaultdata: { 'cmi.core.lesson_status': 'incomplete' } } },
    mode: 'normal',
    canSaveTracks: true,
  };
  // Stands in for the app: only the first `keep` reaches it, as the second finds no new tracks.
  const save = vi.fn();
  around.contentRuntime.start(start, save);
  const { API: api } = around;
  api.LMSInitialize('');
  api.LMSSetValue('cmi.core.lesson_location', '3');
  api.LMSSetValue('cmi.core.score.raw', '500');
  around.contentRuntime.keep();
  around.contentRuntime.keep();
  const tracks = [{ element: 'cmi.core.lesson_location', value: '3' }];
  expect(save).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ tracks }));
  expect(api.LMSGetLastError()).toBe('405');
});
