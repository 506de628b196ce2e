/*
 * Declares the profile page and makes it the only route of this module.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreUserProfilePage } from './pages/profile/profile';

/**
 * The path is empty, so the parent route sets the address and its data reach the page.
 */
const routes: Routes = [{ path: '', component: CoreUserProfilePage }];

/** The page about somebody, wherever it opens. */
@NgModule({
  imports: [CoreSharedModule, RouterModule.forChild(routes)],
  declarations: [CoreUserProfilePage],
})
export class CoreUserProfileLazyModule {}
