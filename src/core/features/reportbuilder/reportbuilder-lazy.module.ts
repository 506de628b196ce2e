/*
 * Declares the two pages of the feature and their routes, relative to the path under which the
 * module is loaded.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreReportBuilderComponentsModule } from './components/components.module';
import { CoreReportBuilderListPage } from './pages/list/list';
import { CoreReportBuilderReportPage } from './pages/report/report';

/**
 * The parameter has to be called id, since the report page asks for it by that name. With the
 * parent path, reportbuilder/12 opens report 12.
 */
@NgModule({
  imports: [
    CoreSharedModule,
    CoreReportBuilderComponentsModule,
    RouterModule.forChild([
      { path: '', component: CoreReportBuilderListPage },
      { path: ':id', component: CoreReportBuilderReportPage },
    ]),
  ],
  declarations: [CoreReportBuilderListPage, CoreReportBuilderReportPage],
})
export class CoreReportBuilderLazyModule {}
