/*
 * Checks that a switch goes back when saving it fails, and that a later visit still shows the
 * value that the site did take.
 */
import { Injector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { useLoggedInSite } from '@/testing/demo-site';
import { AddonMessagesSettingsPage } from './settings';

async function open() {
  const page = runInInjectionContext(TestBed.inject(Injector), () => new AddonMessagesSettingsPage());
  await page.ngOnInit();
  const [notification] = page.notifications;
  return { page, notification, processor: notification.processors[0] };
}

test('who hears that a choice could not be saved finds it all the same if the site has it', async () => {
  const { demoSite } = await useLoggedInSite('aino');
  const { page, notification, processor } = await open();
  const chosen = (processor.enabled = !processor.enabled);
  // The site takes the change but the page gets an error, so the two disagree from here on.
  demoSite.breaksAfter = 'core_user_update_user_preferences';
  await page.changePreference(notification, processor);
  expect(processor.enabled).toBe(!chosen);

  demoSite.offline = false;
  // The failed change left a refresh waiting; leaving the page runs it at once. Nothing returns
  // its promise, hence the repeated tries below.
  page.ngOnDestroy();
  await vi.waitFor(async () => expect((await open()).processor.enabled).toBe(chosen));
});
