/*
 * Runs the list page for the competencies of a plan or of a course. The route decides which source
 * is used, and the code branches only where the two kinds differ, as in title, context and
 * logging. A list manager wraps the source and is started on the split view once the first fetch
 * has ended. A refresh repeats that fetch after invalidating the source. If the source can't be
 * made, the page goes back and both fields stay unset, hence the optional calls.
 */
import { type AfterViewInit, Component, inject, type OnDestroy, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreError } from '@/core/classes/errors/error';
import { CoreListItemsManager } from '@/core/classes/items-management/list-items-manager';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreSplitViewComponent } from '@/core/components/split-view/split-view';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { type AddonCompetencyCompetenciesSource, getCompetenciesSource } from '../../classes/competencies-source';
import { AddonCompetencyPlanCompetenciesSource } from '../../classes/plan-competencies-source';
import type { AddonCompetencyCompetency, AddonCompetencyUserCompetency } from '../../types';

/** A competency of a plan or of a course. Which ratings it has depends on that. */
interface Item {
  competency: AddonCompetencyCompetency;
  usercompetency?: AddonCompetencyUserCompetency;
  /**
   * Takes the place of usercompetency in getRatings whenever it is present.
   */
  usercompetencyplan?: AddonCompetencyUserCompetency;
  /**
   * Shown in addition to the other rating, not instead of it.
   */
  usercompetencycourse?: AddonCompetencyUserCompetency;
}

/** The competencies of a plan or a course, with the open one beside them. */
@Component({
  selector: 'page-addon-competency-competencies',
  templateUrl: './competencies.html',
  styleUrl: '../../details.scss',
  standalone: false,
})
export class AddonCompetencyCompetenciesPage implements AfterViewInit, OnDestroy {
  competencies?: CoreListItemsManager<Item>;
  title = '';
  /**
   * Goes with contextInstanceId: 'user' with the id of the plan's owner, or 'course' with the
   * course id. Both are unset until a load succeeds.
   */
  contextLevel?: 'user' | 'course';
  contextInstanceId?: number;
  /** Whether there is no list, because it could not be loaded. */
  loadFailed = false;

  /**
   * Angular fills this in just before ngAfterViewInit, so the manager can't be started on it any
   * earlier.
   */
  @ViewChild(CoreSplitViewComponent) private splitView!: CoreSplitViewComponent;

  private source?: AddonCompetencyCompetenciesSource;
  /**
   * Wrapped in once, so that a refresh doesn't count as another view.
   */
  private readonly logView = CoreTime.once(() => this.performLogView());

  constructor() {
    try {
      // inject works only in an injection context such as this constructor, so the route can't be
      // fetched later in a lifecycle hook.
      this.source = getCompetenciesSource(inject(ActivatedRoute));
      // Plans and courses have items of different types. That does no harm here, as the source only gets back the items
      // that it has given.
      this.competencies = new CoreListItemsManager(this.source, AddonCompetencyCompetenciesPage);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
    }
  }

  async ngAfterViewInit(): Promise<void> {
    await this.fetchCompetencies();
    await this.competencies?.start(this.splitView);
  }

  ngOnDestroy(): void {
    this.competencies?.destroy();
  }

  /** The ratings that a row shows. Once a plan is completed, the ratings from that moment count. */
  getRatings({ usercompetencyplan, usercompetency, usercompetencycourse }: Item): AddonCompetencyUserCompetency[] {
    // The ?? looks at presence, not at the grade: a plan rating without a gradename still hides a
    // general rating of "Competent", and the filter then drops it, which leaves an empty list.
    return [usercompetencyplan ?? usercompetency, usercompetencycourse].filter(
      (rating) => !!rating?.gradename,
    ) as AddonCompetencyUserCompetency[];
  }

  async refreshCompetencies(refresher?: CoreRefresher): Promise<void> {
    await this.source?.invalidateCache();
    // Has to come before the fetch, as load takes no argument that would ask for fresh items.
    this.source?.setDirty(true);
    await this.fetchCompetencies();
    void refresher?.complete();
  }

  private async fetchCompetencies(): Promise<void> {
    const { source } = this;
    if (!source) return;
    try {
      await source.load();
      if (source instanceof AddonCompetencyPlanCompetenciesSource) {
        // Catches a count of 0 as well as missing plan data. The throw ends in the catch below, so
        // title and context stay as they were and no view is logged.
        if (!source.plan?.competencycount)
          throw new CoreError(Translate.instant('addon.competency.errornocompetenciesfound'));
        this.title = source.plan.plan.name;
        this.contextLevel = 'user';
        this.contextInstanceId = source.plan.plan.userid;
      } else {
        this.title = Translate.instant('addon.competency.coursecompetencies');
        this.contextLevel = 'course';
        this.contextInstanceId = source.COURSE_ID;
      }
      this.loadFailed = false;
      this.logView();
    } catch (error) {
      // An error alone doesn't mean that there is no list, since the checks after load can throw
      // too. So the source is asked.
      this.loadFailed = !source.isLoaded();
      void CoreDomUtils.showErrorModalDefault(error, 'Error getting competencies data.');
    }
  }

  private performLogView(): void {
    const { source, title } = this;
    const type = CoreAnalyticsEventType.VIEW_ITEM_LIST;
    const category = 'competency';
    if (source instanceof AddonCompetencyPlanCompetenciesSource) {
      const planid = source.PLAN_ID;
      void CoreAnalytics.logEvent({
        type,
        ws: 'tool_lp_data_for_plan_page',
        name: title,
        data: { category, planid },
        url: `/admin/tool/lp/plan.php?id=${planid}`,
      });
    } else if (source && (!source.USER_ID || source.USER_ID === CoreSites.getCurrentSiteUserId())) {
      // Reached only for the user's own list, where USER_ID is unset or their own id. Looking at
      // the course competencies of a participant logs nothing.
      const courseid = source.COURSE_ID;
      void CoreAnalytics.logEvent({
        type,
        ws: 'tool_lp_data_for_course_competencies_page',
        name: title,
        data: { category, courseid },
        url: `/admin/tool/lp/coursecompetencies.php?courseid=${courseid}`,
      });
    }
  }
}
