import { NgModule } from '@angular/core';
import { CoreCourseFormatSingleActivityModule } from './singleactivity/singleactivity.module';
import { CoreCourseFormatSocialModule } from './social/social.module';
import { CoreCourseFormatTopicsModule } from './topics/topics.module';
import { CoreCourseFormatWeeksModule } from './weeks/weeks.module';

/** The formats of courses that the app knows. */
@NgModule({
  imports: [
    CoreCourseFormatSingleActivityModule,
    CoreCourseFormatSocialModule,
    CoreCourseFormatTopicsModule,
    CoreCourseFormatWeeksModule,
  ],
})
export class CoreCourseFormatModule {}
