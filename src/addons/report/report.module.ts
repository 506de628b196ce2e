/*
 * Reaches the insights report through one parent module for reports.
 */
import { NgModule } from '@angular/core';
import { AddonReportInsightsModule } from './insights/insights.module';

@NgModule({ imports: [AddonReportInsightsModule] })
export class AddonReportModule {}
