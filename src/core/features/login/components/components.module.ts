/*
 * Bundles shared login components, so that a page module gets them with one import.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreLoginAccountGroupComponent } from './account-group/account-group';
import { CoreLoginExceededAttemptsComponent } from './exceeded-attempts/exceeded-attempts';
import { CoreLoginMethodsComponent } from './login-methods/login-methods';
import { CoreLoginSiteHelpComponent } from './site-help/site-help';
import { CoreLoginSiteOnboardingComponent } from './site-onboarding/site-onboarding';
import { CoreLoginSitesComponent } from './sites/sites';

export { CoreLoginSiteHelpComponent, CoreLoginSiteOnboardingComponent, CoreLoginSitesComponent };

/**
 * Used for both declarations and exports, so a component added here is at once usable by importing
 * modules. The account group is standalone and therefore has to be among the imports; it isn't
 * exported again.
 */
const COMPONENTS = [
  CoreLoginExceededAttemptsComponent,
  CoreLoginMethodsComponent,
  CoreLoginSiteHelpComponent,
  CoreLoginSiteOnboardingComponent,
  CoreLoginSitesComponent,
];

/** The components that several login pages use. */
@NgModule({
  imports: [CoreSharedModule, CoreLoginAccountGroupComponent],
  declarations: COMPONENTS,
  exports: COMPONENTS,
})
export class CoreLoginComponentsModule {}
