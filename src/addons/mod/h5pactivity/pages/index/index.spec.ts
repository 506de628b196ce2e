/*
 * Checks when the page of an activity asks for confirmation before it is left, using fake timers
 * and a stub in place of the activity component.
 */
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import type { AddonModH5PActivityIndexComponent } from '../../components/index/index';
import { AddonModH5PActivityIndexPage } from './index';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const playing = { playing: true, isOpeningPage: false, saveStateEnabled: false };

// Times are in seconds from the start. The third column lists when the content was finished, the
// fourth when the user leaves.
it.each<[string, Partial<AddonModH5PActivityIndexComponent> | undefined, number[], number, boolean]>([
  ['nothing shows yet', undefined, [], 0, false],
  ['nothing plays', { ...playing, playing: false }, [], 0, false],
  ['a report opens', { ...playing, isOpeningPage: true }, [], 0, false],
  ['the site knows how far the user is', { ...playing, saveStateEnabled: true }, [], 0, false],
  ['only the content knows', playing, [], 0, true],
  ['it was finished 9 seconds ago', playing, [0], 9, false],
  ['it was finished 11 seconds ago', playing, [0], 11, true],
  ['it was finished again meanwhile', playing, [0, 8], 15, false],
])('asks before somebody leaves while %s: %5$s', async (_, component, finishes, leaves, isAsked) => {
  TestBed.configureTestingModule({ providers: [{ provide: ActivatedRoute, useValue: {} }] });
  // The mocked dialog agrees, so canLeave gives true in every row and only the calls of the mock
  // tell whether the user was asked.
  const ask = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm').mockResolvedValue(undefined);
  const page = TestBed.runInInjectionContext(() => new AddonModH5PActivityIndexPage());
  page.activityComponent = component as AddonModH5PActivityIndexComponent;
  let now = 0;
  for (const time of [...finishes, leaves]) {
    // The clock moves by the difference to the previous step. With finishes at 0 and 8 and leaving
    // at 15, it moves 0, 8 and 7 seconds: the second finish has restarted the 10 seconds, so
    // nobody is asked.
    vi.advanceTimersByTime((time - now) * 1000);
    now = time;
    if (time !== leaves) page.setCanleaveSafely(true);
  }
  expect([await page.canLeave(), ask.mock.calls.length > 0]).toEqual([true, isAsked]);
});
