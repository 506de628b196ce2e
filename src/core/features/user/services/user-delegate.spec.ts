/*
 * Tests which profile entries the delegate gives for a user, in which order, and when it asks the
 * handlers again. The handlers are registered with addHandler, and getNames reads just the first
 * list that the observable emits. A second test covers the handler for emails.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { CoreEvents } from '@/core/singletons/events';
import { SYSTEM_BROWSER } from '@/device';
import { useLoggedInSite } from '@/testing/demo-site';
import { PROFILE_REFRESHED } from '../constants';
import { CoreUserProfileMailHandler } from './handlers/profile-mail';
import {
  type CoreUserDelegateHandler,
  CoreUserDelegate,
  CoreUserDelegateService,
  CoreUserHandlerContext,
} from './user-delegate';

/**
 * The user who is logged in, which is why the mail handler refuses her despite her email.
 */
const ADA = { id: 3, fullname: 'Ada Marsh', email: 'student@demo.example' };
const MEI = { id: 5, fullname: 'Mei Lin', email: 'mei@demo.example' };
const { SITE, COURSE } = CoreUserHandlerContext;

function addHandler(name: string, more: Partial<CoreUserDelegateHandler> = {}): void {
  CoreUserDelegate.registerHandler({
    name,
    type: CoreUserDelegateService.TYPE_NEW_PAGE,
    isEnabled: async () => true,
    getDisplayData: () => ({ title: name, action: () => {} }),
    ...more,
  });
}

async function getNames(user = ADA, context = SITE, courseId?: number): Promise<string[]> {
  return (await firstValueFrom(CoreUserDelegate.getProfileHandlersFor(user, context, courseId))).map(
    ({ name }) => name,
  );
}

test('gives what applies to a user, in its order', async () => {
  // Handlers that fail are logged as errors, which would clutter the output.
  vi.spyOn(console, 'error').mockReturnValue();
  const { site } = await useLoggedInSite();
  // A feature is named by the delegate's prefix and the handler's name.
  site.setConfig({ tool_mobile_disabledfeatures: 'CoreUserDelegate_Blog' });
  const isEnabledForContext = vi.fn(async (context: CoreUserHandlerContext) => context === COURSE);
  addHandler('Badges', { priority: 300 });
  addHandler('Grades', { priority: 500, cacheEnabled: true, isEnabledForContext });
  addHandler('Others', { priority: 400, isEnabledForUser: async ({ id }) => id !== ADA.id });
  addHandler('Blog');
  addHandler('Broken', { isEnabledForUser: () => Promise.reject(new Error('No')) });
  addHandler('Odd', {
    getDisplayData: () => {
      throw new Error('No');
    },
  });

  // at this moment, it isn't known which handlers are enabled
  const names = getNames();
  expect(CoreUserDelegate.areHandlersLoaded(ADA.id, SITE)).toBe(false);
  // The list waits until the handlers are initialized, which the login sets off.
  CoreEvents.trigger(CoreEvents.LOGIN, {}, site.getId());
  // Grades wants a course, Others refuses Ada, Blog is disabled, and Broken and Odd fail without
  // spoiling the rest.
  expect(await names).toEqual(['Badges']);
  // Loaded lists are noted by user, context and course, so the course still counts as not loaded.
  expect([
    CoreUserDelegate.areHandlersLoaded(ADA.id, SITE),
    CoreUserDelegate.areHandlersLoaded(ADA.id, COURSE, 2),
  ]).toEqual([true, false]);

  // Ada's list has already asked Grades once.
  isEnabledForContext.mockClear();
  // The priorities are 500, 400 and 300. The second round takes the answer of Grades from the
  // cache.
  for (let i = 0; i < 2; i++) expect(await getNames(MEI, COURSE, 2)).toEqual(['Grades', 'Others', 'Badges']);
  expect(isEnabledForContext).toHaveBeenCalledOnce();
  // This empties the cache, so Grades is asked a second time.
  CoreEvents.trigger(PROFILE_REFRESHED, { userId: MEI.id, courseId: 2 }, site.getId());
  await getNames(MEI, COURSE, 2);
  expect(isEnabledForContext).toHaveBeenCalledTimes(2);
});

test('others can be sent an email', async () => {
  await useLoggedInSite();
  const isEnabled = [ADA, MEI, { ...MEI, email: undefined }].map((user) =>
    CoreUserProfileMailHandler.isEnabledForUser(user),
  );
  expect(await Promise.all(isEnabled)).toEqual([false, true, false]);

  const open = vi.spyOn(TestBed.inject(SYSTEM_BROWSER), 'open').mockResolvedValue(undefined);
  CoreUserProfileMailHandler.getDisplayData().action(new Event('click'), MEI, SITE);
  expect(open).toHaveBeenCalledWith('mailto:mei@demo.example');
});
