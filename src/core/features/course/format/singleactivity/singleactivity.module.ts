/*
 * Registers the handler while the app starts; `void` discards the result of the call, so the start
 * doesn't wait for it.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreCourseFormatDelegate } from '../../services/course-format-delegate';
import { CoreCourseFormatSingleActivityHandler } from './singleactivity-handler';

@NgModule({
  providers: [
    provideAppInitializer(() => void CoreCourseFormatDelegate.registerHandler(CoreCourseFormatSingleActivityHandler)),
  ],
})
export class CoreCourseFormatSingleActivityModule {}
