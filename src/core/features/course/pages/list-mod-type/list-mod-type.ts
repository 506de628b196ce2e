/*
 * Shows the activities of a course that match `modName`, or its resources, section by section. The
 * query parameters start the work: `open` reads them into fields, `fetchData` filters the sections
 * with `isListed` and adds handler data, and `showMoreActivities` then reveals a first batch.
 * Scrolling only moves the index of the last shown section, without another request. A refresh
 * invalidates the sections and runs `fetchData` again, so the list starts over with its first
 * batch.
 */
import { Component, DestroyRef, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute, type Params } from '@angular/router';
import type { Subscription } from 'rxjs';
import { CoreConstants } from '@/core/constants';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { CoreTime } from '@/core/singletons/time';
import { CoreCourse } from '../../services/course';
import { CoreCourseHelper } from '../../services/course-helper';
import { CoreCourseModuleDelegate } from '../../services/course-module-delegate';
import type { CoreCourseModuleData, CoreCourseSection } from '../../types';

/** The value of `modName` for the list of all resources. */
const RESOURCES = 'resources';

/** The smallest number of activities that are added when the user scrolls down. */
const PAGE_LENGTH = 10;

/** All activities of one type in a course, or all resources. */
@Component({
  selector: 'page-core-course-list-mod-type',
  templateUrl: './list-mod-type.html',
  styles: 'core-course-module { display: block; margin: 0 16px 12px; }',
  standalone: false,
})
export class CoreCourseListModTypePage implements OnInit, OnDestroy {
  title = '';
  courseId = 0;
  modName = '';
  /** The sections, with only those activities that are in this list. */
  sections: CoreCourseSection[] = [];
  /**
   * Sections up to and including this index are shown. It is -1 before the first batch, so that
   * the increment in `showMoreActivities` starts with section 0.
   */
  lastShownSectionIndex = -1;
  canLoadMore = false;
  loaded = false;

  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);
  private paramsSubscription?: Subscription;
  /**
   * Wrapped in `once` because `fetchData` calls it after each successful fetch, refreshes
   * included. The fields are read when it is called, so `open` must have set them by then. For
   * quizzes in course 5 the URL is `/mod/quiz/index.php?id=5`.
   */
  private readonly logView = CoreTime.once(() =>
    CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_course_get_contents',
      name: this.title,
      data: { category: this.modName },
      url: `${this.modName === RESOURCES ? '/course/resources.php' : `/mod/${this.modName}/index.php`}?id=${this.courseId}`,
    }),
  );

  ngOnInit(): void {
    // When a link leads to another list of the same course, this page stays and only its parameters change.
    this.paramsSubscription = this.route.queryParams.subscribe((params) => {
      // The first parameters always open a list, as `modName` is still empty. Later ones do so
      // only with another `modName`; a change of the title alone loads nothing.
      if (!this.modName || (params['modName'] && params['modName'] !== this.modName)) void this.open(params);
    });
  }

  ngOnDestroy(): void {
    this.paramsSubscription?.unsubscribe();
  }

  /** @param complete Called when the activities are there. */
  showMoreActivities(complete?: () => void): void {
    // Sections are added whole, so a batch can exceed the page length. With 4, 5, 8 and 2
    // activities the count goes 4, 9, 17 and stops at index 2, which leaves one section for the
    // next call.
    let count = 0;
    while (count < PAGE_LENGTH && this.lastShownSectionIndex < this.sections.length - 1) {
      count += this.sections[++this.lastShownSectionIndex].modules.length;
    }
    this.canLoadMore = this.lastShownSectionIndex < this.sections.length - 1;
    complete?.();
  }

  async refreshData(refresher?: HTMLIonRefresherElement): Promise<void> {
    // If invalidating fails, the sections are still requested.
    await CoreUtils.ignoreErrors(CoreCourse.invalidateSections(this.courseId));
    await this.fetchData();
    await refresher?.complete();
  }

  private async open(params: Params): Promise<void> {
    try {
      this.title = CoreNavigator.getRouteParam('title', { params }) ?? '';
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route: this.route });
      this.modName = CoreNavigator.getRequiredRouteParam('modName', { params });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }
    this.loaded = false;
    // Dropped before the fetch, so that a failure leaves an empty list and not the activities of
    // the previous type under the new title.
    this.sections = [];
    await this.fetchData();
    this.loaded = true;
  }

  private async fetchData(): Promise<void> {
    try {
      const all = await CoreCourse.getSections(this.courseId, false, true);
      // Shared by the sections of one fetch and created anew for the next.
      const archetypes = new Map<string, unknown>();
      const sections = all
        .filter(({ hiddenbynumsections }) => !hiddenbynumsections)
        .map((section) => ({
          ...section,
          modules: section.modules.filter((module) => this.isListed(module, section, archetypes)),
        }))
        .filter(({ modules }) => modules.length);
      ({ sections: this.sections } = await CoreCourseHelper.addHandlerDataForModules(sections, this.courseId));
      this.lastShownSectionIndex = -1;
      this.showMoreActivities();
      this.logView();
    } catch (error) {
      if (!this.destroyRef.destroyed) void CoreDomUtils.showErrorModalDefault(error, 'Error getting data');
    }
  }

  /** @param archetypes Whether types of activities are resources, as far as that is known already. */
  private isListed(
    module: CoreCourseModuleData,
    section: CoreCourseSection,
    archetypes: Map<string, unknown>,
  ): boolean {
    const { modname } = module;
    if (!CoreCourseHelper.canUserViewModule(module, section) || !CoreCourse.moduleHasView(module)) return false;
    // Only an explicit 0 excludes the activity; a missing value counts as visible.
    if (module.visibleoncoursepage === 0) return false;
    if (this.modName !== RESOURCES) return modname === this.modName;

    if (!archetypes.has(modname)) {
      const { FEATURE_MOD_ARCHETYPE, MOD_ARCHETYPE_OTHER } = CoreConstants;
      // Types that give no answer count as "other", so they don't appear among the resources.
      archetypes.set(
        modname,
        CoreCourseModuleDelegate.supportsFeature<number>(modname, FEATURE_MOD_ARCHETYPE, MOD_ARCHETYPE_OTHER),
      );
    }
    return archetypes.get(modname) === CoreConstants.MOD_ARCHETYPE_RESOURCE;
  }
}
