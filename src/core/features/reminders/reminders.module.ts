/*
 * Adds the table of the reminders to the databases of the sites, and initializes the service when
 * the app starts.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CoreReminders } from './services/reminders';
import { REMINDERS_SITE_SCHEMA } from './services/reminders/schema';

@NgModule({
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [REMINDERS_SITE_SCHEMA], multi: true },
    provideAppInitializer(() => CoreReminders.initialize()),
  ],
})
export class CoreRemindersModule {}
