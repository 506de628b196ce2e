/*
 * Checks what the user gets to see when a log-in is refused, a QR code is scanned or something has
 * to be changed on the site. Each test starts logged in to a new demo site. Real refusals and keys
 * come from that site, while spies on the dialog and utility services replace the scanner and
 * record the messages. Some tests let real ion-alert elements appear and have to remove them, as
 * the document is shared.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { CoreLoginError } from '@/core/classes/errors/login-error';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtilsProvider } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CoreLoginHelper } from '../login-helper';

let demoSite: DemoSite, domUtils: CoreDomUtilsProvider, utils: CoreUtilsProvider;

beforeEach(async () => {
  ({ demoSite } = await useLoggedInSite());
  domUtils = TestBed.inject(CoreDomUtilsProvider);
  utils = TestBed.inject(CoreUtilsProvider);
});

describe('a refused log-in', () => {
  // Turns the rejection into a value, so that the error of the demo site can be handed on as it
  // is.
  const refusal = (username: string) =>
    CoreSites.getUserToken(demoSite.url, username, 'quince').catch((error: unknown) => error);

  it("can be mended by a new email when the account isn't confirmed", async () => {
    const showConfirm = vi.spyOn(domUtils, 'showConfirm').mockResolvedValue(undefined);
    const showAlert = vi.spyOn(domUtils, 'showAlert');
    CoreLoginHelper.treatUserTokenError(demoSite.url, await refusal('unconfirmed'), 'unconfirmed', 'quince');
    // treatUserTokenError isn't awaited, so the test waits for the first alert before it checks
    // anything.
    await vi.waitUntil(() => showAlert.mock.calls.length);
    expect(showConfirm).toHaveBeenCalledOnce();
    expect(showAlert).toHaveBeenCalledWith('Success', 'The confirmation email has been sent.');

    // Forgets the success message, so that the next check can't be met by an older call.
    showAlert.mockClear();
    // without the password, the app can't check whether the account was confirmed
    await CoreLoginHelper.showNotConfirmedModal(demoSite.url, 'ada@demo.example');
    expect(showAlert).toHaveBeenCalledWith(
      'You need to confirm your account',
      expect.stringContaining('ada@demo.example'),
    );
    // showAlert is only watched, not replaced, so its alerts are really in the document. A later
    // test looks for the first ion-alert and would find these.
    document.querySelectorAll('ion-alert').forEach((alert) => alert.remove());
  });

  it('leads to the other app when the site wants that one', async () => {
    const show = vi.spyOn(domUtils, 'showDownloadAppNoticeModal').mockResolvedValue();
    CoreLoginHelper.treatUserTokenError(demoSite.url, await refusal('otherapp'));
    expect(show).toHaveBeenCalledWith(
      "You can't log in here at the moment",
      expect.stringContaining('id=com.fernwick.fernwickapp'),
    );
  });
});

it("says so when the log-in waits for the site's policy", async () => {
  const error = new CoreLoginError({
    message: 'No way in',
    errorcode: 'sitepolicynotagreed',
    errorDetails: 'Please agree to the policy first.',
  });
  CoreLoginHelper.treatUserTokenError(demoSite.url, error);
  // The dialog appears some time after the call, so the check is repeated until the text is there.
  // The details are expected, not the general message.
  await vi.waitFor(() =>
    expect(document.querySelector('ion-alert')?.textContent).toContain('Please agree to the policy first.'),
  );
  document.querySelector('ion-alert')!.remove();
});

describe('a scanned code', () => {
  // Replaces only the camera step; the text then takes the same way as a scanned one.
  const scan = async (text: string) => {
    vi.spyOn(utils, 'scanQR').mockResolvedValue(text);
    await CoreLoginHelper.scanQR(demoSite.url);
  };

  it('logs in to the site that it comes from, once', async () => {
    const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSiteHome').mockResolvedValue(true);
    const teacher = demoSite.user('teacher');
    const { privatetoken, token } = demoSite.accounts.createTokens('teacher');
    // The key is issued for the teacher on the demo site, without logging the app in as that user
    // first.
    const key = demoSite.accounts.createAutoLoginKey(demoSite.accounts.userOfToken(token), privatetoken);
    const code = `didavivirevad://${demoSite.url}?qrlogin=${key}&userid=${teacher.id}`;

    await scan(code);
    expect(CoreSites.getCurrentSiteUserId()).toBe(teacher.id);
    expect(navigate).toHaveBeenCalledWith({ params: { urlToOpen: demoSite.url } });

    const showErrorModal = vi.spyOn(domUtils, 'showErrorModal').mockResolvedValue(null);
    // The key was used up by the first scan, so the site refuses the same code now.
    await scan(code);
    expect(showErrorModal).toHaveBeenCalledWith(
      expect.objectContaining({ message: expect.stringContaining('expired') }),
    );
    // A code of another site is refused even though its scheme is right: the user sees a message,
    // and the call also rejects.
    await expect(scan('didavivirevad://https://else.example?qrlogin=k&userid=3')).rejects.toThrow('qrUrl is not valid');
    expect(showErrorModal).toHaveBeenLastCalledWith('core.login.errorqrnoscheme', true);
  });

  // A plain web address lacks the scheme and gets the general message, while a code with a foreign
  // scheme gets one that repeats its text.
  it.each([
    ['https://demo.example', 'core.login.errorqrnoscheme'],
    ['otherapp://x', 'This address is meant for another app: otherapp://x'],
  ])('that holds %s is explained', async (text, message) => {
    const showErrorModal = vi.spyOn(domUtils, 'showErrorModal').mockResolvedValue(null);
    await scan(text);
    expect(showErrorModal.mock.calls[0][0]).toBe(message);
  });
});

it('opens one page of the site at a time for something to be changed there, and tells when it is closed', async () => {
  const site = CoreSites.getRequiredCurrentSite();
  const open = vi.spyOn(site, 'openInAppWithAutoLogin').mockResolvedValue(undefined as never);
  // Listens before the page is opened, so that the event can't be missed.
  const finished = CoreEvents.waitUntil(CoreEvents.COMPLETE_REQUIRED_PROFILE_DATA_FINISHED);
  const path = '/user/edit.php';
  const edit = () => CoreLoginHelper.openInAppForEdit(site.getId(), path, 'core.notice');
  // Not awaited, as this call only ends when the browser is closed.
  const opened = edit();
  // Returns at once because the first call is still opening the page.
  await edit();
  // By now the opening is over and the first call waits for the browser, so the next call is
  // stopped by the other half of the condition.
  await vi.waitUntil(() => CoreLoginHelper.isWaitingForBrowser());
  await edit();
  expect(open).toHaveBeenCalledExactlyOnceWith(
    demoSite.url + path,
    undefined,
    'Notice<br>You will be taken to the site.',
  );

  // Ends the wait of the first call, which only then triggers the event with the path.
  CoreLoginHelper.stopWaitingForBrowser();
  await opened;
  expect(await finished).toMatchObject({ path, siteId: site.id });
});
