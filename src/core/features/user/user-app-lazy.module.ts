import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreUserCompleteProfilePage } from './pages/complete-profile/complete-profile';

const routes: Routes = [{ path: 'completeprofile', component: CoreUserCompleteProfilePage }];

/** Pages about the user while the site lets nobody in. */
@NgModule({
  imports: [CoreSharedModule, RouterModule.forChild(routes)],
  declarations: [CoreUserCompleteProfilePage],
})
export class CoreUserAppLazyModule {}
