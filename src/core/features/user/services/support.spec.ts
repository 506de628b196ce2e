/*
 * Tests how the support service opens, fills in and watches the support page, and who may contact
 * the support. An in-app browser is played by an element in the test's own document and by
 * subjects for its events, so the scripts of the service really run. playBrowser has to come
 * before anything is injected, because TestBed refuses to override providers after that.
 */
import { TestBed } from '@angular/core/testing';
import { NEVER, Subject } from 'rxjs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreLangProvider } from '@/core/services/lang';
import { IN_APP_BROWSER, type InAppBrowserEvents } from '@/device';
import { useLoggedInSite } from '@/testing/demo-site';
import { playDevice } from '@/device/profile';
import { CoreUserAuthenticatedSupportConfig } from '@/core/classes/support/authenticated-support-config';
import { CoreUserGuestSupportConfig } from '@/core/classes/support/guest-support-config';
import { CoreUserSitelessSupportConfig } from '@/core/classes/support/siteless-support-config';
import { CoreUserSupport } from './support';

/** A browser window, whose page is an element in the page of the test. */
function playBrowser(html: string) {
  const page = document.createElement('div');
  const exit = new Subject<void>();
  const loadstop = new Subject<{ url: string }>();
  page.innerHTML = html;
  document.body.append(page);
  // A form left behind would be found first by getElementById in the next test.
  onTestFinished(() => page.remove());
  const browser = {
    // Other events never emit. Scripts run through an indirect eval, in the global scope, and
    // their result is wrapped in an array because the service reads the first item.
    on: (name: keyof InAppBrowserEvents) => (name === 'exit' ? exit : name === 'loadstop' ? loadstop : NEVER),
    executeScript: vi.fn(async ({ code }: { code: string }) => [(0, eval)(code) as unknown]),
    // The exit event is what ends contact and removes the loadstop listeners.
    close: () => exit.next(),
  };
  const open = vi.fn(() => browser);
  TestBed.overrideProvider(IN_APP_BROWSER, { useValue: { open } });
  return { page, browser, open, load: () => loadstop.next({ url: '' }) };
}

const FORM = '<input id="id_subject"><textarea id="id_message"></textarea>';

// Only mobile devices get the form filled in. On the others populateSupportForm returns early, so
// the expected subject is empty.
test.each([
  ['android', 'Support request: Log "in"'],
  ['browser', ''],
] as const)('fills in the form on %s, and notices when it was sent', async (device, subject) => {
  const { page, load, open } = playBrowser(FORM);
  const { site } = await useLoggedInSite();
  playDevice(device);
  site.setConfig({ supportpagelang: 'es' });
  // The page will show only this text, not the app's own, so the message is recognized only if the
  // site's language is looked up.
  vi.spyOn(TestBed.inject(CoreLangProvider), 'getMessage').mockResolvedValue('Enviado.');
  const showAlert = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showAlert').mockResolvedValue(undefined as never);

  // The line break here and the quotes in the subject would break the script if they weren't
  // escaped.
  const message = 'Two\nlines';
  const contacted = CoreUserSupport.contact({ subject: 'Log "in"', message });
  // contact awaits the address before it opens the window. A subject doesn't replay, so an earlier
  // load would be lost.
  await vi.waitUntil(() => open.mock.calls.length);
  load();
  const [subjectField, messageField] = page.querySelectorAll<HTMLInputElement>('input, textarea');
  // An empty subject makes the expected message empty as well.
  await vi.waitFor(() => expect([subjectField.value, messageField.value]).toEqual([subject, subject && message]));

  page.innerHTML = '<p class="alert-success"> Enviado. </p>';
  // The form filler stopped listening after the first load, so now only the check for the success
  // message runs.
  load();
  await contacted;
  expect(showAlert).toHaveBeenCalledWith(undefined, 'Your message was sent.');
});

test('leaves another support page alone', async () => {
  const { browser, load, open } = playBrowser(FORM);
  const { site } = await useLoggedInSite();
  site.setConfig({ supportpage: 'https://help.example' });
  const contacted = CoreUserSupport.contact({ subject: 'Help' });
  await vi.waitUntil(() => open.mock.calls.length);
  // This address doesn't end with the path of the site's own form, so contact adds no loadstop
  // listeners.
  expect(open.mock.calls[0]).toEqual(['https://help.example', '_blank', expect.anything()]);
  load();
  browser.close();
  await contacted;
  expect(browser.executeScript).not.toHaveBeenCalled();
});

test('a help text offers to contact the support where that is possible', async () => {
  const { site } = await useLoggedInSite();
  const show = vi
    .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showAlertWithOptions')
    .mockResolvedValue(undefined as never);
  const getButtons = async (config?: CoreUserSitelessSupportConfig): Promise<unknown[]> => {
    await CoreUserSupport.showHelp('Text', 'Subject', config);
    // The contact button is an object with a text, while the close button is a plain string.
    return show.mock.lastCall?.[0]?.buttons?.map((button) => (typeof button === 'string' ? button : button.text)) ?? [];
  };
  expect(await getButtons()).toEqual(['Contact support', 'Close']);
  expect(await getButtons(new CoreUserSitelessSupportConfig())).toEqual(['Close']);
  site.setConfig({ supportavailability: '0' });
  expect(await getButtons()).toEqual(['Close']);
});

// Guests need 2 or no setting at all, users need at least 1, and 0 shuts out both.
test.each([
  [undefined, true, true],
  [2, true, true],
  [1, true, false],
  [0, false, false],
])('with the availability %s, users can write: %s, guests: %s', async (supportavailability, user, guest) => {
  const { demoSite, site } = await useLoggedInSite();
  const url = `${demoSite.url}/user/contactsitesupport.php`;
  site.setConfig({ supportavailability: supportavailability?.toString() });
  demoSite.publicConfig['supportavailability'] = supportavailability;
  const configs = [
    CoreUserAuthenticatedSupportConfig.forCurrentSite(),
    await CoreUserGuestSupportConfig.forSite(demoSite.url),
  ];
  // The address is given even to those who can't contact the support.
  expect(configs.map((config) => [config.canContactSupport(), config.getSupportPageUrl()])).toEqual([
    [user, url],
    [guest, url],
  ]);
});
