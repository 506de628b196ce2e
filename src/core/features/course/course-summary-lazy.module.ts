import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreRemindersComponentsModule } from '@/core/features/reminders/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreCourseSummaryPage } from './pages/course-summary/course-summary';

export { CoreCourseSummaryPage } from './pages/course-summary/course-summary';

/** The summary of a course, as a page and for the modal of the same. */
@NgModule({
  imports: [CoreSharedModule, CoreRemindersComponentsModule, RouterModule.forChild([{ path: '', component: CoreCourseSummaryPage }])],
  declarations: [CoreCourseSummaryPage],
})
export class CoreCourseSummaryLazyModule {}
