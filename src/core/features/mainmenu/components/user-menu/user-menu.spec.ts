/*
 * Tests the user menu against a demo site with a logged-in student. The first test renders the
 * menu and compares its rows with the registered handlers and the features of the site. The others
 * call the methods of the component directly and replace the logout, the dialogs and the
 * synchronization with spies, so that they can count which questions were asked and whether the
 * logout was reached.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import {
  CoreUserDelegate,
  CoreUserDelegateService,
  CoreUserHandlerContext,
} from '@/core/features/user/services/user-delegate';
import { ModalController } from '@/core/ionic';
import { CoreCronDelegateService } from '@/core/services/cron-delegate';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreSites, CoreSitesProvider } from '@/core/services/sites';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import { CoreMainMenuComponentsModule } from '../components.module';
import { CoreMainMenuUserMenuComponent } from './user-menu';

let demoSite: DemoSite, site: CoreSite;

beforeEach(async () => {
  TestBed.configureTestingModule({ imports: [CoreMainMenuComponentsModule] });
  ({ demoSite, site } = await useLoggedInSite('student', { schemas: [USER_SITE_SCHEMA] }));
  // creates the delegate; in the app, it exists before the login
  CoreUserDelegate.hasHandler('');
  await CoreSites.updateSiteInfo(site.getId());
  // The component is created without a modal around it, so there is nothing to dismiss. The menu
  // awaits this call before it runs an action or logs out, so it has to resolve.
  vi.spyOn(TestBed.inject(ModalController), 'dismiss').mockResolvedValue(true);
});

async function openMenu(): Promise<ComponentFixture<CoreMainMenuUserMenuComponent>> {
  const menu = TestBed.createComponent(CoreMainMenuUserMenuComponent);
  menu.autoDetectChanges();
  await vi.waitFor(() => expect(rows(menu)).toContain('Preferences'));
  return menu;
}

/**
 * Returns the texts in document order, so a comparison with a list also checks the order of the
 * entries. Hidden items are left out by the selector.
 */
function rows({ nativeElement }: ComponentFixture<unknown>): (string | undefined)[] {
  return Array.from(
    (nativeElement as HTMLElement).querySelectorAll('ion-item:not([hidden]), .core-user-menu-logout'),
    ({ textContent }) => textContent?.trim(),
  );
}

it('lists what features offer to the user, and what the site allows', async () => {
  const action = vi.fn();
  const offer = (name: string, type: string, priority: number, hidden = false) =>
    CoreUserDelegate.registerHandler({
      name,
      type,
      priority,
      isEnabled: () => Promise.resolve(true),
      getDisplayData: () => ({ title: name, action, hidden }),
    });
  // The priorities run against the order of registration: Grades with 2 has to come before Badges
  // with 1. Hidden would be first with 3, but isn't visible, and Message is dropped by the menu
  // because of its type.
  offer('Badges', CoreUserDelegateService.TYPE_NEW_PAGE, 1);
  offer('Grades', CoreUserDelegateService.TYPE_NEW_PAGE, 2);
  offer('Hidden', CoreUserDelegateService.TYPE_NEW_PAGE, 3, true);
  offer('Message', CoreUserDelegateService.TYPE_COMMUNICATION, 4);
  // Has to be set before the site information is updated and the menu is created, as the component
  // reads the disabled feature just once, in a field.
  demoSite.disabledFeatures = ['NoDelegate_SwitchAccount'];
  await CoreSites.updateSiteInfo(site.getId());
  demoSite.missingFunctions.add('core_user_get_users_by_field'); // without the profile, the menu must work all the same

  const menu = await openMenu();
  const { fullname } = site.getInfo()!;
  expect(rows(menu).slice(1)).toEqual([
    expect.stringContaining(fullname),
    'Grades',
    'Badges',
    'Preferences',
    'Contact support',
    'Log out',
  ]);
  expect(rows(menu)[0]).toContain(site.getURL());

  // The first visible entry is Grades. Its action runs after the menu has been closed, which is
  // asynchronous, hence the wait.
  (menu.nativeElement as HTMLElement).querySelector<HTMLElement>('.core-user-menu-handler:not([hidden])')!.click();
  await vi.waitFor(() => expect(action).toHaveBeenCalledOnce());
  expect(action).toHaveBeenCalledWith(
    expect.any(Event),
    expect.objectContaining({ fullname }),
    CoreUserHandlerContext.USER_MENU,
  );
});

it('logs out, unless the page below holds changes or the user thinks better of it', async () => {
  const logout = vi.spyOn(TestBed.inject(CoreSitesProvider), 'logout').mockResolvedValue();
  const dialogs = TestBed.inject(CoreDomUtilsProvider);
  const alert = vi.spyOn(dialogs, 'showAlert').mockResolvedValue(document.createElement('ion-alert'));
  // As long as this returns true, logging out and switching accounts both stop at an alert, which
  // makes two alerts and no logout.
  const blocks = vi.spyOn(TestBed.inject(CoreNavigatorService), 'currentRouteCanBlockLeave').mockReturnValue(true);
  const event = new Event('click');

  const { componentInstance: menu } = await openMenu();
  await menu.logout(event);
  await menu.switchAccounts(event);
  expect(alert).toHaveBeenCalledTimes(2);
  expect(logout).not.toHaveBeenCalled();

  blocks.mockReturnValue(false);
  await menu.logout(event);
  expect(logout).toHaveBeenLastCalledWith({ forceLogout: true, removeAccount: false });

  playConnection('none');
  // A canceled dialog rejects. The logout counted below is therefore still the one from the call
  // before.
  vi.spyOn(dialogs, 'showConfirm').mockRejectedValueOnce(new Error('canceled'));
  await menu.logout(event);
  // without a connection, the user could not log in again
  expect(logout).toHaveBeenCalledOnce();

  CoreConstants.CONFIG.removeaccountonlogout = true;
  try {
    // A new menu is needed here, because the component copies the setting into a field when it is
    // created.
    const { componentInstance: strictMenu } = await openMenu();
    const confirm = vi
      .spyOn(dialogs, 'showDeleteConfirm')
      .mockRejectedValueOnce(new Error('canceled'))
      .mockResolvedValue(undefined);
    await strictMenu.logout(event);
    expect(logout).toHaveBeenCalledOnce();
    await strictMenu.logout(event);
    expect(confirm).toHaveBeenLastCalledWith('core.login.confirmdeletesite', { sitename: 'Kestro Demo' });
    expect(logout).toHaveBeenLastCalledWith({ forceLogout: true, removeAccount: true });
  } finally {
    // The configuration object is shared, so the setting has to go even when an expectation fails.
    // Otherwise, menus created later would ask about deleting the account.
    delete CoreConstants.CONFIG.removeaccountonlogout;
  }
});

it('sends what waits before the user logs out, and asks when something is left', async () => {
  const logout = vi.spyOn(TestBed.inject(CoreSitesProvider), 'logout').mockResolvedValue();
  const sync = vi.spyOn(TestBed.inject(CoreCronDelegateService), 'forceSyncExecution').mockResolvedValue();
  const confirm = vi
    .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showConfirm')
    .mockRejectedValue(new Error('canceled'));
  const hasUnsentWork = vi.spyOn(TestBed.inject(CoreSitesProvider), 'hasUnsentWork').mockResolvedValue(true);

  const { componentInstance: menu } = await openMenu();
  await menu.logout(new Event('click'));
  expect(sync).toHaveBeenCalledExactlyOnceWith(site.getId());
  expect(confirm).toHaveBeenCalledOnce();
  expect(logout).not.toHaveBeenCalled();

  // Work is found at first and is gone at the next check, as if the synchronization had sent it.
  // No question follows, so the count of dialogs stays at the one from the first logout.
  hasUnsentWork.mockReset().mockResolvedValueOnce(true).mockResolvedValue(false);
  await menu.logout(new Event('click'));
  expect(confirm).toHaveBeenCalledOnce();
  expect(logout).toHaveBeenCalledOnce();
});
