import { NgModule } from '@angular/core';
import { CoreCourseDownloadModuleMainFileDirective } from './download-module-main-file';

/** For the templates of sites. */
@NgModule({
  declarations: [CoreCourseDownloadModuleMainFileDirective],
  exports: [CoreCourseDownloadModuleMainFileDirective],
})
export class CoreCourseDirectivesModule {}
