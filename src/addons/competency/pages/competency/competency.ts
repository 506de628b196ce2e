/*
 * Shows how a user stands in one competency of a plan or a course. The source made from the route
 * holds the list, and the swipe manager knows which item is selected; the requests take their id
 * from that item, so the list has to be loaded and the manager started first. Two fetchers, one
 * for each kind of source, set the rating and context and return a summary, which then gets its
 * display texts and is logged once. A refresh invalidates the stored data and takes the same path.
 * If the constructor fails, there is no manager and ngOnInit does nothing.
 */
import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreRefresher } from '@/core/components/load-error/types';
import type { CoreUserBasicData } from '@/core/features/user/services/user-delegate';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { type AddonCompetencyCompetenciesSource, getCompetenciesSource } from '../../classes/competencies-source';
import { AddonCompetencyCompetenciesSwipeManager } from '../../classes/competencies-swipe-manager';
import type { AddonCompetencyCourseCompetenciesSource } from '../../classes/course-competencies-source';
import { AddonCompetencyPlanCompetenciesSource } from '../../classes/plan-competencies-source';
import { ADDON_COMPETENCY_SUMMARY_PAGE } from '../../constants';
import {
  AddonCompetency,
  type AddonCompetencyCourseModule,
  type AddonCompetencyEvidence,
  type AddonCompetencyUserCompetency,
  type AddonCompetencyUserCompetencySummary,
} from '../../services/competency';
import { AddonCompetencyHelper } from '../../services/competency-helper';
import { logViewInCourse, logViewInPlan } from './view-log';

/** How well somebody masters a competency, and why. A swipe leads to the next one of the plan or course. */
@Component({
  selector: 'page-addon-competency-competency',
  templateUrl: './competency.html',
  styleUrls: ['../../details.scss', '../../components/links.scss', './competency.scss'],
  standalone: false,
})
export class AddonCompetencyCompetencyPage implements OnInit, OnDestroy {
  competencies?: AddonCompetencyCompetenciesSwipeManager;
  /** Whether the first load has ended, with a competency or without. */
  competencyLoaded = false;
  /**
   * The whole summary with the texts from toDisplay. It is assigned only on success, so a failed
   * refresh leaves the last one on the page.
   */
  competency?: AddonCompetencyUserCompetencySummary;
  /** Whose competency it is, if not the user's own. */
  user?: CoreUserBasicData;
  /** The rating that counts here. */
  userCompetency?: AddonCompetencyUserCompetency;
  /** Only in a plan. */
  planStatus?: number;
  /** Only in a course. */
  coursemodules?: AddonCompetencyCourseModule[];
  /**
   * Handed on by openCompetencySummary, so that the summary page doesn't have to work out a
   * context itself.
   */
  contextLevel?: 'user' | 'course';
  contextInstanceId?: number;

  private source?: AddonCompetencyCompetenciesSource;
  private readonly logView = CoreTime.once(() => this.performLogView());

  constructor() {
    try {
      const route = inject(ActivatedRoute);
      this.source = getCompetenciesSource(route);
      // Called only for its check: without a usable id the code goes to the catch. The id itself
      // is later read from the selected item.
      CoreNavigator.getRequiredRouteNumberParam('competencyId', { route });
      this.competencies = new AddonCompetencyCompetenciesSwipeManager(this.source, route);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
    }
  }

  /** Absent in a plan. */
  get courseId(): number | undefined {
    // A plan source has no COURSE_ID, so this test tells the two kinds apart and narrows the type
    // as well.
    return this.source && 'COURSE_ID' in this.source ? this.source.COURSE_ID : undefined;
  }

  async ngOnInit(): Promise<void> {
    if (!this.competencies) return;
    await this.fetchCompetency();
    // Reached after errors too, as fetchCompetency shows them and doesn't rethrow.
    this.competencyLoaded = true;
  }

  ngOnDestroy(): void {
    this.competencies?.destroy();
  }

  async refreshCompetency(refresher?: CoreRefresher): Promise<void> {
    await CoreUtils.ignoreErrors(this.invalidateCompetency()); // if this fails, the stored one is shown again
    await this.fetchCompetency();
    void refresher?.complete();
  }

  openCompetencySummary(competencyId: number): void {
    const { contextLevel, contextInstanceId } = this;
    // Replaces the last segment: from learning-plans/2/competencies/31, competency 30 gives
    // learning-plans/2/competencies/30/summary.
    void CoreNavigator.navigate(`../${competencyId}/${ADDON_COMPETENCY_SUMMARY_PAGE}`, {
      params: { contextLevel, contextInstanceId },
    });
  }

  private async fetchCompetency(): Promise<void> {
    const { source } = this;
    if (!source) return;
    try {
      // the list was not loaded yet, or could not be loaded
      if (!this.competencies?.getSelectedItem()) {
        // The list must be there before start, which selects an item from it. Without a selected
        // item requireCompetencyId would throw below.
        await source.reload();
        await this.competencies?.start();
      }
      // Besides returning the summary, either method sets the rating, the context and the fields
      // that exist only for its kind of source.
      const summary = await (source instanceof AddonCompetencyPlanCompetenciesSource
        ? this.fetchCompetencySummaryFromPlan(source)
        : this.fetchCompetencySummaryFromCourse(source));
      if (summary.user.id !== CoreSites.getCurrentSiteUserId()) this.user = summary.user;
      this.competency = toDisplay(summary);
      // Must follow the assignment above, because performLogView gives up without a competency and
      // once would not let it run again.
      this.logView();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error getting competency data.');
    }
  }

  private async fetchCompetencySummaryFromPlan(
    source: AddonCompetencyPlanCompetenciesSource,
  ): Promise<AddonCompetencyUserCompetencySummary> {
    const { usercompetencysummary: summary, plan } = await AddonCompetency.getCompetencyInPlan(
      source.PLAN_ID,
      this.requireCompetencyId(),
    );
    this.planStatus = plan.status;
    this.contextLevel = 'user';
    // The owner of the plan as the source knows him, or else the user that the summary names.
    this.contextInstanceId = source.user?.id ?? summary.user.id;
    // The rating kept with the plan wins. If it says not proficient and the general rating has
    // since become proficient, the page still shows not proficient.
    this.userCompetency = summary.usercompetencyplan ?? summary.usercompetency;
    return summary;
  }

  private async fetchCompetencySummaryFromCourse(
    source: AddonCompetencyCourseCompetenciesSource,
  ): Promise<AddonCompetencyUserCompetencySummary> {
    const { COURSE_ID: courseId, USER_ID: userId } = source;
    const { usercompetencysummary: summary, coursemodules } = await AddonCompetency.getCompetencyInCourse(
      courseId,
      this.requireCompetencyId(),
      userId,
    );
    this.coursemodules = coursemodules;
    this.contextLevel = 'course';
    this.contextInstanceId = courseId;
    // The rating within this course comes first; the general one is used only if the course has
    // none.
    this.userCompetency = summary.usercompetencycourse ?? summary.usercompetency;
    return summary;
  }

  private async invalidateCompetency(): Promise<void> {
    const { source } = this;
    // With an id, only the data of this competency is invalidated. Without one the whole list is,
    // and fetchCompetency then reloads it, as nothing is selected.
    const competencyId = this.competencies?.getSelectedItem()?.competency.id;
    // the competency may have been added after the list was read
    if (!competencyId) await source?.invalidateCache();
    else if (source instanceof AddonCompetencyPlanCompetenciesSource)
      await AddonCompetency.invalidateCompetencyInPlan(source.PLAN_ID, competencyId);
    else if (source) await AddonCompetency.invalidateCompetencyInCourse(source.COURSE_ID, competencyId, source.USER_ID);
  }

  private requireCompetencyId(): number {
    const item = this.competencies?.getSelectedItem();
    // Happens when the list was loaded but has no item for this route. fetchCompetency catches it
    // and shows an error.
    if (!item) throw new CoreError('Failed to get competency id from selected item');
    return item.competency.id;
  }

  private performLogView(): void {
    const { source, competency, planStatus } = this;
    if (!source || !competency) return;
    // The levels are the user's summary, the summary of the competency in it, and the competency
    // itself.
    const { id, shortname } = competency.competency.competency;
    // The plan status goes along because logViewInPlan decides by it whether to log at all and
    // under which name.
    void (source instanceof AddonCompetencyPlanCompetenciesSource
      ? logViewInPlan(source, id, shortname, planStatus)
      : logViewInCourse(source, id, shortname));
  }
}

/** Adds texts for what the site only names by keys. */
function toDisplay(summary: AddonCompetencyUserCompetencySummary): AddonCompetencyUserCompetencySummary {
  const { usercompetency, evidence } = summary;
  const describe = ({ descidentifier, desca, description }: AddonCompetencyEvidence): string => {
    // The translation service returns the key itself when it has no text, and the comparison below
    // relies on that. An unknown descidentifier such as "evidence_x" yields
    // "addon.competency.evidence_x" again, so the site's own description is used. Otherwise desca
    // fills the placeholder of the text.
    const key = `addon.competency.${descidentifier}`;
    const text = Translate.instant(key, { $a: desca });
    // there is no text for it: newer sites know reasons that the app doesn't
    return text === key ? description : text;
  };
  // Builds new objects and leaves the given summary as it was, so userCompetency, set earlier,
  // still refers to the rating as it was received. A missing usercompetency stays missing, and a
  // missing status counts as 0.
  return {
    ...summary,
    usercompetency: usercompetency && {
      ...usercompetency,
      statusname: AddonCompetencyHelper.getCompetencyStatusName(usercompetency.status ?? 0),
    },
    evidence: evidence.map((entry) => ({ ...entry, description: describe(entry) })),
  };
}
