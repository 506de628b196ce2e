/*
 * Maps a path of course id and module id, such as 90/9240, to the page of a choice, and imports
 * the components that the page's template can use.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { AddonModChoiceComponentsModule } from './components/components.module';
import { AddonModChoiceIndexPage } from './pages/index/index';

@NgModule({
  imports: [
    RouterModule.forChild([{ path: ':courseId/:cmId', component: AddonModChoiceIndexPage }]),
    CoreCourseActivityComponentsModule,
    AddonModChoiceComponentsModule,
  ],
  declarations: [AddonModChoiceIndexPage],
})
export class AddonModChoiceLazyModule {}
