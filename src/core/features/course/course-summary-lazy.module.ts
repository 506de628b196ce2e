import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreRemindersComponentsModule } from '@/core/features/reminders/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreCourseSummaryPage } from './pages/course-summary/course-summary';

export { CoreCourseSummaryPage } from './pages/course-summary/course-summary';

/** The summary of a course, which is used as a page and in a panel. */
@NgModule({
  imports: [
    CoreSharedModule,
    CoreRemindersComponentsModule,
    RouterModule.forChild([{ path: '', component: CoreCourseSummaryPage }]),
  ],
  declarations: [CoreCourseSummaryPage],
})
export class CoreCourseSummaryLazyModule {}
