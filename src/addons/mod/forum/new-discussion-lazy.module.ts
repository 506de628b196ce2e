/*
 * Gives the form of a new discussion a route of its own with an empty path, so the parent route
 * that loads the module decides its address.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { CanLeaveGuard } from '@/core/guards/can-leave';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonModForumNewDiscussionPage } from './pages/new-discussion/new-discussion';

/**
 * Without the guard here, the router would never ask the page's canLeave.
 */
@NgModule({
  imports: [
    RouterModule.forChild([{ path: '', component: AddonModForumNewDiscussionPage, canDeactivate: [CanLeaveGuard] }]),
    CoreSharedModule,
    CoreEditorComponentsModule,
  ],
  declarations: [AddonModForumNewDiscussionPage],
})
export class AddonModForumNewDiscussionLazyModule {}
