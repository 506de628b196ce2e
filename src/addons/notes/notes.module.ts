/*
 * Adds notes to the app at start-up: the table for what waits on the device, the entries in the
 * user profile and the course, and the job that sends waiting notes. The handlers are registered
 * in an app initializer, which runs while the app starts. The pages are loaded on first visit.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CoreCourseIndexRoutingModule } from '@/core/features/course/course-routing.module';
import { CoreCourseOptionsDelegate } from '@/core/features/course/services/course-options-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreUserDelegate } from '@/core/features/user/services/user-delegate';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { ADDON_NOTES_PAGE_NAME } from './constants';
import { ADDON_NOTES_OFFLINE_SCHEMA } from './services/database';
import { AddonNotesCourseOptionHandler } from './services/handlers/course-option';
import { AddonNotesSyncCronHandler } from './services/handlers/sync-cron';
import { AddonNotesUserHandler } from './services/handlers/user';

/**
 * The same routes are given to the main menu tabs and to the course index, so the list opens both
 * as a page of its own and inside a course.
 */
const ROUTES: Routes = [
  { path: ADDON_NOTES_PAGE_NAME, loadChildren: async () => (await import('./notes-lazy.module')).AddonNotesLazyModule },
];

@NgModule({
  imports: [CoreMainMenuTabRoutingModule.forChild(ROUTES), CoreCourseIndexRoutingModule.forChild(ROUTES)],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [ADDON_NOTES_OFFLINE_SCHEMA], multi: true },
    provideAppInitializer(() => {
      CoreUserDelegate.registerHandler(AddonNotesUserHandler);
      CoreCourseOptionsDelegate.registerHandler(AddonNotesCourseOptionHandler);
      CoreCronDelegate.register(AddonNotesSyncCronHandler);
    }),
  ],
})
export class AddonNotesModule {}
