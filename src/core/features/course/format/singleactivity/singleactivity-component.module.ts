import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreCourseComponentsModule } from '../../components/components.module';
import { CoreCourseFormatSingleActivityComponent } from './singleactivity-component';

export { CoreCourseFormatSingleActivityComponent } from './singleactivity-component';

/** This module is only loaded with the first course of this format. */
@NgModule({
  imports: [CoreSharedModule, CoreCourseComponentsModule],
  declarations: [CoreCourseFormatSingleActivityComponent],
  exports: [CoreCourseFormatSingleActivityComponent],
})
export class CoreCourseFormatSingleActivityComponentModule {}
