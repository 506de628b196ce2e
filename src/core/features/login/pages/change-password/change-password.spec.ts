/*
 * Plays the part of the in-app browser while the page for changing the password listens to it. No
 * browser opens: the tests trigger its events and check whether the page runs its script, goes on
 * to the site or leaves the choice to the user.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtilsProvider } from '@/core/services/utils';
import { Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { logIn } from '@/testing/demo-site';
import { CoreLoginHelperProvider } from '../../services/login-helper';
import { currentPage, eventually, expectPath, press, useLoginPages } from '../../testing';

const executeScript = vi.fn();

beforeEach(async () => {
  await logIn(await useLoginPages(), 'student');
  const utils = TestBed.inject(CoreUtilsProvider);
  // Reset for each test, so that the calls are counted from zero. It has to return a promise,
  // because the page calls catch() on the result.
  vi.spyOn(utils, 'getInAppBrowserInstance').mockReturnValue({
    executeScript: executeScript.mockReset().mockResolvedValue([]),
  } as never);
  vi.spyOn(TestBed.inject(CoreLoginHelperProvider), 'openInAppForEdit').mockResolvedValue();
  await CoreNavigator.navigate('/login/changepassword', { reset: true });
  // The page listens to the browser only after this button is pressed, so events triggered earlier
  // would be lost.
  await press('Change password');
});

function load(query = ''): void {
  const url = `${CoreSites.getRequiredCurrentSite().getURL()}/login/change_password.php${query}`;
  // Run in Angular's zone, so that the view is updated after the event.
  Zone.run(() => CoreEvents.trigger(CoreEvents.IAB_LOAD_STOP, { url }));
}

it('goes on to the site as soon as its page says that the password was changed', async () => {
  // Without return=1 the address proves nothing yet, so the page runs its script and stays until
  // the message comes.
  load();
  expect(executeScript).toHaveBeenCalledOnce();
  expect(CoreNavigator.getCurrentPath()).toBe('/login/changepassword');
  Zone.run(() => CoreEvents.trigger(CoreEvents.IAB_MESSAGE, { passwordChanged: true }));
  await expectPath('/main');
});

it('needs no script when the address says it', async () => {
  load('?return=1');
  await expectPath('/main');
  expect(executeScript).not.toHaveBeenCalled();
});

it('leaves the choice to those who close the page themselves', async () => {
  Zone.run(() => CoreEvents.trigger(CoreEvents.IAB_EXIT));
  // the component doesn't listen to the browser any more
  load('?return=1');
  await eventually(() => expect(currentPage().textContent).toContain('Go on to the site'));
  await press('Log in again');
  await expectPath('/main');
});
