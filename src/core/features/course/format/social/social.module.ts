/*
 * Makes the social format known to the delegate during the app's start, without holding that up
 * for the result.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreCourseFormatDelegate } from '../../services/course-format-delegate';
import { CoreCourseFormatSocialHandler } from './social-handler';

@NgModule({
  providers: [
    provideAppInitializer(() => void CoreCourseFormatDelegate.registerHandler(CoreCourseFormatSocialHandler)),
  ],
})
export class CoreCourseFormatSocialModule {}
