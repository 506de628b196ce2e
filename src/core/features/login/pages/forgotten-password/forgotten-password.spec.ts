/*
 * Drives the forgotten-password page through real navigation, starting each test on the
 * credentials page with a username typed in. The first test sends its request to the demo site and
 * checks what arrived there, while the table replaces that request with a fixed answer to try one
 * result at a time. Both wait until the page element is the current one before they touch it, as
 * `currentPage` is read anew at each call.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import {
  currentPage,
  eventually,
  expectPath,
  fill,
  PATIENCE,
  press,
  submit,
  useLoginPages,
  watchErrors,
} from '../../testing';
import type { CoreLoginPasswordResetResponse } from '../../types';
import { CoreLoginHelperProvider } from '../../services/login-helper';

let demoSite: DemoSite;

beforeEach(async () => {
  demoSite = await useLoginPages();
  await CoreNavigator.navigate('/login/credentials', { params: { siteUrl: demoSite.url } });
  await fill('username', 'student');
});

/**
 * Has to run before the form is submitted, so that the spy is in place by then. A case names just
 * the parts that matter to it, and the rest comes from the defaults, such as the text `Notice`.
 */
const answer = (response: Partial<CoreLoginPasswordResetResponse>) =>
  vi
    .spyOn(TestBed.inject(CoreLoginHelperProvider), 'requestPasswordReset')
    .mockResolvedValue({ status: '', notice: 'Notice', warnings: [], ...response });

it('asks the site for help, and notices who asks twice', async () => {
  // The alert resolves at once, so the page goes on to navigate back without anyone having to
  // close it.
  const showAlert = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showAlert').mockResolvedValue(null as never);
  const open = async () => {
    await press('Forgotten your username or password?');
    await expectPath('/login/forgottenpassword');
    await vi.waitUntil(() => currentPage().matches('page-core-login-forgotten-password'), PATIENCE);
  };
  await open();
  expect(currentPage().querySelector<HTMLInputElement>('input[name="value"]')?.value).toBe('student');
  expect(currentPage().querySelector('ion-card')).toBeNull();
  // Index 1 is the email choice, as the parameters received below show.
  currentPage().querySelectorAll('ion-radio')[1].click();
  const showErrorModal = watchErrors();
  // A lone space satisfies `Validators.required`, so this reaches the page's own check of the
  // trimmed text.
  await fill('value', ' ');
  await submit();
  expect(showErrorModal).toHaveBeenCalledExactlyOnceWith('core.login.usernameoremail', true);
  await fill('value', 'student@demo.example '); // as keyboards write words
  await submit();
  await expectPath('/login/credentials');
  expect(demoSite.received.at(-1)?.params).toEqual({ email: 'student@demo.example' });
  expect(showAlert).toHaveBeenCalledExactlyOnceWith('Success', expect.stringContaining('is on its way'));

  await vi.waitUntil(() => currentPage().matches('page-core-login-credentials'), PATIENCE);
  // The page looks up earlier requests when it opens, so the hint needs a second visit.
  await open();
  await eventually(() => expect(currentPage().textContent).toContain('already asked'));
});

// The form is on `username` here, so a warning about `email` shows nothing and one about
// `username` shows its message.
it.each<[Partial<CoreLoginPasswordResetResponse>, string[]]>([
  [{ status: 'dataerror', warnings: [{ item: 'email', message: 'Of the other field' }] }, []],
  [{ status: 'dataerror', warnings: [{ item: 'username', message: 'No such name' }] }, ['No such name']],
  [{ status: 'emailpasswordconfirmnoemail' }, ['Notice']],
])('stays when the answer is %j', async (response, errors) => {
  const showErrorModal = watchErrors();
  await CoreNavigator.navigate('/login/forgottenpassword', { params: { siteUrl: demoSite.url, username: 'student' } });
  await vi.waitUntil(() => currentPage().matches('page-core-login-forgotten-password'), PATIENCE);
  const requestPasswordReset = answer(response);
  await submit();
  await eventually(() => expect(showErrorModal.mock.calls.map(([error]) => error)).toEqual(errors));
  expect(requestPasswordReset).toHaveBeenCalledExactlyOnceWith(demoSite.url, 'student', '');
  expect(CoreNavigator.getCurrentPath()).toBe('/login/forgottenpassword');
});
