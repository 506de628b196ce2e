import { NgModule } from '@angular/core';
import { CoreCourseDownloadModuleMainFileDirective } from './download-module-main-file';

/** Directives for the templates of site plugins. */
@NgModule({
  declarations: [CoreCourseDownloadModuleMainFileDirective],
  exports: [CoreCourseDownloadModuleMainFileDirective],
})
export class CoreCourseDirectivesModule {}
