/*
 * Declares the components that show reports, and offers them to the modules that import this one.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreReportBuilderReportColumnComponent } from './report-column/report-column';
import { CoreReportBuilderReportDetailComponent } from './report-detail/report-detail';
import { CoreReportBuilderReportSummaryComponent } from './report-summary/report-summary';

/**
 * Used for `declarations` and `exports` alike, so a component added here is also exported.
 */
const COMPONENTS = [
  CoreReportBuilderReportColumnComponent,
  CoreReportBuilderReportDetailComponent,
  CoreReportBuilderReportSummaryComponent,
];

@NgModule({ imports: [CoreSharedModule], declarations: COMPONENTS, exports: COMPONENTS })
export class CoreReportBuilderComponentsModule {}
