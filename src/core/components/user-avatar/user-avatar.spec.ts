/*
 * Checks what the avatar shows for different records of a user, where a tap leads, and when the
 * online mark appears. `showAvatar` renders it in a host whose `show` swaps the record, which runs
 * the avatar's `ngOnChanges` again. `watchNavigation` replaces the navigation with a spy, so a tap
 * only leaves its parameters behind.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { PROFILE_PICTURE_UPDATED } from '@/core/features/user/constants';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection } from '@/testing/demo-site';
import { showTemplate } from '@/testing/templates';
import type { CoreUserAvatarData } from './types';

const PICTURE = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=';
/**
 * The part after `#` makes this count as a picture of the theme, while the browser can still load
 * it without a server.
 */
const THEME_PICTURE = `${PICTURE}#/theme/image.php/boost`;
const ADA = { id: 5, fullname: 'Ada Marsh', firstname: 'Ada', lastname: 'marsh' };

function showAvatar(user: CoreUserAvatarData, inputs = '') {
  class Page {
    user: CoreUserAvatarData | undefined = user;
  }
  const fixture = showTemplate(`<core-user-avatar [user]="user" ${inputs}></core-user-avatar>`, Page);
  const element = (fixture.nativeElement as HTMLElement).querySelector('core-user-avatar')!;
  const show = (other?: CoreUserAvatarData): void => {
    fixture.componentInstance.user = other;
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
  };
  return { element, show, image: () => element.querySelector('img'), detectChanges: () => fixture.detectChanges() };
}

function watchNavigation() {
  return vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
}

test.each<[string, CoreUserAvatarData, string]>([
  ['the picture', { ...ADA, userpictureurl: PICTURE }, PICTURE],
  ['the initials', ADA, 'AM'],
  ['the initials instead of a picture of the theme', { ...ADA, profileimageurl: THEME_PICTURE }, 'AM'],
  ['the initials also of a full name', { userfullname: 'Ada Marsh', profileimageurl: THEME_PICTURE }, 'AM'],
])('shows %s', async (_, user, expected) => {
  const { element, image } = showAvatar(user);
  // Polls, as the address may reach the image later than the first rendering. Without an image,
  // the text is compared instead.
  await expect.poll(() => image()?.getAttribute('src') ?? element.textContent?.trim()).toBe(expected);
  expect(image()?.alt ?? element.querySelector('.userinitials')?.getAttribute('aria-label')).toBe(
    'Picture of Ada Marsh',
  );
});

test('shows something else when the picture fails to load', () => {
  const { element, image, detectChanges } = showAvatar({ ...ADA, profileimageurl: PICTURE });
  image()!.dispatchEvent(new Event('error'));
  detectChanges();
  expect([image(), element.textContent?.trim()]).toEqual([null, 'AM']);
});

test('opens the profile when it is a link', () => {
  const navigate = watchNavigation();
  const { element } = showAvatar({ ...ADA, courseid: 3 });
  element.querySelector<HTMLElement>('[role="button"]')!.click();
  expect(navigate).toHaveBeenCalledWith('user', { params: { userId: 5, courseId: 3 } });

  const plain = showAvatar(ADA, '[linkProfile]="false"').element;
  expect([
    plain.querySelector('[role="button"]'),
    plain.querySelector('[aria-hidden="true"]')?.textContent?.trim(),
  ]).toEqual([null, 'AM']);
});

test('keeps nothing of somebody else', () => {
  const navigate = watchNavigation();
  const { element, show, image } = showAvatar({ ...ADA, courseid: 3, profileimageurl: PICTURE });
  // another record of the same user, which has fewer properties
  show({ id: 5 });
  // The id is the same, so the name and the picture from the fuller record are kept.
  expect(image()?.alt).toBe('Picture of Ada Marsh');

  // With another id, everything is dropped first. Otherwise the picture would stay, as this record
  // has none to replace it, and the profile would open in course 3.
  show({ id: 6, userfullname: 'Mei Lin' });
  expect([image(), element.textContent?.trim()]).toEqual([null, 'ML']);
  element.querySelector<HTMLElement>('[role="button"]')!.click();
  expect(navigate).toHaveBeenCalledWith('user', { params: { userId: 6, courseId: undefined } });
});

test('keeps nothing of somebody else without a record either', () => {
  class Page {
    id = 5;
    name? = 'Ada Marsh';
    picture? = PICTURE;
  }
  const fixture = showTemplate(
    '<core-user-avatar [userId]="id" [fullname]="name" [profileUrl]="picture"></core-user-avatar>',
    Page,
  );
  // An undefined `profileUrl` doesn't clear the old picture by itself. Only the changed id does.
  Object.assign(fixture.componentInstance, { id: 6, name: 'Mei Lin', picture: undefined });
  fixture.changeDetectorRef.markForCheck();
  fixture.detectChanges();
  const element = fixture.nativeElement as HTMLElement;
  expect([element.querySelector('img'), element.textContent?.trim()]).toEqual([null, 'ML']);
});

test('takes a new picture of its user', async () => {
  const { image, detectChanges } = showAvatar(ADA);
  // The event's picture is taken over without the check for theme pictures, so it would be visible
  // here if the avatar ignored whose picture it is.
  CoreEvents.trigger(PROFILE_PICTURE_UPDATED, { userId: 6, picture: THEME_PICTURE }, 'site');
  detectChanges();
  expect(image()).toBeNull();
  CoreEvents.trigger(PROFILE_PICTURE_UPDATED, { userId: 5, picture: PICTURE }, 'site');
  detectChanges();
  await expect.poll(() => image()?.getAttribute('src')).toBe(PICTURE);
});

/**
 * The limit is 300 seconds. The values 290 and 310 leave room for the time between building the
 * table and running a test.
 */
const secondsAgo = (seconds: number): number => Math.floor(Date.now() / 1000) - seconds;

// The last access decides without a connection and overrules `isonline: true`, but an `isonline`
// of zero overrules even an access 10 seconds ago. With no last access, `isonline` only counts
// while the device is connected.
test.each<[CoreUserAvatarData, boolean, boolean]>([
  [{ lastaccess: secondsAgo(290) }, false, true],
  [{ lastaccess: secondsAgo(310), isonline: true }, true, false],
  [{ lastaccess: secondsAgo(10), isonline: '0' }, true, false],
  [{ isonline: true }, true, true],
  [{ isonline: true }, false, false],
  [{}, true, false],
])('%j, connected: %s, is online: %s', (user, isConnected, isOnline) => {
  playConnection(isConnected ? 'wifi' : 'none');
  expect(!!showAvatar(user, 'checkOnline="true"').element.querySelector('.contact-status')).toBe(isOnline);
});

test('a link inside of a link opens one profile', () => {
  const navigate = watchNavigation();
  const { nativeElement } = showTemplate(`
    <div core-user-link [userId]="7" [courseId]="2">
      <core-user-avatar [userId]="5" fullname="Ada"></core-user-avatar>
      <core-user-avatar [userId]="5" fullname="Ada" linkProfile="false"></core-user-avatar>
    </div>
  `);
  // The first avatar stops the click, so the link around it doesn't open user 7 as well. The
  // second one is no link and lets the click through to the outer one. Two calls in total mean one
  // profile for each click.
  const [link, plain] = (nativeElement as HTMLElement).querySelectorAll<HTMLElement>('.userinitials');
  link.click();
  plain.click();
  expect(navigate.mock.calls.map(([, options]) => options?.params)).toEqual([
    { userId: 5, courseId: undefined },
    { userId: 7, courseId: 2 },
  ]);
});
