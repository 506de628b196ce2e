import { NgModule } from '@angular/core';
import { CoreCourseFormatSingleActivityModule } from './singleactivity/singleactivity.module';
import { CoreCourseFormatSocialModule } from './social/social.module';
import { CoreCourseFormatTopicsModule } from './topics/topics.module';
import { CoreCourseFormatWeeksModule } from './weeks/weeks.module';

/** The course formats that the app supports itself. */
@NgModule({
  imports: [
    CoreCourseFormatSingleActivityModule,
    CoreCourseFormatSocialModule,
    CoreCourseFormatTopicsModule,
    CoreCourseFormatWeeksModule,
  ],
})
export class CoreCourseFormatModule {}
