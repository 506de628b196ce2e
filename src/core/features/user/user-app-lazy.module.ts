import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreUserCompleteProfilePage } from './pages/complete-profile/complete-profile';

const routes: Routes = [{ path: 'completeprofile', component: CoreUserCompleteProfilePage }];

/** Pages that open before the user can use the site, such as the one for completing the profile. */
@NgModule({
  imports: [CoreSharedModule, RouterModule.forChild(routes)],
  declarations: [CoreUserCompleteProfilePage],
})
export class CoreUserAppLazyModule {}
