/*
 * Registers the login route and connects the login helper to the app when it starts. The events
 * for expired sessions, forced password changes and site policies are passed on to the helper from
 * then on.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { ROOT_ROUTES } from '@/core/classes/routes';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CoreEvents } from '@/core/singletons/events';
import { CoreRedirectGuard } from './guards/redirect';
import { CoreLoginCronHandler } from './services/handlers/cron';
import { CoreLoginHelper } from './services/login-helper';

@NgModule({
  providers: [
    ROOT_ROUTES.add([
      {
        path: 'login',
        // Angular asks canLoad just until the module is loaded. Later visits depend on
        // canActivate, so the guard is needed in both places.
        loadChildren: async () => (await import('./login-lazy.module')).CoreLoginLazyModule,
        canLoad: [CoreRedirectGuard],
        canActivate: [CoreRedirectGuard],
      },
    ]),
    provideAppInitializer(startLogin),
  ],
})
export class CoreLoginModule {}

function startLogin(): void {
  CoreCronDelegate.register(CoreLoginCronHandler);

  CoreEvents.on(CoreEvents.SESSION_EXPIRED, (data) => void CoreLoginHelper.sessionExpired(data));
  CoreEvents.on(CoreEvents.PASSWORD_CHANGE_FORCED, ({ siteId }) => void CoreLoginHelper.passwordChangeForced(siteId));
  CoreEvents.on(CoreEvents.SITE_POLICY_NOT_AGREED, ({ siteId }) => void CoreLoginHelper.sitePolicyNotAgreed(siteId));

  CoreLoginHelper.initialize();
}
