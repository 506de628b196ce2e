/*
 * Lists the learning plans of one user beside a split view. The user comes from the route
 * parameters, and a change of these swaps the source of the list manager and shows the plans
 * again, while the page and its manager stay. Both the first display and a swap load first and
 * then start the manager; a refresh only loads. Load errors end in the shared fetch, which decides
 * whether an earlier list may stay on screen.
 */
import { type AfterViewInit, Component, inject, type OnDestroy, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { skip, type Subscription } from 'rxjs';
import { CoreListItemsManager } from '@/core/classes/items-management/list-items-manager';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import type { CoreRouteParamOptions } from '@/core/services/navigator/types';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { AddonCompetencyPlansSource, type AddonCompetencyPlanToDisplay } from '../../classes/plans-source';

/** The learning plans of somebody. */
@Component({ selector: 'page-addon-competency-planlist', templateUrl: './plan-list.html', standalone: false })
export class AddonCompetencyPlanListPage implements AfterViewInit, OnDestroy {
  /**
   * Must stay above plans: fields are initialised in the order they are written, and the
   * initialiser of plans reads the route.
   */
  private readonly route = inject(ActivatedRoute);

  readonly plans = new CoreListItemsManager<AddonCompetencyPlanToDisplay, AddonCompetencyPlansSource>(
    findSource({ route: this.route }),
    AddonCompetencyPlanListPage,
  );

  /** Whether there is no list, because it could not be loaded. */
  loadFailed = false;

  @ViewChild(CoreSplitViewComponent) private splitView!: CoreSplitViewComponent;

  private paramsSubscription?: Subscription;

  /**
   * The user id is read from the source when the view is logged, not when this field is set.
   */
  private readonly logView = CoreTime.once(
    () =>
      void CoreAnalytics.logEvent({
        type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
        ws: 'tool_lp_data_for_plans_page',
        name: Translate.instant('addon.competency.userplans'),
        data: { userid: this.plans.getSource().USER_ID },
        url: `/admin/tool/lp/plans.php?userid=${this.plans.getSource().USER_ID}`,
      }),
  );

  /**
   * Loading starts here and not in ngOnInit because showPlans hands over the split view, a view
   * child that may be unset before the view is ready.
   */
  async ngAfterViewInit(): Promise<void> {
    // the router keeps this page when the plans of somebody else are opened, and only changes its parameters
    this.paramsSubscription = CoreNavigator.watchParams(this.route)
      .pipe(skip(1))
      .subscribe((params) => {
        // The source has to be replaced first, since showPlans loads through whatever source the
        // manager holds.
        this.plans.setSource(findSource({ params }));
        void this.showPlans();
      });
    // Shows the plans for the parameters the page was opened with; skip(1) drops the first
    // emission, so these are not loaded twice.
    await this.showPlans();
  }

  ngOnDestroy(): void {
    this.paramsSubscription?.unsubscribe();
    this.plans.destroy();
  }

  async refreshLearningPlans(refresher?: CoreRefresher): Promise<void> {
    // if this fails, the stored ones are shown again
    await CoreUtils.ignoreErrors(this.plans.getSource().invalidateCache());
    // Marked even if the invalidation failed, and before the load, so that the load does not take
    // the present list as up to date.
    this.plans.getSource().setDirty(true);
    await this.fetchLearningPlans();
    void refresher?.complete();
  }

  private async showPlans(): Promise<void> {
    await this.fetchLearningPlans();
    await this.plans.start(this.splitView);
  }

  private async fetchLearningPlans(): Promise<void> {
    try {
      await this.plans.load();
      this.loadFailed = false;
      this.logView();
    } catch (error) {
      // A failed refresh of a list that was loaded before leaves this false, so the old plans stay
      // visible beneath the error message.
      this.loadFailed = !this.plans.loaded;
      void CoreDomUtils.showErrorModalDefault(error, 'Error getting learning plans data.');
    }
  }
}

/**
 * A missing userId, or 0, falls back to the current user before the tracker is asked, so the
 * source is looked up with a real id.
 */
function findSource(options: CoreRouteParamOptions): AddonCompetencyPlansSource {
  const userId = CoreNavigator.getRouteNumberParam('userId', options) || CoreSites.getCurrentSiteUserId();
  return CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonCompetencyPlansSource, [userId]);
}
