/*
 * Joins the login pages with their routes in one module that can be loaded on demand. The router
 * picks a page by the rest of the address, and the guard of the accounts page can send the user
 * elsewhere before that page is created. For the credentials and reconnect pages, CoreLoginHelper
 * supplies the module when the route is first needed.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { CoreUserComponentsModule } from '@/core/features/user/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreLoginAccountGroupComponent } from './components/account-group/account-group';
import { CoreLoginComponentsModule } from './components/components.module';
import { CoreLoginHasSitesGuard } from './guards/has-sites';
import { CoreLoginChangePasswordPage } from './pages/change-password/change-password';
import { CoreLoginEmailSignupPage } from './pages/email-signup/email-signup';
import { CoreLoginForgottenPasswordPage } from './pages/forgotten-password/forgotten-password';
import { CoreLoginSitePage } from './pages/site/site';
import { CoreLoginSitePolicyPage } from './pages/site-policy/site-policy';
import { CoreLoginSitesPage } from './pages/sites/sites';
import { CoreLoginHelper } from './services/login-helper';

/**
 * An empty path is the start of any address, so its redirect needs pathMatch 'full' to apply to
 * the bare address alone. With no accounts, that address takes two steps: the redirect leads to
 * sites, and the guard there leads on to the page for adding one.
 */
const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'sites' },
  { path: 'site', component: CoreLoginSitePage },
  { path: 'credentials', loadChildren: () => CoreLoginHelper.getCredentialsRouteModule() },
  { path: 'sites', component: CoreLoginSitesPage, canActivate: [CoreLoginHasSitesGuard] },
  { path: 'forgottenpassword', component: CoreLoginForgottenPasswordPage },
  { path: 'changepassword', component: CoreLoginChangePasswordPage },
  { path: 'sitepolicy', component: CoreLoginSitePolicyPage },
  { path: 'emailsignup', component: CoreLoginEmailSignupPage },
  { path: 'reconnect', loadChildren: () => CoreLoginHelper.getReconnectRouteModule() },
];

/** The login pages. */
@NgModule({
  imports: [
    CoreSharedModule,
    CoreLoginAccountGroupComponent,
    CoreLoginComponentsModule,
    CoreUserComponentsModule,
    RouterModule.forChild(routes),
  ],
  declarations: [
    CoreLoginChangePasswordPage,
    CoreLoginEmailSignupPage,
    CoreLoginForgottenPasswordPage,
    CoreLoginSitePage,
    CoreLoginSitePolicyPage,
    CoreLoginSitesPage,
  ],
})
export class CoreLoginLazyModule {}
