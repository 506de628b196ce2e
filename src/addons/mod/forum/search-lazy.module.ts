/*
 * Maps the empty child path to the forum search page, and declares that page together with the
 * shared and search modules from which its template takes components.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreSearchComponentsModule } from '@/core/features/search/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonModForumSearchPage } from './pages/search/search';

@NgModule({
  imports: [
    RouterModule.forChild([{ path: '', component: AddonModForumSearchPage }]),
    CoreSharedModule,
    CoreSearchComponentsModule,
  ],
  declarations: [AddonModForumSearchPage],
})
export class AddonModForumSearchLazyModule {}
