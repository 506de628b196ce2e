/*
 * Routes a path of context level, instance id, component name and item id, in this order, to the
 * page with the comments.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreCommentsViewerPage } from './pages/viewer/viewer';

@NgModule({
  imports: [
    RouterModule.forChild([
      { path: ':contextLevel/:instanceId/:componentName/:itemId', component: CoreCommentsViewerPage },
    ]),
    CoreSharedModule,
  ],
  declarations: [CoreCommentsViewerPage],
})
export class CoreCommentsLazyModule {}
