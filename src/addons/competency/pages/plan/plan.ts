/*
 * Shows one learning plan with its competencies and lets the user swipe to neighbouring plans. The
 * constructor builds two managers from the route: one lists the competencies of the plan, the
 * other moves through the plans of a user. The plan and its owner are read from the source of the
 * first, so they appear once its reload has filled it. Swiping starts after the first load has
 * ended, and both managers are destroyed with the page.
 */
import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreListItemsManager } from '@/core/classes/items-management/list-items-manager';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreSwipeNavigationItemsManager } from '@/core/classes/items-management/swipe-navigation-items-manager';
import type { CoreRefresher } from '@/core/components/load-error/types';
import type { CoreUserProfile } from '@/core/features/user/services/user';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreTime } from '@/core/singletons/time';
import { AddonCompetencyPlanCompetenciesSource } from '../../classes/plan-competencies-source';
import { AddonCompetencyPlansSource } from '../../classes/plans-source';
import type { AddonCompetencyDataForPlanPage, AddonCompetencyDataForPlanPageCompetency } from '../../types';

/** A learning plan. A swipe leads to the next one of the list that it was opened from. */
@Component({
  selector: 'page-addon-competency-plan',
  templateUrl: './plan.html',
  styleUrl: '../../details.scss',
  standalone: false,
})
export class AddonCompetencyPlanPage implements OnInit, OnDestroy {
  plans?: CoreSwipeNavigationItemsManager;
  competencies?: CoreListItemsManager<AddonCompetencyDataForPlanPageCompetency, AddonCompetencyPlanCompetenciesSource>;
  /** Whether the first load has ended, with a plan or without. */
  loaded = false;

  private readonly logView = CoreTime.once(() => this.performLogView());

  constructor() {
    const route = inject(ActivatedRoute);
    try {
      // Read before anything is built: if this throws, neither manager is set, and the catch block
      // shows the error and goes back.
      const planId = CoreNavigator.getRequiredRouteNumberParam('planId', { route });
      // Optional, unlike the plan id: a route without a user does not stop the page from opening.
      const userId = CoreNavigator.getRouteNumberParam('userId', { route });
      this.competencies = new CoreListItemsManager(
        CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonCompetencyPlanCompetenciesSource, [planId]),
        AddonCompetencyPlanPage,
      );
      this.plans = new CoreSwipeNavigationItemsManager(
        CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonCompetencyPlansSource, [userId]),
      );
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
    }
  }

  get plan(): AddonCompetencyDataForPlanPage | undefined {
    return this.competencies?.getSource().plan;
  }

  /** Whose plan it is, if not the user's own. */
  get user(): CoreUserProfile | undefined {
    return this.competencies?.getSource().user;
  }

  async ngOnInit(): Promise<void> {
    // Without managers the page is already on its way back. Returning here leaves loaded false and
    // logs nothing.
    if (!this.competencies) return;
    await this.fetchLearningPlan();
    this.loaded = true;
    // Runs after a failed load as well, because the fetch catches its errors, so a plan that can't
    // be shown does not block swiping to another.
    await this.plans?.start();
  }

  ngOnDestroy(): void {
    this.plans?.destroy();
    this.competencies?.destroy();
  }

  async refreshLearningPlan(refresher?: CoreRefresher): Promise<void> {
    // Comes before the fetch, so that the reload does not bring back the stored answer.
    await this.competencies?.getSource().invalidateCache();
    await this.fetchLearningPlan();
    void refresher?.complete();
  }

  private async fetchLearningPlan(): Promise<void> {
    try {
      await this.competencies?.reload();
      // Follows the reload because the log entry takes the id and name from the loaded plan; a
      // failed reload skips it.
      this.logView();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error getting learning plan data.');
    }
  }

  private performLogView(): void {
    // Covers a source that holds no plan, where there is neither id nor name to log. The loaded
    // data wraps the plan itself, hence plan.plan below.
    if (!this.plan) return;
    const { id, name } = this.plan.plan;
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'tool_lp_data_for_plan_page',
      name,
      data: { category: 'competency', planid: id },
      url: `/admin/tool/lp/plan.php?id=${id}`,
    });
  }
}
