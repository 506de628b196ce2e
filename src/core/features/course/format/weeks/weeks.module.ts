/*
 * Adds the weeks handler to the format delegate as the app starts, and ignores what the
 * registration returns.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreCourseFormatDelegate } from '../../services/course-format-delegate';
import { CoreCourseFormatWeeksHandler } from './weeks-handler';

@NgModule({
  providers: [provideAppInitializer(() => void CoreCourseFormatDelegate.registerHandler(CoreCourseFormatWeeksHandler))],
})
export class CoreCourseFormatWeeksModule {}
