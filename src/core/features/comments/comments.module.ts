/*
 * Connects the comments to the app: it adds their page to the routes of the main menu tabs,
 * contributes their database schema, and registers their sync handler when the app starts.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CORE_COMMENTS_PAGE_NAME } from './constants';
import { CORE_COMMENTS_SCHEMA } from './services/database';
import { CoreCommentsSyncCronHandler } from './services/handlers/sync-cron';

/**
 * The schema is a multi provider, so it joins the others under the same token.
 */
@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: CORE_COMMENTS_PAGE_NAME,
        // Imported on demand, which keeps the page's code out of the initial load.
        loadChildren: async () => (await import('./comments-lazy.module')).CoreCommentsLazyModule,
      },
    ]),
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [CORE_COMMENTS_SCHEMA], multi: true },
    provideAppInitializer(() => CoreCronDelegate.register(CoreCommentsSyncCronHandler)),
  ],
})
export class CoreCommentsModule {}
