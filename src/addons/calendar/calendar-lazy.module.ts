/*
 * Declares the pages of the calendar and the routes that lead to them, to be loaded when somebody
 * first goes there. The routes are handed to buildRoutes as a function, together with the modules
 * whose components the pages use in their templates.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { buildRoutes } from '@/core/classes/routes';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { CoreMainMenuComponentsModule } from '@/core/features/mainmenu/components/components.module';
import { buildTabMainRoutes } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreRemindersComponentsModule } from '@/core/features/reminders/components/components.module';
import { CanLeaveGuard } from '@/core/guards/can-leave';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonCalendarComponentsModule } from './components/components.module';
import { ADDON_CALENDAR_PAGE_NAME } from './constants';
import { AddonCalendarDayPage } from './pages/day/day';
import { AddonCalendarEditEventPage } from './pages/edit-event/edit-event';
import { AddonCalendarEventPage } from './pages/event/event';
import { AddonCalendarIndexPage } from './pages/index/index';
import { AddonCalendarSettingsPage } from './pages/settings/settings';

/**
 * The index carries the name of its main menu tab in its data, and the empty path redirects to it.
 * The form for an event is the one page with a guard against leaving, since it may hold unsaved
 * input. Both 'event/:id' and 'edit/:eventId' take the id from the path.
 */
const routes = (): Routes => [
  { path: 'index', component: AddonCalendarIndexPage, data: { mainMenuTabRoot: ADDON_CALENDAR_PAGE_NAME } },
  { path: 'calendar-settings', component: AddonCalendarSettingsPage },
  { path: 'day', component: AddonCalendarDayPage },
  { path: 'event/:id', component: AddonCalendarEventPage },
  { path: 'edit/:eventId', component: AddonCalendarEditEventPage, canDeactivate: [CanLeaveGuard] },
  ...buildTabMainRoutes({ redirectTo: 'index', pathMatch: 'full' }),
];

/**
 * A page has to be declared here before a route can show it with these imports; a component used
 * in its template must come from one of the imported modules.
 */
@NgModule({
  imports: [
    CoreSharedModule,
    RouterModule,
    AddonCalendarComponentsModule,
    CoreEditorComponentsModule,
    CoreMainMenuComponentsModule,
    CoreRemindersComponentsModule,
  ],
  providers: [buildRoutes(routes)],
  declarations: [
    AddonCalendarDayPage,
    AddonCalendarEditEventPage,
    AddonCalendarEventPage,
    AddonCalendarIndexPage,
    AddonCalendarSettingsPage,
  ],
})
export class AddonCalendarLazyModule {}
