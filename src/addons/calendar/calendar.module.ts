/*
 * Connects the calendar to the app at startup: its routes, its database tables and its handlers
 * for links, the main menu and regular syncing. The pages themselves stay in a separate module
 * that is loaded on the first visit. The reminders are started last, in the same initializer.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import {
  CoreMainMenuRoutingModule,
  CoreMainMenuTabRoutingModule,
} from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreMainMenuDelegate } from '@/core/features/mainmenu/services/mainmenu-delegate';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { ADDON_CALENDAR_PAGE_NAME } from './constants';
import { ADDON_CALENDAR_OFFLINE_SCHEMA, ADDON_CALENDAR_SCHEMA } from './services/database';
import { AddonCalendarMainMenuHandler } from './services/handlers/mainmenu';
import { AddonCalendarSyncCronHandler } from './services/handlers/sync-cron';
import { AddonCalendarViewLinkHandler } from './services/handlers/view-link';
import { startReminding } from './services/start-reminding';

/**
 * The same routes are registered twice below, for the main menu and for its tabs, so a change here
 * affects both.
 */
const ROUTES = [
  {
    path: ADDON_CALENDAR_PAGE_NAME,
    loadChildren: async () => (await import('./calendar-lazy.module')).AddonCalendarLazyModule,
  },
];

@NgModule({
  imports: [CoreMainMenuRoutingModule.forChild(ROUTES), CoreMainMenuTabRoutingModule.forChild(ROUTES)],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [ADDON_CALENDAR_SCHEMA, ADDON_CALENDAR_OFFLINE_SCHEMA], multi: true },
    provideAppInitializer(() => {
      // Registration happens in an app initializer, so the handlers are known before the app has
      // finished starting.
      CoreContentLinksDelegate.registerHandler(AddonCalendarViewLinkHandler);
      CoreMainMenuDelegate.registerHandler(AddonCalendarMainMenuHandler);
      CoreCronDelegate.register(AddonCalendarSyncCronHandler);
      startReminding();
    }),
  ],
})
export class AddonCalendarModule {}
