/*
 * Declares the components for tags, and exports the feed class again so that a dynamic import of
 * this module can return it.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreTagFeedComponent } from './feed/feed';
import { CoreTagListComponent } from './list/list';

export { CoreTagFeedComponent } from './feed/feed';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [CoreTagFeedComponent, CoreTagListComponent],
  exports: [CoreTagFeedComponent, CoreTagListComponent],
})
export class CoreTagComponentsModule {}
