import { Component, DestroyRef, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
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

/** The rows of a report. They are shown as a table or, on phones, as cards. */
@Component({
  selector: 'core-report-builder-report-detail',
  templateUrl: './report-detail.html',
  styleUrl: './report-detail.scss',
  standalone: false,
})
export class CoreReportBuilderReportDetailComponent implements OnInit {
  @Input() reportId = '';
  /** Whether the report is only a part of the page. Then only its first rows are shown. */
  @Input() isBlock = true;
  @Input() perPage = REPORT_ROWS_PAGE_SIZE;
  /** "adaptative" chooses what fits the screen. */
  @Input() layout: 'adaptative' | 'card' | 'table' = 'adaptative';

  @Output() readonly onReportLoaded = new EventEmitter<CoreReportBuilderReportDetail>();

  report?: CoreReportBuilderRetrievedReport;
  loaded = false;
  canLoadMoreRows = true;
  errorLoadingRows = false;

  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private page = 0;
  private readonly logView = CoreTime.once((name: string) => void this.performLogView(name));

  get isCardLayout(): boolean {
    return this.layout === 'card' || (this.layout === 'adaptative' && CoreScreen.isMobile);
  }

  /**
   * The context level of the values, for the site's filters. Most reports have data of several contexts, so the site as
   * a whole is used for them.
   */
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
      // the browser could not load the report either
      if (!CoreNetwork.isOnline()) void CoreDomUtils.showErrorModal(error);
      else if (!isSilentError(error)) this.showLoadError();
    }
  }

  async refreshReport(refresher?: CoreRefresher): Promise<void> {
    await CoreUtils.ignoreErrors(CoreReportBuilder.invalidateReport());
    // until the first rows have loaded again
    this.canLoadMoreRows = false;
    await this.getReport();
    refresher?.complete();
    this.canLoadMoreRows = true;
  }

  /** @param done Called when the rows were read, or could not be. */
  async fetchMoreInfo(done: () => void): Promise<void> {
    const { report } = this;
    if (!this.canLoadMoreRows || !report) return done();

    this.errorLoadingRows = false;
    try {
      const {
        data: { rows },
      } = await CoreReportBuilder.loadReport(Number(this.reportId), this.page + 1, this.perPage);
      // the report was loaded again meanwhile
      if (report !== this.report) return;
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
    const url = CorePath.concatenatePaths(
      CoreSites.getCurrentSite()?.getURL() ?? '',
      `/reportbuilder/view.php?id=${this.reportId}`,
    );
    void CoreDomUtils.showErrorModal({
      title: Translate.instant('core.error'),
      message: ['addon.mod_page.errorwhileloadingthepage', 'core.course.useactivityonbrowser']
        .map((key) => `<p>${Translate.instant(key)}</p>`)
        .join(''),
      buttons: [
        { text: Translate.instant('core.cancel'), role: 'cancel', handler: () => this.leave() },
        {
          text: Translate.instant('core.openinbrowser'),
          role: 'confirm',
          handler: () => {
            void CoreUtils.openInBrowser(url, { showBrowserWarning: false });
            this.leave();
          },
        },
      ],
    });
  }

  private leave(): void {
    void CoreNavigator.backFrom(this.route, this.destroyRef);
  }

  private async performLogView(name: string): Promise<void> {
    const { reportId: id } = this;
    // if the site can't be told, the report is shown all the same
    await CoreUtils.ignoreErrors(CoreReportBuilder.viewReport(id));
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'core_reportbuilder_view_report',
      name,
      data: { id, category: 'reportbuilder' },
      url: `/reportbuilder/view.php?id=${id}`,
    });
  }
}
