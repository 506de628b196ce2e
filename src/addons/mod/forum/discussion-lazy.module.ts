/*
 * Puts the discussion page at the empty path of a lazily loaded module, so the discussion id has
 * to come from the route that loads it. CanLeaveGuard is consulted before the page is left.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { CanLeaveGuard } from '@/core/guards/can-leave';
import { AddonModForumComponentsModule } from './components/components.module';
import { AddonModForumDiscussionPage } from './pages/discussion/discussion';

@NgModule({
  imports: [
    RouterModule.forChild([{ path: '', component: AddonModForumDiscussionPage, canDeactivate: [CanLeaveGuard] }]),
    CoreSharedModule,
    AddonModForumComponentsModule,
  ],
  declarations: [AddonModForumDiscussionPage],
})
export class AddonModForumDiscussionLazyModule {}
