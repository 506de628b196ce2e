/*
 * Shows the list of reports and keeps its loading state. The first load, loading more and
 * refreshing all go through fetchReports, which clears the error flag and logs the view once the
 * data has arrived. The callers handle failures in their own ways: the first two show a message
 * and set loadMoreError, while a refresh stays silent. The manager in reports holds the items and
 * has to be destroyed with the page.
 */
import { type AfterViewInit, Component, type OnDestroy } from '@angular/core';
import { CoreListItemsManager } from '@/core/classes/items-management/list-items-manager';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { CoreReportBuilderReportsSource } from '../../classes/reports-source';
import { CoreReportBuilder } from '../../services/reportbuilder';
import type { CoreReportBuilderReport } from '../../types';

/** The reports of the site. */
@Component({ selector: 'core-report-builder-list', templateUrl: './list.html', standalone: false })
export class CoreReportBuilderListPage implements AfterViewInit, OnDestroy {
  readonly reports = new CoreListItemsManager<CoreReportBuilderReport, CoreReportBuilderReportsSource>(
    CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(CoreReportBuilderReportsSource, []),
    CoreReportBuilderListPage,
  );
  loaded = false;
  loadMoreError = false;

  /**
   * Wrapped in once because fetchReports calls it after each successful load, and further pages or
   * a refresh shouldn't count as new views.
   */
  private readonly logView = CoreTime.once(() => this.performLogView());

  async ngAfterViewInit(): Promise<void> {
    try {
      await this.fetchReports(true);
      this.loaded = true;
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error loading reports');
      this.reports.reset();
      // shows the button for trying again
      this.loadMoreError = true;
    }
  }

  ngOnDestroy(): void {
    this.reports.destroy();
  }

  /** @param reload Whether to load the list again from the beginning. */
  async fetchReports(reload: boolean): Promise<void> {
    // A failure here goes on to the caller, so the flag stays as it was and no view is logged.
    await (reload ? this.reports.reload() : this.reports.load());
    this.loadMoreError = false;
    this.logView();
  }

  /** @param done Called when the reports were read, or could not be. */
  async fetchMoreReports(done: () => void): Promise<void> {
    try {
      // While the first load hasn't succeeded, loaded is false and this starts again from the
      // beginning. After that it asks for the next page.
      await this.fetchReports(!this.loaded);
      this.loaded = true;
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error loading more reports');
      this.loadMoreError = true;
    }
    // Reached after success and failure alike, so that whoever waits for done isn't left waiting.
    done();
  }

  async refreshReports(refresher?: HTMLIonRefresherElement): Promise<void> {
    // Has to come before the reload, which could otherwise be answered from the stored list.
    await CoreUtils.ignoreErrors(CoreReportBuilder.invalidateReportsList());
    await CoreUtils.ignoreErrors(this.fetchReports(true)); // if this fails, the old reports stay
    await refresher?.complete();
  }

  private performLogView(): void {
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_reportbuilder_list_reports',
      name: Translate.instant('core.reportbuilder.reports'),
      data: { category: 'reportbuilder' },
      url: '/reportbuilder/index.php',
    });
  }
}
