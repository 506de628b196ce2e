import { Component, EventEmitter, Input, type OnInit, Output } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { isSilentError } from '@/core/services/dom-utils/errors';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreScreen } from '@/core/services/screen';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import { CoreTime } from '@/core/singletons/time';
import { REPORT_ROWS_PAGE_SIZE } from '../../constants';
import { CoreReportBuilder } from '../../services/reportbuilder';
import type { CoreReportBuilderReportDetail, CoreReportBuilderRetrievedReport } from '../../types';

const CONTEXT_LEVELS = ['block', 'course', 'coursecat', 'module', 'user'];

/** The rows of a report, in a table or, on a phone, each on a card. */
@Component({ selector: 'core-report-builder-report-detail', templateUrl: './report-detail.html', styleUrl: './report-detail.scss', standalone: false })
export class CoreReportBuilderReportDetailComponent implements OnInit {
  @Input() reportId = '';
  /** Whether it is a part of a page with other things: then it shows its first rows only. */
  @Input() isBlock = true;
  @Input() perPage = REPORT_ROWS_PAGE_SIZE;
  /** "adaptative" for what suits the screen. */
  @Input() layout: 'adaptative' | 'card' | 'table' = 'adaptative';

  @Output() readonly onReportLoaded = new EventEmitter<CoreReportBuilderReportDetail>();

  report?: CoreReportBuilderRetrievedReport;
  loaded = false;
  canLoadMoreRows = true;
  errorLoadingRows = false;

  private page = 0;
  private readonly logView = CoreTime.once((name: string) => void this.performLogView(name));

  get isCardLayout(): boolean {
    return this.layout === 'card' || (this.layout === 'adaptative' && CoreScreen.isMobile);
  }

  /** Level of the context that the values belong to. Most sources are about several things, so only the site as a whole is left. */
  get source(): string {
    const source = this.report?.details.source.split('\\').at(-1) ?? '';
    return CONTEXT_LEVELS.includes(source) ? source : 'system';
  }

  async ngOnInit(): Promise<void> {
    await this.getReport();
    this.loaded = true;
  }

  readonly isString = (value: unknown): value is string => CoreReportBuilder.isString(value);

  /** Shows the first rows. */
  async getReport(): Promise<void> {
    if (!this.reportId) {
      void CoreDomUtils.showErrorModal(new CoreError('No report found'));
      await CoreNavigator.back();
      return;
    }

    try {
      const report = await CoreReportBuilder.loadReport(Number(this.reportId), 0, this.perPage);
      this.report = report;
      this.page = 0;
      this.errorLoadingRows = false;
      this.logView(report.details.name);
      this.onReportLoaded.emit(report.details);
    } catch (error) {
      if (!CoreNetwork.isOnline()) void CoreDomUtils.showErrorModal(error); // the browser can't get it either
      else if (!isSilentError(error)) this.showLoadError();
    }
  }

  async refreshReport(refresher?: CoreRefresher): Promise<void> {
    await CoreUtils.ignoreErrors(CoreReportBuilder.invalidateReport());
    this.canLoadMoreRows = false; // until the new first rows are there
    await this.getReport();
    refresher?.complete();
    this.canLoadMoreRows = true;
  }

  /** @param done To be called when there is an answer, or a failure. */
  async fetchMoreInfo(done: () => void): Promise<void> {
    const { report } = this;
    if (!this.canLoadMoreRows || !report) return done();

    this.errorLoadingRows = false;
    try {
      const { data: { rows } } = await CoreReportBuilder.loadReport(Number(this.reportId), this.page + 1, this.perPage);
      if (report !== this.report) return; // the report was read again
      this.page++;
      this.canLoadMoreRows = rows.length > 0;
      report.data.rows = [...report.data.rows, ...rows];
    } catch (error) {
      if (report !== this.report) return;
      this.errorLoadingRows = true;
      void CoreDomUtils.showErrorModalDefault(error, 'Error loading more reports');
    } finally {
      done();
    }
  }

  toggleRow(index: number): void {
    const row = this.report?.data.rows[index];
    if (row) row.isExpanded = !row.isExpanded;
  }

  private showLoadError(): void {
    const url = CorePath.concatenatePaths(CoreSites.getCurrentSite()?.getURL() ?? '', `/reportbuilder/view.php?id=${this.reportId}`);
    void CoreDomUtils.showErrorModal({
      title: Translate.instant('core.error'),
      message: ['addon.mod_page.errorwhileloadingthepage', 'core.course.useactivityonbrowser'].map((key) => `<p>${Translate.instant(key)}</p>`).join(''),
      buttons: [
        { text: Translate.instant('core.cancel'), role: 'cancel', handler: () => void CoreNavigator.back() },
        {
          text: Translate.instant('core.openinbrowser'),
          role: 'confirm',
          handler: () => {
            void CoreUtils.openInBrowser(url, { showBrowserWarning: false });
            void CoreNavigator.back();
          },
        },
      ],
    });
  }

  private async performLogView(name: string): Promise<void> {
    const { reportId: id } = this;
    await CoreUtils.ignoreErrors(CoreReportBuilder.viewReport(id)); // the report is there all the same
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'core_reportbuilder_view_report',
      name,
      data: { id, category: 'reportbuilder' },
      url: `/reportbuilder/view.php?id=${id}`,
    });
  }
}
