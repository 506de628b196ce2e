/*
 * Routes the pages about a user. The profile's module is loaded when its path is first opened,
 * while the about page belongs to this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreUserComponentsModule } from './components/components.module';
import { CoreUserAboutPage } from './pages/about/about';

/**
 * An empty path is a prefix of any URL, so the redirect needs the full match.
 */
const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'profile' },
  { path: 'profile', loadChildren: async () => (await import('./profile-lazy.module')).CoreUserProfileLazyModule },
  { path: 'about', component: CoreUserAboutPage },
];

/** Pages about a user. */
@NgModule({
  imports: [CoreSharedModule, CoreUserComponentsModule, RouterModule.forChild(routes)],
  declarations: [CoreUserAboutPage],
})
export class CoreUserLazyModule {}
