import { NgModule, provideAppInitializer } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { ROOT_ROUTES } from '@/core/classes/routes';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreTagAreaDelegate } from '@/core/features/tag/services/tag-area-delegate';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CoreEvents } from '@/core/singletons/events';
import { CoreUserProfileLinkHandler } from './services/handlers/profile-link';
import { CoreUserProfileMailHandler } from './services/handlers/profile-mail';
import { CoreUserSyncCronHandler } from './services/handlers/sync-cron';
import { CoreUserTagAreaHandler } from './services/handlers/tag-area';
import { CoreUserDelegate } from './services/user-delegate';
import { CoreUserHelper } from './services/user-helper';
import { USER_OFFLINE_SITE_SCHEMA, USER_SITE_SCHEMA } from './services/user/schema';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      { path: 'user', loadChildren: async () => (await import('./user-lazy.module')).CoreUserLazyModule },
    ]),
  ],
  providers: [
    ROOT_ROUTES.add([{ path: 'user', loadChildren: async () => (await import('./user-app-lazy.module')).CoreUserAppLazyModule }]),
    { provide: CORE_SITE_SCHEMAS, useValue: [USER_SITE_SCHEMA, USER_OFFLINE_SITE_SCHEMA], multi: true },
    provideAppInitializer(() => {
      CoreUserDelegate.registerHandler(CoreUserProfileMailHandler);
      CoreContentLinksDelegate.registerHandler(CoreUserProfileLinkHandler);
      CoreCronDelegate.register(CoreUserSyncCronHandler);
      CoreTagAreaDelegate.registerHandler(CoreUserTagAreaHandler);

      CoreEvents.on(CoreEvents.USER_NOT_FULLY_SETUP, ({ siteId }) => void CoreUserHelper.openCompleteProfile(siteId));
    }),
  ],
})
export class CoreUserModule {}
