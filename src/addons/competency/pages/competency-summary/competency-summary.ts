/*
 * Shows the description of a single competency. The id comes from the route and is required, while
 * the context of the texts is optional there and otherwise taken from the fetched data. The first
 * load and a refresh share one fetch, which catches its own errors. Related competencies open in
 * the same kind of page, with the context passed along.
 */
import { Component, inject, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { CoreTime } from '@/core/singletons/time';
import { ADDON_COMPETENCY_SUMMARY_PAGE } from '../../constants';
import { AddonCompetency, type AddonCompetencySummary } from '../../services/competency';

/** What a competency is, whoever masters it. */
@Component({
  selector: 'page-addon-competency-competency-summary',
  templateUrl: './competency-summary.html',
  styleUrl: '../../details.scss',
  standalone: false,
})
export class AddonCompetencyCompetencySummaryPage implements OnInit {
  competencyId!: number;
  /** What the texts belong to. */
  contextLevel?: string;
  contextInstanceId?: number;
  competency?: AddonCompetencySummary;
  /**
   * Becomes true after a failed first load too, because fetchCompetency doesn't rethrow. It stays
   * false only when the route has no usable id.
   */
  competencyLoaded = false;

  private readonly route = inject(ActivatedRoute);
  /**
   * Only the first successful load logs a view; later refreshes don't.
   */
  private readonly logView = CoreTime.once((name: string) => this.performLogView(name));

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.competencyId = CoreNavigator.getRequiredRouteNumberParam('competencyId', { route });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      // Without an id there is nothing to fetch, and the page is already being left.
      return;
    }
    this.contextLevel = CoreNavigator.getRouteParam('contextLevel', { route });
    this.contextInstanceId = CoreNavigator.getRouteNumberParam('contextInstanceId', { route });
    await this.fetchCompetency();
    this.competencyLoaded = true;
  }

  async refreshCompetency(refresher?: CoreRefresher): Promise<void> {
    // An error here must not end the refresh, or the refresher would never be told to complete.
    await CoreUtils.ignoreErrors(AddonCompetency.invalidateCompetencySummary(this.competencyId));
    await this.fetchCompetency();
    void refresher?.complete();
  }

  /** Opens the summary of another competency on top of this page. */
  openCompetencySummary(competencyId: number): void {
    const { contextLevel, contextInstanceId } = this;
    // Two segments up leave the id and the summary part: from 12/summary, competency 13 gives
    // 13/summary.
    void CoreNavigator.navigate(`../../${competencyId}/${ADDON_COMPETENCY_SUMMARY_PAGE}`, {
      params: { contextLevel, contextInstanceId },
    });
  }

  private async fetchCompetency(): Promise<void> {
    try {
      const { competency, usercompetency } = await AddonCompetency.getCompetencySummary(this.competencyId);
      // Level and id are replaced together, so they can't come from different places. A level of
      // 'course' without an id becomes 'user' with the id of the rating's user. An id of 0 counts
      // as given, as only undefined is tested.
      if (!this.contextLevel || this.contextInstanceId === undefined) {
        this.contextLevel = 'user';
        this.contextInstanceId = usercompetency?.userid;
      }
      this.competency = competency;
      this.logView(competency.competency.shortname);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error getting competency summary data.');
    }
  }

  private async performLogView(name: string): Promise<void> {
    const { competencyId } = this;
    // the page is shown even if the site can't log the view
    await CoreUtils.ignoreErrors(AddonCompetency.logCompetencyView(competencyId, name));
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_competency_competency_viewed',
      name,
      data: { competencyId, category: 'competency' },
      url: `/admin/tool/lp/user_competency.php?id=${competencyId}`,
    });
  }
}
