/*
 * Makes the feature known to the app: its database schema joins those of the other features
 * through a multi provider, and its file handler is registered while the app starts.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { CORE_H5P_SCHEMA } from './services/database';
import { CoreH5PPluginFileHandler } from './services/handlers/pluginfile';

@NgModule({
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [CORE_H5P_SCHEMA], multi: true },
    provideAppInitializer(() => void CorePluginFileDelegate.registerHandler(CoreH5PPluginFileHandler)),
  ],
})
export class CoreH5PModule {}
