/*
 * Runs the delegate, the page of devices and the airnotifier service against a demo site to which
 * each test logs in first. The site is made to refuse or to answer differently through `failNext`
 * or a replaced `call`. Results are then read from the page, the service or the alert in the
 * document.
 */
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import type { DemoSite } from '../../../demo-site/site';
import { CoreSites } from '@/core/services/sites';
import { useLoggedInSite } from '@/testing/demo-site';
import { ADDON_MESSAGEOUTPUT_AIRNOTIFIER_DONT_REMIND } from './airnotifier/constants';
import { AddonMessageOutputAirnotifierDevicesPage } from './airnotifier/pages/devices/devices';
import { AddonMessageOutputAirnotifier } from './airnotifier/services/airnotifier';
import { AddonMessageOutputAirnotifierHandler } from './airnotifier/services/handlers/messageoutput';
import { AddonMessageOutputDelegate } from './services/messageoutput-delegate';

const answerConfigured = (demoSite: DemoSite, answer: unknown) => {
  // Bound before it is replaced, because the new function calls it without its object. Functions
  // other than the one named below still get the site's own answers.
  const call = demoSite.call.bind(demoSite);
  demoSite.call = (name, fields) => (name === 'message_airnotifier_is_system_configured' ? answer : call(name, fields));
};

test('the preferences offer what is known of a way to deliver messages', async () => {
  await useLoggedInSite();
  AddonMessageOutputDelegate.registerHandler(AddonMessageOutputAirnotifierHandler);
  await AddonMessageOutputDelegate.whenHandlersUpdated();
  expect([
    AddonMessageOutputDelegate.hasHandler('airnotifier', true),
    AddonMessageOutputDelegate.hasHandler('email'),
  ]).toEqual([true, false]);
  expect(AddonMessageOutputDelegate.getDisplayData({ name: 'airnotifier' })).toMatchObject({
    page: 'messageoutput-airnotifier',
  });
  expect(AddonMessageOutputDelegate.getDisplayData({ name: 'email' })).toBeUndefined();
});

test('devices are grouped by platform, and switched', async () => {
  const { demoSite } = await useLoggedInSite();
  const page = new AddonMessageOutputAirnotifierDevicesPage();
  await page.ngOnInit();
  expect(page.platformDevices.map(({ platform, devices }) => [platform, devices.map(({ name }) => name)])).toEqual([
    ['android', ['Phone', 'Old phone']],
    ['ios', ['Tablet']],
  ]);

  const [
    {
      devices: [phone],
    },
  ] = page.platformDevices;
  await page.enableDevice(phone, false);
  page.ngOnDestroy();
  // Asks again until the change shows, since the list needn't be up to date at the moment the page
  // is left.
  await vi.waitFor(async () =>
    expect((await AddonMessageOutputAirnotifier.getUserDevices()).map(({ enable }) => enable)).toEqual([
      false,
      true,
      true,
    ]),
  );
  await expect(AddonMessageOutputAirnotifier.enableDevice(99, true)).rejects.toThrow('Error enabling device');

  // The toggle has already moved when the page hears of it, so the test sets the new value first.
  // After the refusal it has to be back at false.
  phone.enable = true;
  demoSite.failNext('nope', { functionName: 'message_airnotifier_enable_device' });
  await page.enableDevice(phone, true);
  expect([phone.enable, phone.updating]).toEqual([false, false]);
});

describe('a site that pushes nothing', () => {
  let demoSite: DemoSite;
  beforeEach(async () => {
    ({ demoSite } = await useLoggedInSite('admin'));
  });

  // Nothing but the number 1 counts as configured: `true` and the text "1" don't.
  it.each([
    [1, true],
    [0, false],
    [true, false],
    ['1', false],
  ])('answers %j: configured %s', async (answer, expected) => {
    answerConfigured(demoSite, answer);
    expect(await AddonMessageOutputAirnotifier.isSystemConfigured()).toBe(expected);
  });

  it('is brought up at each log-in of an administrator, who can stop that', async () => {
    answerConfigured(demoSite, 0);
    const site = CoreSites.getRequiredCurrentSite();
    const button = (text: string) =>
      Array.from(document.querySelectorAll<HTMLElement>('ion-alert .alert-button')).find(({ textContent }) =>
        textContent?.includes(text),
      );
    // Not awaited yet, because it ends only after the alert is answered, which happens further
    // down.
    const warned = AddonMessageOutputAirnotifier.warnPushDisabledForAdmin(site.getId());
    await vi.waitUntil(() => document.querySelector('ion-alert:not(.overlay-hidden)') && button('OK'));
    // The box has to be ticked before OK is pressed, as that closes the alert.
    document.querySelector<HTMLElement>('ion-alert .alert-checkbox')!.click();
    button('OK')!.click();
    await warned;
    // Comparing the markup, not the element, makes a failure print the alert that is still open.
    await vi.waitFor(() => expect(document.querySelector('ion-alert')?.outerHTML).toBeUndefined());
    expect(await site.getLocalSiteConfig(ADDON_MESSAGEOUTPUT_AIRNOTIFIER_DONT_REMIND)).toBe(1);
    // if this asked the user, it would not end before there is an answer
    await AddonMessageOutputAirnotifier.warnPushDisabledForAdmin(site.getId());
  });
});
