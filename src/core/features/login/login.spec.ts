import { ApplicationInitStatus, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { RouterModule, type Routes } from '@angular/router';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { buildRoutes, ROOT_ROUTES } from '@/core/classes/routes';
import { CoreConstants } from '@/core/constants';
import { CoreSitePlugins } from '@/core/features/siteplugins/services/siteplugins';
import { CoreApp } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { Router } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreApplicationInitStatus } from '@/core/start-up/init-status';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { CoreLoginModule } from './login.module';
import { CoreLoginHelper } from './services/login-helper';

@Component({ template: 'Main menu' })
class MainPage {}

const routes: Routes = [{ path: 'main', component: MainPage }];
let siteId: string;

/** The app with the login pages, as after a start that ended in no site. */
beforeEach(async () => {
  TestBed.configureTestingModule({
    imports: [RouterModule, CoreLoginModule],
    providers: [
      { provide: ApplicationInitStatus, useClass: CoreApplicationInitStatus }, // start-up steps use singletons
      ROOT_ROUTES.add(routes),
      buildRoutes(() => ROOT_ROUTES.resolve().children),
    ],
  });
  const demoSite = await useDemoSite();
  usePages([]);
  await Promise.all([CoreApp.initializeDatabase(), CoreConfig.initializeDatabase(), CoreSites.initializeDatabase()]);
  siteId = (await logIn(demoSite, 'student')).getId();
  // as the app itself does it
  CoreEvents.on(CoreEvents.LOGOUT, () => void CoreNavigator.navigate('/login/sites', { reset: true }));
});

describe('opening the login pages', () => {
  it('shows the accounts, or where to add one when there is none', async () => {
    await CoreSites.logout();
    await CoreNavigator.navigate('/login');
    expect(Router.url).toBe('/login/sites');

    await CoreSites.deleteSite(siteId);
    await CoreNavigator.navigate('/main');
    await CoreNavigator.navigate('/login');
    expect(Router.url).toBe('/login/site');
  });

  it('goes on to where the user was going, once, with objects as they are', async () => {
    const redirectOptions = { params: { course: { id: 7 } } };
    CoreApp.storeRedirect(siteId, { redirectPath: 'course/7', redirectOptions, urlToOpen: 'u' });
    await CoreNavigator.navigate('/login');
    expect(CoreNavigator.getCurrentPath()).toBe('/main');
    expect(CoreNavigator.getRouteParam('redirectPath')).toBe('course/7');
    expect(CoreNavigator.getRouteParam('redirectOptions')).toEqual(redirectOptions);

    await CoreNavigator.navigate('/login');
    expect(Router.url).toBe('/login/sites');
  });

  it('asks for the password when that session has expired', async () => {
    await CoreSites.setSiteLoggedOut(siteId);
    CoreEvents.on(CoreEvents.SESSION_EXPIRED, (data) => void CoreLoginHelper.sessionExpired(data));
    CoreApp.storeRedirect(siteId, { redirectPath: 'main' });
    await CoreNavigator.navigate('/login');
    await vi.waitUntil(() => CoreNavigator.isCurrent('/login/reconnect'));
    expect(CoreNavigator.getRouteParam('siteId')).toBe(siteId);
  });

  it('opens them in spite of a redirect that leads nowhere', async () => {
    const showErrorModal = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(null);
    CoreApp.storeRedirect('deleted', { redirectPath: 'course/7' });
    await CoreNavigator.navigate('/login');
    expect(Router.url).toBe('/login/sites');
    expect(showErrorModal).toHaveBeenCalled();
  });

  it('takes a redirect without a site as it is', async () => {
    CoreApp.storeRedirect(CoreConstants.NO_SITE_ID, { redirectPath: '/login/sites', redirectOptions: { params: { openAddSite: true } } });
    await CoreNavigator.navigate('/login');
    expect(CoreNavigator.getCurrentPath()).toBe('/login/sites');
    expect(CoreNavigator.getRouteBooleanParam('openAddSite')).toBe(true);
  });
});

it('takes the user along when the app has to reload, and only once', async () => {
  CoreSitePlugins.hasSitePluginsLoaded = true;
  expect(await CoreSites.logoutForRedirect(siteId, { redirectPath: 'course/7' })).toBe(true);
  await vi.waitUntil(() => CoreNavigator.isCurrent('/login/sites')); // where the app waits for the reload

  CoreApp.consumeStorageRedirect(); // as the next start does
  await CoreNavigator.navigate('/main');
  await CoreNavigator.navigate('/login');
  expect(CoreNavigator.getCurrentPath()).toBe('/main');
  await CoreSites.logout();
  await vi.waitUntil(() => CoreNavigator.isCurrent('/login/sites'));
  expect(CoreSites.isLoggedIn()).toBe(false);
});

it('leads from a site to where an account is added, with the accounts behind it', async () => {
  await CoreNavigator.navigate('/main', { reset: true });
  await CoreLoginHelper.goToAddSite();
  expect(CoreNavigator.getCurrentPath()).toBe('/login/site');
  await CoreNavigator.back();
  expect(CoreNavigator.getCurrentPath()).toBe('/login/sites');
});
