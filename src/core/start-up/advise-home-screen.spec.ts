/*
 * Plays an iPhone that doesn't keep its storage, triggers an event that leaves something to lose,
 * and checks when the advice appears. The test runs once for each kind of event. The device, the
 * databases and the mocks must be ready before adviseHomeScreen subscribes, as the event starts
 * the advice at once.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreEvents } from '@/core/singletons/events';
import { DIAGNOSTICS } from '@/device';
import { playDevice } from '@/device/profile';
import { useDatabases } from '@/testing/databases';
import { adviseHomeScreen } from './advise-home-screen';

/**
 * These are functions so that nothing is triggered before the test has subscribed.
 */
const SOMETHING_TO_LOSE = [
  () => CoreEvents.trigger(CoreEvents.PACKAGE_STATUS_CHANGED, { component: 'page', status: CoreConstants.DOWNLOADED }),
  () => CoreEvents.trigger(CoreEvents.FORM_ACTION, { action: 'submit', online: false }),
];

it.each(SOMETHING_TO_LOSE)('tells once, after a quiz, how an iPhone keeps what is stored', async (happens) => {
  playDevice('ios');
  await useDatabases();
  const isStorageKept = vi.fn(() => Promise.resolve(false));
  TestBed.overrideProvider(DIAGNOSTICS, { useValue: { isStorageKept } });
  const showToast = vi
    .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showToastWithOptions')
    .mockResolvedValue(document.createElement('ion-toast'));
  const isInQuiz = vi.spyOn(TestBed.inject(CoreNavigatorService), 'currentRouteCanBlockLeave').mockReturnValue(true);

  adviseHomeScreen();
  expect(isStorageKept).not.toHaveBeenCalled();
  happens();
  happens();
  await vi.waitFor(() => expect(isInQuiz).toHaveBeenCalled());
  // This proves something only because the line before has waited until the advice asked about the
  // quiz.
  expect(showToast).not.toHaveBeenCalled();
  isInQuiz.mockReturnValue(false);
  document.dispatchEvent(new Event('ionViewDidEnter'));
  await vi.waitFor(() => expect(showToast).toHaveBeenCalledOnce());
  // the next start of the app
  adviseHomeScreen();
  // The second call has no memory of the first advice, so only the stored setting can hold it
  // back.
  happens();
  // A toast that must not come can't be waited for, so it gets some time to appear.
  await new Promise((done) => setTimeout(done, 100));
  expect(showToast).toHaveBeenCalledOnce();
});
