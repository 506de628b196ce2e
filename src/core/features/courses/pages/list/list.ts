import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { Subscription } from 'rxjs';
import { CoreAnalytics, type CoreAnalyticsData, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { CoreCoursesPageBase } from '../../classes/courses-page';
import { CoreCourses } from '../../services/courses';
import { CoreCoursesHelper } from '../../services/courses-helper';
import type { CoreCoursesCardCourse } from '../../types';

const COURSES_PER_PAGE = 20;

/** A list of courses: the user's own, all courses of the site, or the results of a search. */
@Component({ selector: 'page-core-courses-list', templateUrl: './list.html', standalone: false })
export class CoreCoursesListPage extends CoreCoursesPageBase implements OnInit, OnDestroy {
  showOnlyEnrolled = false;
  searchEnabled = false;
  searchMode = false;
  /** The number of courses that the search has found, on all pages. Undefined until the site has answered. */
  searchTotal?: number;
  courses: CoreCoursesCardCourse[] = [];
  canLoadMore = false;
  /**
   * Whether the courses could not be read. This stays true until they are, as an empty list would look as if there were
   * none.
   */
  loadMoreError = false;
  loaded = false;
  searchText = '';

  private readonly route = inject(ActivatedRoute);
  private paramsSubscription?: Subscription;
  private searchPage = 0;
  /** The whole list, if it comes at once. `courses` has the part of it that is shown. Undefined until it was read. */
  private loadedCourses?: CoreCoursesCardCourse[];
  /** The ids of the courses that were requested for each page. */
  private loadedIds: string[] = [];
  /** Number of the current list. Answers for earlier lists are ignored. */
  private currentList = 0;

  private readonly logListView = CoreTime.once(() =>
    this.showOnlyEnrolled
      ? logView('core_enrol_get_users_courses', 'core.courses.mycourses', '/my/courses.php')
      : logView('core_course_get_courses_by_field', 'core.courses.availablecourses', '/course/index.php'),
  );
  private logSearch = (): void => undefined;

  ngOnInit(): void {
    this.searchEnabled = !CoreCourses.isSearchCoursesDisabledInSite();
    // When a link leads to another list, this page stays and only its parameters change.
    this.paramsSubscription = CoreNavigator.watchParams(this.route).subscribe((params) => {
      const mode = CoreNavigator.getRouteParam('mode', { params }) ?? 'my';
      this.searchMode = mode === 'search' && this.searchEnabled;
      this.showOnlyEnrolled = mode === 'my';
      this.forgetSearch();
      void this.showAnew();
    });
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.paramsSubscription?.unsubscribe();
  }

  async refreshCourses(refresher?: HTMLIonRefresherElement): Promise<void> {
    if (!this.searchMode) {
      await CoreUtils.allPromisesIgnoringErrors([
        this.showOnlyEnrolled ? CoreCourses.invalidateUserCourses() : CoreCourses.invalidateCoursesByField(),
        ...this.loadedIds.map((ids) => CoreCourses.invalidateCoursesByField('ids', ids)),
      ]);
    }
    await this.fetchCourses();
    await refresher?.complete();
  }

  async search(text: string): Promise<void> {
    this.searchMode = true;
    this.searchText = text;
    this.courses = [];
    this.searchTotal = undefined;
    this.loadMoreError = false;
    this.logSearch = CoreTime.once(() => {
      if (this.searchMode) {
        const url = `/course/search.php?search=${text}`;
        logView('core_course_search_courses', 'core.courses.availablecourses', url, { search: text });
      }
    });

    const loading = await CoreDomUtils.showModalLoading('core.searching', true);
    try {
      await this.fetchCourses();
    } finally {
      await loading.dismiss();
    }
  }

  async clearSearch(): Promise<void> {
    this.searchMode = false;
    this.forgetSearch();
    await this.showAnew();
  }

  async toggleEnrolled(): Promise<void> {
    await this.showAnew();
  }

  /** @param complete Called when the courses were read, or could not be. */
  async loadMoreCourses(complete: () => void): Promise<void> {
    await (this.searchMode ? this.searchCourses() : this.loadCourses());
    complete();
  }

  protected override reload(): Promise<void> {
    return this.fetchCourses();
  }

  protected override siteUpdated(): void {
    super.siteUpdated();
    this.searchEnabled = !CoreCourses.isSearchCoursesDisabledInSite();
    if (this.searchEnabled || !this.searchMode) return;
    this.searchMode = false;
    void this.fetchCourses();
  }

  private forgetSearch(): void {
    this.searchText = '';
    this.searchTotal = undefined;
  }

  private async showAnew(): Promise<void> {
    this.loaded = false;
    this.courses = [];
    await this.fetchCourses();
  }

  private async fetchCourses(): Promise<void> {
    const list = ++this.currentList;
    // until the new list has loaded
    this.canLoadMore = false;
    this.loadMoreError &&= !this.courses.length;
    if (!this.searchMode) {
      this.loadedCourses = undefined;
      await this.loadCourses();
    } else if (this.searchText) {
      this.searchPage = 0;
      await this.searchCourses();
    }
    if (list === this.currentList) this.loaded = true;
  }

  private async loadCourses(): Promise<void> {
    const list = this.currentList;
    try {
      const allCourses = this.loadedCourses ?? (await this.readWholeList());
      if (list !== this.currentList) return;
      if (!this.loadedCourses) {
        this.loadedCourses = allCourses;
        this.loadedIds = [];
        this.courses = [];
      }

      const start = this.courses.length;
      const page = allCourses.slice(start, start + COURSES_PER_PAGE);
      const ids = page.map(({ id }) => id).join(',');
      await CoreCoursesHelper.loadCoursesExtraInfo(page, true);
      // the list has changed, or the page was requested twice
      if (list !== this.currentList || start !== this.courses.length) return;
      if (ids) this.loadedIds.push(ids);
      this.courses = [...this.courses, ...page];
      this.canLoadMore = this.courses.length < allCourses.length;
      this.loadMoreError = false;
      this.logListView();
    } catch (error) {
      this.fail(list, error, 'core.courses.errorloadcourses');
    }
  }

  private async readWholeList(): Promise<CoreCoursesCardCourse[]> {
    if (this.showOnlyEnrolled) return CoreCourses.getUserCourses();
    const siteHomeId = CoreSites.getCurrentSiteHomeId();
    return (await CoreCourses.getCoursesByField()).filter(({ id }) => id !== siteHomeId);
  }

  private async searchCourses(): Promise<void> {
    const list = this.currentList;
    try {
      const { total, courses } = await CoreCourses.search(
        this.searchText,
        this.searchPage,
        undefined,
        this.showOnlyEnrolled,
      );
      if (list !== this.currentList) return;
      this.courses = this.searchPage ? [...this.courses, ...courses] : courses;
      this.searchPage++;
      this.searchTotal = total;
      // the total may include courses that the user can't see
      this.canLoadMore = courses.length > 0 && this.courses.length < total;
      this.loadMoreError = false;
      this.logSearch();
    } catch (error) {
      this.fail(list, error, 'core.courses.errorsearching');
    }
  }

  private fail(list: number, error: unknown, defaultKey: string): void {
    if (list !== this.currentList) return;
    this.loadMoreError = true;
    this.showError(error, defaultKey);
  }
}

function logView(ws: string, nameKey: string, url: string, data?: CoreAnalyticsData): void {
  const name = Translate.instant(nameKey);
  void CoreAnalytics.logEvent({
    type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
    ws,
    name,
    data: { category: 'course', ...data },
    url,
  });
}
