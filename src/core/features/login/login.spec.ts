/*
 * Runs the login routes with the real router and checks where the user ends up. The tests start
 * with one logged-in account, then store a redirect, end the session or log out, and navigate.
 * Many then wait for a page, because the events open it on their own, outside the navigation that
 * the test awaits. The last two tests cover a reload of the app and the way to adding an account.
 */
import { Location } from '@angular/common';
import { TestBed } from '@angular/core/testing';
import { NavigationEnd } from '@angular/router';
import { filter, firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreSitePlugins } from '@/core/features/siteplugins/services/siteplugins';
import { CoreApp } from '@/core/services/app';
import { CoreDomUtils, CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { Router } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { logIn } from '@/testing/demo-site';
import { CoreLoginHelper } from './services/login-helper';
import { useLoginPages } from './testing';

let siteId: string;

// The tests share this one account, so deleting it leaves the app with none.
beforeEach(async () => {
  siteId = (await logIn(await useLoginPages(), 'student')).getId();
});

describe('opening the login pages', () => {
  it('shows the accounts, or where to add one when there is none', async () => {
    await CoreSites.logout();
    await CoreNavigator.navigate('/login');
    expect(Router.url).toBe('/login/sites');

    await CoreSites.deleteSite(siteId);
    // Leaves the login pages first, because Angular doesn't ask the guards again for a route that
    // stays active.
    await CoreNavigator.navigate('/main');
    await CoreNavigator.navigate('/login');
    expect(Router.url).toBe('/login/site');
  });

  it('goes on to where the user was going, once, with objects as they are', async () => {
    const redirectOptions = { params: { course: { id: 7 } } };
    // As the path isn't 'main', the guard opens /main and hands over the path, its options and
    // urlToOpen as parameters.
    CoreApp.storeRedirect(siteId, { redirectPath: 'course/7', redirectOptions, urlToOpen: 'u' });
    await CoreNavigator.navigate('/login');
    expect(CoreNavigator.getCurrentPath()).toBe('/main');
    expect(CoreNavigator.getRouteParam('redirectPath')).toBe('course/7');
    expect(CoreNavigator.getRouteParam('redirectOptions')).toEqual(redirectOptions);

    // The first visit used up the redirect, so the same address now leads to the accounts.
    await CoreNavigator.navigate('/login');
    expect(Router.url).toBe('/login/sites');
  });

  it('is no step back from the first page after the login', async () => {
    // Without this listener, location.back() would change the address and the router wouldn't
    // notice.
    Router.setUpLocationChangeListener();
    await CoreNavigator.navigate('/login/site');
    await CoreNavigator.navigate('/main/home');
    const location = TestBed.inject(Location);
    // Subscribed before the step back, so that the end of the navigation can't be missed.
    const arrival = firstValueFrom(Router.events.pipe(filter((event) => event instanceof NavigationEnd)));
    location.back();
    await arrival;
    // Both are compared because the browser changes its address before the guard answers, and the
    // router has to put it back.
    expect([Router.url, location.path()]).toEqual(['/main/home', '/main/home']);
  });

  it('asks for the password when that session has expired', async () => {
    await CoreSites.setSiteLoggedOut(siteId);
    CoreEvents.on(CoreEvents.SESSION_EXPIRED, (data) => void CoreLoginHelper.sessionExpired(data));
    // The redirect makes the guard load the site whose session has ended.
    CoreApp.storeRedirect(siteId, { redirectPath: 'main' });
    await CoreNavigator.navigate('/login');
    await vi.waitUntil(() => CoreNavigator.isCurrent('/login/reconnect'));
    expect(CoreNavigator.getRouteParam('siteId')).toBe(siteId);
  });

  it('remembers the page on which the session ended', async () => {
    const course = { id: 7 };
    await CoreNavigator.navigate('/main/home/course/7', { params: { course, urlToOpen: 'done' } });
    CoreEvents.trigger(CoreEvents.SESSION_EXPIRED, {}, siteId);
    await vi.waitUntil(() => CoreNavigator.isCurrent('/login/reconnect'));
    // The path is kept without /main/, and urlToOpen is left out of the options, while the course
    // stays an object.
    expect(CoreNavigator.getRouteParam('redirectPath')).toBe('home/course/7');
    expect(CoreNavigator.getRouteParam('redirectOptions')).toEqual({ params: { course } });
  });

  it('lets the user finish what he is saving, and takes him to the page after that form', async () => {
    await CoreNavigator.navigate('/main/home/form');
    // The password page has to wait while this is open. The user has moved on by the time it is
    // dismissed, so the path kept is home/list and not home/form.
    const saving = CoreDomUtils.startModalLoading();
    CoreEvents.trigger(CoreEvents.SESSION_EXPIRED, {}, siteId);
    await CoreNavigator.navigate('/main/home/list');
    await saving.dismiss();
    await vi.waitUntil(() => CoreNavigator.isCurrent('/login/reconnect'));
    expect(CoreNavigator.getRouteParam('redirectPath')).toBe('home/list');
  });

  it('insists on the password when the user is on his way elsewhere, and takes him there afterwards', async () => {
    await CoreNavigator.navigate('/main/home');
    CoreEvents.trigger(CoreEvents.SESSION_EXPIRED, {}, siteId);
    // the page that asks for the password is still opening
    expect(await CoreNavigator.navigateToSitePath('course/7')).toBe(false);
    // Not awaited, so that it competes with the password page that is still opening. It has to
    // lose, and the path kept is still course/7 from the call before.
    void CoreNavigator.navigate('/settings');
    await vi.waitUntil(() => CoreNavigator.isCurrent('/login/reconnect'));
    await vi.waitFor(() => expect(CoreNavigator.getRouteParam('redirectPath')).toBe('course/7'));

    // The password page is open by now. It stays, and its path changes from course/7 to course/8.
    expect(await CoreNavigator.navigateToSitePath('course/8')).toBe(false);
    await vi.waitFor(() => expect(CoreNavigator.getRouteParam('redirectPath')).toBe('course/8'));
    expect(CoreNavigator.isCurrent('/login/reconnect')).toBe(true);
  });

  it('opens them in spite of a redirect that leads nowhere', async () => {
    const showErrorModal = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
    // There is no account with this id, so loading the site fails. The guard shows the error and
    // lets the login pages open.
    CoreApp.storeRedirect('deleted', { redirectPath: 'course/7' });
    await CoreNavigator.navigate('/login');
    expect(Router.url).toBe('/login/sites');
    expect(showErrorModal).toHaveBeenCalled();
  });

  it('takes a redirect without a site as it is', async () => {
    // Without a site there is nothing to load, and the guard goes straight to the path. That path
    // is a login page too, so the guard is asked again, and it lets the user through because the
    // redirect is used up.
    CoreApp.storeRedirect(CoreConstants.NO_SITE_ID, {
      redirectPath: '/login/sites',
      redirectOptions: { params: { openAddSite: true } },
    });
    await CoreNavigator.navigate('/login');
    expect(CoreNavigator.getCurrentPath()).toBe('/login/sites');
    expect(CoreNavigator.getRouteBooleanParam('openAddSite')).toBe(true);
  });
});

it('takes the user along when the app has to reload, and only once', async () => {
  CoreSitePlugins.hasSitePluginsLoaded = true;
  expect(await CoreSites.logoutForRedirect(siteId, { redirectPath: 'course/7' })).toBe(true);
  // the app shows this page while it waits for the reload
  await vi.waitUntil(() => CoreNavigator.isCurrent('/login/sites'));

  // the next start of the app does the same
  CoreApp.consumeStorageRedirect();
  // Leaves the login pages, so that the guard is asked again on the way back and finds the
  // redirect taken from storage.
  await CoreNavigator.navigate('/main');
  await CoreNavigator.navigate('/login');
  expect(CoreNavigator.getCurrentPath()).toBe('/main');
  // A redirect that was still there would lead to /main again in place of the accounts.
  await CoreSites.logout();
  await vi.waitUntil(() => CoreNavigator.isCurrent('/login/sites'));
  expect(CoreSites.isLoggedIn()).toBe(false);
});

it('leads from a site to where an account is added, with the accounts behind it', async () => {
  await CoreNavigator.navigate('/main', { reset: true });
  await CoreLoginHelper.goToAddSite();
  expect(CoreNavigator.getCurrentPath()).toBe('/login/site');
  // This test never opened the accounts itself, so goToAddSite() must have put them behind the
  // page.
  await CoreNavigator.back();
  expect(CoreNavigator.getCurrentPath()).toBe('/login/sites');
});
