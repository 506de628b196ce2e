import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonCourseCompletionReportPage } from './pages/report/report';

const routes: Routes = [{ path: '', component: AddonCourseCompletionReportPage }];

@NgModule({
  imports: [CoreSharedModule, RouterModule.forChild(routes)],
  declarations: [AddonCourseCompletionReportPage],
})
export class AddonCourseCompletionLazyModule {}
