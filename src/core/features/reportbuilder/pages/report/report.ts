/*
 * Holds the id of the report from the route and, once they are loaded, its details. The details
 * arrive through loadReportDetail and are kept only so that openInfo can pass them to the summary
 * in a side modal.
 */
import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreReportBuilderReportSummaryComponent } from '../../components/report-summary/report-summary';
import type { CoreReportBuilderReportDetail } from '../../types';

/** One report. */
@Component({
  selector: 'core-report-builder-report',
  templateUrl: './report.html',
  styleUrl: './report.scss',
  standalone: false,
})
export class CoreReportBuilderReportPage {
  /**
   * inject works only while the page is being constructed, so this has to stay a field initialiser
   * or move to the constructor.
   */
  readonly reportId = CoreNavigator.getRequiredRouteParam('id', { route: inject(ActivatedRoute) });
  /** Not there until the report has been loaded. */
  reportDetail?: CoreReportBuilderReportDetail;

  loadReportDetail(reportDetail: CoreReportBuilderReportDetail): void {
    this.reportDetail = reportDetail;
  }

  async openInfo(): Promise<void> {
    const { reportDetail } = this;
    // Without details there is nothing to show, and the summary can't start without its input.
    if (!reportDetail) return;
    await CoreDomUtils.openSideModal({
      component: CoreReportBuilderReportSummaryComponent,
      componentProps: { reportDetail },
    });
  }
}
