/*
 * Makes the comments component available to modules that import this one, and gives its template
 * what CoreSharedModule exports.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreCommentsCommentsComponent } from './comments/comments';

@NgModule({
  imports: [CoreSharedModule],
  declarations: [CoreCommentsCommentsComponent],
  exports: [CoreCommentsCommentsComponent],
})
export class CoreCommentsComponentsModule {}
