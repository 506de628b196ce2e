/*
 * Hands the topics handler to the format delegate in an app initializer, which returns nothing to
 * wait for.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreCourseFormatDelegate } from '../../services/course-format-delegate';
import { CoreCourseFormatTopicsHandler } from './topics-handler';

@NgModule({
  providers: [
    provideAppInitializer(() => void CoreCourseFormatDelegate.registerHandler(CoreCourseFormatTopicsHandler)),
  ],
})
export class CoreCourseFormatTopicsModule {}
