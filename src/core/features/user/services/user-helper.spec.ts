/*
 * Tests the helper's texts for initials, roles and time zones, and when it opens the page for
 * completing a profile.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { CoreNavigatorService } from '@/core/services/navigator';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreUserHelper } from './user-helper';

// A full name gives the first letters of its first and last word, so "de la" is skipped, while a
// separate last name counts from its start. An E with a combining accent is composed first, or the
// accent would be lost.
test.each([
  [{ firstname: 'Ada', lastname: 'Marsh' }, 'AM'],
  [{ firstname: ' inés', lastname: 'de la Cruz' }, 'ID'],
  [{ firstname: 'E\u0301mile' }, 'É'],
  [{ firstname: '美', lastname: '林' }, '美林'],
  [{ fullname: ' Ada de la marsh ' }, 'AM'],
  [{ fullname: 'ada' }, 'A'],
  [{ firstname: '', lastname: null }, ''],
  [{}, ''],
])('%j: initials "%s"', (user, initials) => {
  expect(CoreUserHelper.getUserInitials(user)).toBe(initials);
});

// A name from the site wins, then the translated short name, then the short name itself.
test('names roles', () => {
  expect(
    CoreUserHelper.formatRoleList([
      { roleid: 3, name: '', shortname: 'editingteacher' },
      { roleid: 5, name: 'Apprentice', shortname: 'student' },
      { roleid: 9, name: '', shortname: 'mentor' },
    ]),
  ).toBe('Teacher, Apprentice, mentor');
});

// 5.5 hours are 330 minutes, which gives 05:30.
test.each([
  ['Europe/Lisbon', 'Europe/Lisbon'],
  ['Asia/Calcutta', 'Asia/Kolkata'],
  ['5.5', 'UTC+05:30'],
  ['-3.0', 'UTC−03:00'],
  ['0', 'UTC'],
])('time zone "%s" is shown as "%s"', (name, expected) => {
  expect(CoreUserHelper.translateLegacyTimezone(name)).toBe(expected);
});

test('lets users of the current site complete their profile, once', async () => {
  const { site } = await useLoggedInSite();
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigate').mockResolvedValue(true);
  // Another site's id must not navigate.
  await CoreUserHelper.openCompleteProfile('another');
  expect(navigate).not.toHaveBeenCalled();
  await CoreUserHelper.openCompleteProfile(site.getId());
  expect(navigate).toHaveBeenCalledWith('/user/completeprofile', { params: { siteId: site.getId() }, reset: true });
});
