/*
 * Builds the routes inside the notifications tab and declares the pages that they show. The routes
 * come from a function, and its two conditional sets ask CoreScreen which layout applies. Both
 * sets are made from the same list route.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { buildRoutes, conditionalRoutes } from '@/core/classes/routes';
import { CoreMainMenuComponentsModule } from '@/core/features/mainmenu/components/components.module';
import { buildTabMainRoutes } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreScreen } from '@/core/services/screen';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonNotificationsPictureComponent } from './components/picture/picture';
import { ADDON_NOTIFICATIONS_PAGE_NAME } from './constants';
import { AddonNotificationsListPage } from './pages/list/list';
import { AddonNotificationsNotificationPage } from './pages/notification/notification';

/**
 * The tablet set spreads this into a new object, so the children added there don't reach the route
 * for phones.
 */
const list = {
  path: 'list',
  component: AddonNotificationsListPage,
  data: { mainMenuTabRoot: ADDON_NOTIFICATIONS_PAGE_NAME },
};

/** Tablets show a notification beside the list. */
function getRoutes(): Routes {
  // The path list/7 works in both layouts: as a route of its own on a phone, and as a child of the
  // list on a tablet. The path 'notification' stands outside the conditions, so it doesn't depend
  // on the layout, and it holds no id.
  return [
    ...conditionalRoutes(
      [list, { path: 'list/:id', component: AddonNotificationsNotificationPage }],
      () => CoreScreen.isMobile,
    ),
    ...conditionalRoutes(
      [{ ...list, children: [{ path: ':id', component: AddonNotificationsNotificationPage }] }],
      () => CoreScreen.isTablet,
    ),
    { path: 'notification', component: AddonNotificationsNotificationPage },
    ...buildTabMainRoutes({ pathMatch: 'full', redirectTo: 'list' }),
  ];
}

/** The notifications, as a tab of the main menu. */
@NgModule({
  imports: [CoreSharedModule, CoreMainMenuComponentsModule, RouterModule],
  providers: [buildRoutes(getRoutes)],
  declarations: [AddonNotificationsListPage, AddonNotificationsNotificationPage, AddonNotificationsPictureComponent],
})
export class AddonNotificationsLazyModule {}
