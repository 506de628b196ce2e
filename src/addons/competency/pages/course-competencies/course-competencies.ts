/*
 * Shows the competencies of one course as a list and opens the summary of a chosen one. The
 * constructor finds the source for the route and wraps it in a list manager, and the getters read
 * the course data, the course id and the user straight from that source, so the page holds no copy
 * that could go stale. The first load and a refresh share one fetch, which reports its own errors
 * and logs the view after a success. If no source can be had, the manager stays undefined, which
 * is why the other members reach it through optional chaining.
 */
import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreListItemsManager } from '@/core/classes/items-management/list-items-manager';
import type { CoreRefresher } from '@/core/components/load-error/types';
import type { CoreUserProfile } from '@/core/features/user/services/user';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { getCourseCompetenciesSource } from '../../classes/competencies-source';
import type { AddonCompetencyCourseCompetenciesSource } from '../../classes/course-competencies-source';
import { ADDON_COMPETENCY_SUMMARY_PAGE } from '../../constants';
import type {
  AddonCompetencyDataForCourseCompetenciesPage,
  AddonCompetencyDataForCourseCompetenciesPageCompetency,
} from '../../types';

/** What a course is about, and how well the user or a participant masters it. */
@Component({
  selector: 'page-addon-competency-coursecompetencies',
  templateUrl: './course-competencies.html',
  styleUrls: ['../../details.scss', '../../components/links.scss', './course-competencies.scss'],
  standalone: false,
})
export class AddonCompetencyCourseCompetenciesPage implements OnInit, OnDestroy {
  competencies?: CoreListItemsManager<
    AddonCompetencyDataForCourseCompetenciesPageCompetency,
    AddonCompetencyCourseCompetenciesSource
  >;
  /** Whether the first load has ended, with competencies or without. */
  loaded = false;

  /**
   * Kept in a once wrapper because the fetch calls it after each successful load, refreshes
   * included.
   */
  private readonly logView = CoreTime.once(() => this.performLogView());

  constructor() {
    // inject() works only while the page is being constructed, so the route has to be read here
    // and not in ngOnInit.
    try {
      this.competencies = new CoreListItemsManager(
        getCourseCompetenciesSource(inject(ActivatedRoute)),
        AddonCompetencyCourseCompetenciesPage,
      );
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
    }
  }

  get courseCompetencies(): AddonCompetencyDataForCourseCompetenciesPage | undefined {
    return this.competencies?.getSource().courseCompetencies;
  }

  get courseId(): number | undefined {
    return this.competencies?.getSource().COURSE_ID;
  }

  /** Whose ratings are shown, if not the user's own. */
  get user(): CoreUserProfile | undefined {
    return this.competencies?.getSource().user;
  }

  /**
   * Needs both the right to manage and a count above zero: a manager with a count of 2 gives true,
   * with 0 false. Before the first load there are no statistics, and the fallbacks make the result
   * false.
   */
  get showLeastProficientCompetencies(): boolean {
    const { canmanagecoursecompetencies, leastproficientcount = 0 } = this.courseCompetencies?.statistics ?? {};
    return !!canmanagecoursecompetencies && leastproficientcount > 0;
  }

  /**
   * The fetch catches what the reload throws, so loaded turns true after a failure too.
   */
  async ngOnInit(): Promise<void> {
    await this.fetchCourseCompetencies();
    this.loaded = true;
  }

  ngOnDestroy(): void {
    this.competencies?.destroy();
  }

  async refreshCourseCompetencies(refresher?: CoreRefresher): Promise<void> {
    // Stored answers have to be invalidated before the reload, which could otherwise be served
    // from them.
    await this.competencies?.getSource().invalidateCache();
    await this.fetchCourseCompetencies();
    void refresher?.complete();
  }

  /**
   * The path is relative to this page: competency 7 leads to ./7/ followed by the summary page.
   */
  openCompetencySummary(competencyId: number): void {
    void CoreNavigator.navigate(`./${competencyId}/${ADDON_COMPETENCY_SUMMARY_PAGE}`, {
      params: { contextLevel: 'course', contextInstanceId: this.courseId },
    });
  }

  private async fetchCourseCompetencies(): Promise<void> {
    try {
      await this.competencies?.reload();
      this.logView();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error getting course competencies data.');
    }
  }

  private performLogView(): void {
    const { COURSE_ID: courseid = 0, USER_ID: userId } = this.competencies?.getSource() ?? {};
    // Looking at somebody else's ratings is not logged. A missing USER_ID stands for the current
    // user and passes.
    if (userId && userId !== CoreSites.getCurrentSiteUserId()) return;
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'tool_lp_data_for_course_competencies_page',
      name: Translate.instant('addon.competency.coursecompetencies'),
      data: { category: 'competency', courseid },
      url: `/admin/tool/lp/coursecompetencies.php?courseid=${courseid}`,
    });
  }
}
