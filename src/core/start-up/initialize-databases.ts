import { CoreApp } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreLocalNotifications } from '@/core/services/local-notifications';
import { CoreSites } from '@/core/services/sites';
import { CoreStorage } from '@/core/services/storage';

/** Creates or updates the tables of the app's own database. Those of the sites are separate. */
export async function initializeDatabases(): Promise<void> {
  await Promise.all([
    CoreApp.initializeDatabase(),
    CoreConfig.initializeDatabase(),
    CoreCronDelegate.initializeDatabase(),
    CoreFilepool.initializeDatabase(),
    CoreLocalNotifications.initializeDatabase(),
    CoreSites.initializeDatabase(),
    CoreStorage.initializeDatabase(),
  ]);
}
