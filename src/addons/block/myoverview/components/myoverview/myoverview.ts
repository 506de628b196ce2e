/*
 * Shows the user's courses as cards or a list, narrowed by one filter and a text search. On init
 * the stored filter, sort and layout are read, then each load runs fetchContent, which gets the
 * courses and the grace period before it settles sorting, layout and filters. Every path to a new
 * selection ends in filterCourses, which derives filteredCourses from allCourses, sorts it and
 * updates the download status. Events about courses either patch the affected course in allCourses
 * and filter again, or reload the content. The isDirty flag links invalidation to the next load,
 * and lastFilterRun lets late answers be dropped.
 */
import { Component, NgModule, type OnChanges, type OnDestroy, type OnInit, type SimpleChanges } from '@angular/core';
import type { CoreLoadWatcher } from '@/core/classes/loads-manager';
import { CoreBlockBaseComponent } from '@/core/features/block/classes/base-block-component';
import { CoreBlockComponentsModule } from '@/core/features/block/components/components.module';
import type { CoreCourseDownloadStatusInfo } from '@/core/features/course/services/course-helper';
import { CoreCoursesComponentsModule } from '@/core/features/courses/components/components.module';
import {
  ACTION_ENROL,
  ACTION_PROGRESS_CHANGED,
  ACTION_STATE_CHANGED,
  ACTION_VIEW,
  EVENT_MY_COURSES_UPDATED,
  STATE_FAVOURITE,
  STATE_HIDDEN,
} from '@/core/features/courses/constants';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreCoursesHelper } from '@/core/features/courses/services/courses-helper';
import type { CoreCoursesEnrolledCourse, CoreCoursesUpdatedPayload } from '@/core/features/courses/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreEvents } from '@/core/singletons/events';
import { readChoice, storeChoice } from '../../../classes/choices';
import { type AddonBlockGracePeriod, readGracePeriod } from '../../../classes/grace-period';
import { invalidateCoursesOfBlock } from '../../../classes/invalidate-courses';
import { coursesHaveMeaningfulChanges, customFilterCoursesHaveMeaningfulChanges } from './changes';
import { AddonBlockMyOverviewDownloads } from './downloads';
import {
  type AddonBlockMyOverviewShownFilters,
  chooseFilter,
  filterCourses,
  getShownFilters,
  searchCourses,
} from './filters';
import { type AddonBlockMyOverviewLayout, getLayouts } from './layouts';

/**
 * The chosen value goes to the courses helper as its sort option and is stored for the site, so
 * renaming a member also affects choices that are already stored.
 */
export type AddonBlockMyOverviewSort = 'fullname' | 'lastaccess' | 'shortname';

/** One value of a field that the site has added to its courses. */
interface CustomFilter {
  name: string;
  value: string;
}

/**
 * A custom filter is selected by its position in customFilters: "custom-0" means the first entry,
 * "custom-2" the third.
 */
const CUSTOM_PREFIX = 'custom-';
/**
 * Keys under which the choices are kept for the site. With a changed key, choices stored earlier
 * are no longer found.
 */
const CHOICES = {
  filter: 'AddonBlockMyOverviewFilter',
  sort: 'AddonBlockMyOverviewSort',
  layout: 'AddonBlockMyOverviewLayout',
};

/** All courses of the user, with a filter and a search. */
@Component({
  selector: 'addon-block-myoverview',
  templateUrl: './myoverview.html',
  styleUrl: './myoverview.scss',
  standalone: false,
})
export class AddonBlockMyOverviewComponent extends CoreBlockBaseComponent implements OnInit, OnChanges, OnDestroy {
  override fetchContentDefaultError = 'Error getting my overview data.';
  /**
   * Holds the courses regardless of filter and search. refreshCourseList changes its items in
   * place, and each filter run starts from it again.
   */
  allCourses: CoreCoursesEnrolledCourse[] = [];
  /** The courses that match the filter and the search. */
  filteredCourses: CoreCoursesEnrolledCourse[] = [];
  /**
   * Tells about allCourses, not filteredCourses, so it stays true when a filter or a search
   * matches nothing.
   */
  hasCourses = false;
  /**
   * The flags in show are only starting values, as loadFilters replaces them once there are
   * courses. timeFilterSelected holds either a built-in filter name or "custom-" with an index
   * into customFilters.
   */
  readonly filters = {
    enabled: false,
    show: {
      allincludinghidden: true,
      all: true,
      past: true,
      inprogress: true,
      future: true,
      favourite: true,
      hidden: true,
      custom: false,
    } as AddonBlockMyOverviewShownFilters,
    timeFilterSelected: 'inprogress',
    customFilters: [] as CustomFilter[],
  };
  /**
   * loadSort sets both flags from the loaded courses. While enabled is false, sortCourses does
   * nothing and the order of the loaded courses stays.
   */
  readonly sort = { shortnameEnabled: false, selected: 'fullname' as AddonBlockMyOverviewSort, enabled: false };
  layout: AddonBlockMyOverviewLayout = 'list';
  isLayoutSwitcherAvailable = false;
  textFilter = '';
  searchEnabled = false;
  downloadCourseEnabled = false;
  downloadCoursesEnabled = false;

  private readonly downloads = new AddonBlockMyOverviewDownloads();
  private readonly currentSite = CoreSites.getRequiredCurrentSite();
  /**
   * Both listen only to events of the site that was current when the block was created, and
   * ngOnDestroy switches them off. Without that, a destroyed block would go on reloading its list.
   */
  private readonly observers = [
    CoreEvents.on(CoreEvents.SITE_UPDATED, () => this.loadSiteFeatures(), this.currentSite.getId()),
    CoreEvents.on(
      EVENT_MY_COURSES_UPDATED,
      (payload) => void this.refreshCourseList(payload),
      this.currentSite.getId(),
    ),
  ];
  /**
   * Zero on both sides until loadGracePeriod has run. Only the built-in filters use it, not the
   * custom ones.
   */
  private gracePeriod: AddonBlockGracePeriod = { after: 0, before: 0 };
  /**
   * The ids of the courses with the chosen custom value. They are kept so that a search among these courses doesn't ask
   * the site again after each letter.
   */
  private customCourseIds?: Set<number>;
  /** Whether the stored courses are known to be old. */
  private isDirty = false;
  /**
   * Number of the latest filterCourses run. A run that had to wait compares its own number with
   * this one before it touches the list.
   */
  private lastFilterRun = 0;

  constructor() {
    super('AddonBlockMyOverviewComponent');
  }

  /** What the button shows that downloads all these courses. A page may also show that button itself. */
  get prefetchCoursesData(): CoreCourseDownloadStatusInfo {
    return this.downloads.status;
  }

  override async ngOnInit(): Promise<void> {
    this.loadSiteFeatures();
    const { currentSite, filters, sort, layout } = this;
    // The choices are in place before the base class initialises, because loading uses them:
    // loadAllCourses passes on the sort order, and filterCourses the filter. The current values
    // serve as defaults. If one read fails, none of the three is assigned and the base class is
    // not initialised.
    [filters.timeFilterSelected, sort.selected, this.layout] = await Promise.all([
      readChoice(currentSite, CHOICES.filter, filters.timeFilterSelected),
      readChoice(currentSite, CHOICES.sort, sort.selected),
      readChoice(currentSite, CHOICES.layout, layout),
    ]);
    await super.ngOnInit();
  }

  /**
   * The page around the block has loaded again, so the block does, too. What it shows stays until then, with what the
   * user has typed.
   */
  override ngOnChanges(changes: SimpleChanges): void {
    super.ngOnChanges(changes);
    // The first change is skipped because the initial load belongs to ngOnInit; reacting to it
    // would load twice.
    if (changes['block'] && !changes['block'].firstChange) void this.loadAgain();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.observers.forEach((observer) => observer.off());
  }

  async doRefresh(refresher?: HTMLIonRefresherElement, done?: () => void): Promise<void> {
    if (!this.loaded) return;
    // The refresher is completed and the callback called only after the reload, so the pull
    // indicator stays as long as the work lasts.
    await this.refreshContent();
    await refresher?.complete();
    done?.();
  }

  override async invalidateContent(): Promise<void> {
    // Set before the wait, so a load that starts meanwhile already prefers the network. Only a
    // fetchContent that runs to its end resets it, so after a failed load the next one prefers the
    // network, too.
    this.isDirty = true;
    await invalidateCoursesOfBlock(
      this.allCourses.map(({ id }) => id),
      () => CoreCourses.invalidateUserCourses(),
    );
  }

  async filterTextChanged(target?: { value?: string | null } | null): Promise<void> {
    // A cleared field may give null or undefined, which both become an empty search text.
    this.textFilter = target?.value ?? '';
    await this.filterCourses();
  }

  async filterOptionsChanged(filter: string): Promise<void> {
    // The ids must go before the new filter runs: getCoursesByCustomField only checks whether
    // there are ids, not which value they belong to, and would show the courses of the previous
    // value.
    this.customCourseIds = undefined;
    this.filters.timeFilterSelected = filter;
    await this.filterCourses();
  }

  /**
   * Runs on a tap and also at the end of each filterCourses. In the second case the order is the
   * selected one already, so nothing is stored, but the new list still has to be sorted.
   */
  sortCourses(sort: AddonBlockMyOverviewSort): void {
    if (!this.sort.enabled) return;
    if (sort !== this.sort.selected) {
      this.sort.selected = sort;
      storeChoice(this.currentSite, CHOICES.sort, sort);
    }
    // Sorting a copy leaves the previous array as it was, and the new reference tells Angular that
    // the list has changed.
    this.filteredCourses = CoreCoursesHelper.filterAndSortCoursesWithOptions([...this.filteredCourses], { sort });
  }

  toggleLayout(layout: AddonBlockMyOverviewLayout): void {
    this.layout = layout;
    storeChoice(this.currentSite, CHOICES.layout, layout);
  }

  async openSearch(): Promise<void> {
    await CoreNavigator.navigateToSitePath('courses/list', { params: { mode: 'search' } });
  }

  /** Downloads the courses that are shown. */
  async prefetchCourses(): Promise<void> {
    try {
      await this.downloads.start(this.filteredCourses);
    } catch (error) {
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'core.course.errordownloadingcourse', true);
    } finally {
      // The status is worked out again after success and failure alike, as some courses may have
      // been downloaded before an error.
      await this.downloads.update(this.filteredCourses);
    }
  }

  protected override async fetchContent(watcher: CoreLoadWatcher): Promise<void> {
    // Both requests can run side by side, but the steps below need their results: loadSort and
    // loadFilters look at the courses, and the filters use the grace period.
    await Promise.all([this.loadAllCourses(watcher), this.loadGracePeriod(watcher)]);
    this.loadSort();
    const layouts = getLayouts(this.getConfig('layouts'));
    // A stored layout may no longer be offered. With the setting "summary", getLayouts gives only
    // "list", so a stored "card" becomes "list" and the switcher goes away. The stored choice
    // itself is not overwritten here.
    if (!layouts.includes(this.layout)) this.layout = layouts[0];
    this.isLayoutSwitcherAvailable = layouts.length > 1;
    await this.loadFilters(watcher);
    this.isDirty = false;
  }

  /**
   * Runs at init and again whenever the site is updated, so that features switched on or off there
   * take effect without opening the page anew.
   */
  private loadSiteFeatures(): void {
    this.downloadCourseEnabled = !CoreCourses.isDownloadCourseDisabledInSite();
    this.downloadCoursesEnabled = !CoreCourses.isDownloadCoursesDisabledInSite();
    this.searchEnabled = !CoreCourses.isSearchCoursesDisabledInSite();
  }

  /** Pages give a new block when the user pulls them. That may be before the first load has ended. */
  private async loadAgain(): Promise<void> {
    await this.ready();
    // The user may have left the page during the wait, and then there is nothing left to load for.
    if (!this.isDestroyed) await this.loadContent();
  }

  /**
   * After an invalidation the network comes first, whatever the watcher would choose. All requests
   * of one load go through here, so they agree on it.
   */
  private getReadingStrategy(watcher: CoreLoadWatcher): CoreSitesReadingStrategy | undefined {
    return this.isDirty ? CoreSitesReadingStrategy.PREFER_NETWORK : watcher.getReadingStrategy();
  }

  private async loadAllCourses(watcher: CoreLoadWatcher): Promise<void> {
    // The watcher also gets a comparison function, which decides whether a later answer differs
    // enough from the first to matter.
    this.allCourses = await watcher.watchRequest(
      CoreCoursesHelper.getUserCoursesWithOptionsObservable({
        sort: this.sort.selected,
        loadCategoryNames: this.isConfigOn('displaycategories'),
        readingStrategy: this.getReadingStrategy(watcher),
      }),
      coursesHaveMeaningfulChanges,
    );
    this.hasCourses = this.allCourses.length > 0;
  }

  private async loadGracePeriod(watcher: CoreLoadWatcher): Promise<void> {
    this.gracePeriod = await readGracePeriod(this.currentSite, watcher, this.getReadingStrategy(watcher));
  }

  /**
   * Only the first course decides about the short name: with the full name "Biology" and the
   * display name "BIO1 Biology" the names differ, so sorting by short name is offered. If it is
   * not, a stored "shortname" falls back to "fullname". Sorting as a whole needs one course with a
   * last access or a favourite flag; a flag of false is enough.
   */
  private loadSort(): void {
    const { sort, allCourses } = this;
    const [course] = allCourses;
    sort.shortnameEnabled = !!course?.displayname && !!course.shortname && course.fullname !== course.displayname;
    if (!sort.shortnameEnabled && sort.selected === 'shortname') {
      sort.selected = 'fullname';
      storeChoice(this.currentSite, CHOICES.sort, sort.selected);
    }
    // Older sites tell neither. A course that was never opened has no time, but may be a favourite or not.
    sort.enabled = allCourses.some(({ lastaccess, isfavourite }) => (lastaccess ?? isfavourite) !== undefined);
  }

  private async loadFilters(watcher: CoreLoadWatcher): Promise<void> {
    if (!this.hasCourses) {
      // Without courses there is no first course to derive the filters from, so the previous
      // filters stay and only the list is emptied.
      this.filteredCourses = [];
      return;
    }
    if (this.isDirty) this.textFilter = ''; // but not when an answer of the site only replaces the stored one
    // A new load may bring other courses for the custom value, so the site is asked again.
    this.customCourseIds = undefined;
    const { filters, block } = this;
    const hasSettings = !!block?.configs?.length;
    // The setting holds JSON. The last fallback covers a text that parses to null, as the length
    // is read below.
    const values = CoreTextUtils.parseJSON<CustomFilter[] | null>(this.getConfig('customfieldsexport') ?? '', []) ?? [];
    // The first course stands for all when it comes to which fields the site sends. Without any
    // block settings no reader is passed, so that missing settings are not taken for filters that
    // are switched off.
    filters.show = getShownFilters(
      this.allCourses[0],
      values.length > 0,
      hasSettings ? (name) => this.isConfigOn(name) : undefined,
    );
    filters.customFilters = filters.show.custom ? values : [];
    // Worked out before "all" is forced on below. When no filter is offered, enabled therefore
    // stays false although the list is filtered by "all".
    filters.enabled = Object.values(filters.show).some(Boolean);
    if (!filters.enabled) {
      filters.show.all = true;
      filters.timeFilterSelected = 'all';
    }
    await this.filterCourses(watcher);
  }

  /** Chooses which courses to show. When several answers are on their way, the one for the latest choice counts. */
  private async filterCourses(watcher?: CoreLoadWatcher): Promise<void> {
    const run = ++this.lastFilterRun;
    const { filters } = this;
    let courses = this.allCourses;
    if (filters.show.custom && filters.timeFilterSelected.startsWith(CUSTOM_PREFIX)) {
      const field = this.getConfig('customfiltergrouping');
      // For "custom-1" the slice leaves "1", which picks the second entry. An index without an
      // entry gives undefined, and then all courses are kept and only the search applies.
      const value = filters.customFilters[Number(filters.timeFilterSelected.slice(CUSTOM_PREFIX.length))]?.value;
      if (field !== undefined && value !== undefined)
        courses = await this.getCoursesByCustomField(field, value, watcher);
      // Another choice or letter may have started a newer run while this one waited for the site.
      // Its result must not be overwritten by this older one.
      if (run !== this.lastFilterRun) return;
    } else {
      // The selected filter may not be offered any more, so the one that chooseFilter returns is
      // shown and stored in its place.
      const filter = chooseFilter(filters.timeFilterSelected, filters.show);
      filters.timeFilterSelected = filter;
      storeChoice(this.currentSite, CHOICES.filter, filter);
      courses = filterCourses(courses, filter, this.gracePeriod);
    }
    this.filteredCourses = searchCourses(courses, this.textFilter);
    this.sortCourses(this.sort.selected);
    // Not awaited, so the list appears without waiting for the download status.
    void this.downloads.update(this.filteredCourses);
  }

  private async getCoursesByCustomField(
    field: string,
    value: string,
    watcher?: CoreLoadWatcher,
  ): Promise<CoreCoursesEnrolledCourse[]> {
    // Filters allCourses anew instead of keeping course objects, so changes made by
    // refreshCourseList show up in the result.
    if (this.customCourseIds) return this.allCourses.filter(({ id }) => this.customCourseIds?.has(id));

    // Tells a first load, whose loading state and errors belong to the caller, from a later change
    // of filter, which handles both here.
    const wasLoaded = this.loaded;
    const filter = this.filters.timeFilterSelected;
    // when the block only loads again, its content stays, as somebody may be typing in the search field
    if (!watcher) this.loaded = false;
    try {
      const found = await (watcher
        ? watcher.watchRequest(
            CoreCourses.getEnrolledCoursesByCustomFieldObservable(field, value, {
              readingStrategy: this.getReadingStrategy(watcher),
            }),
            customFilterCoursesHaveMeaningfulChanges,
          )
        : CoreCourses.getEnrolledCoursesByCustomField(field, value));
      const ids = new Set(found.map(({ id }) => id));
      // The user may have chosen another filter during the request. These ids would then belong to
      // the wrong value, so they serve only this call.
      if (filter === this.filters.timeFilterSelected) this.customCourseIds = ids;
      storeChoice(this.currentSite, CHOICES.filter, filter);
      return this.allCourses.filter(({ id }) => ids.has(id));
    } catch (error) {
      // during the first load, the caller shows the error
      if (!wasLoaded) throw error;
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, this.fetchContentDefaultError);
      // After an error the courses are shown without the custom filter. No ids were kept, so the
      // next run asks the site again.
      return this.allCourses;
    } finally {
      if (wasLoaded) this.loaded = true;
    }
  }

  /** Follows what happens to courses on other pages. */
  private async refreshCourseList({
    action,
    courseId,
    state,
    value,
    progress,
  }: CoreCoursesUpdatedPayload): Promise<void> {
    // Opening the site home also counts as viewing a course, but it is no course of the user and
    // would cause a reload below.
    if (action === ACTION_VIEW && courseId === CoreSites.getCurrentSiteHomeId()) return;

    const course = this.allCourses.find(({ id }) => id === courseId);
    if (action === ACTION_PROGRESS_CHANGED) {
      // the row of the course may not be drawn yet, and then shows this value
      if (course) course.progress = progress;
      return;
    }
    if (action === ACTION_ENROL || !course) {
      // The block has no data for a course it doesn't know, and an enrolment may add one, so only
      // a full reload helps.
      await this.refreshContent(true);
      return;
    }
    if (action === ACTION_VIEW) course.lastaccess = CoreSiteClock.timestamp();
    if (action === ACTION_STATE_CHANGED && state === STATE_FAVOURITE) course.isfavourite = !!value;
    if (action === ACTION_STATE_CHANGED && state === STATE_HIDDEN) course.hidden = !!value;
    // The list is filtered again at once from the patched course, while the stored courses are
    // invalidated so that a later load doesn't bring the old values back. A failed invalidation is
    // ignored, since the list on screen is right without it.
    await Promise.all([CoreUtils.ignoreErrors(CoreCourses.invalidateUserCourses()), this.filterCourses()]);
  }
}

/**
 * The component is not standalone, so its template can use only what the modules imported here
 * export.
 */
@NgModule({
  imports: [CoreSharedModule, CoreBlockComponentsModule, CoreCoursesComponentsModule],
  declarations: [AddonBlockMyOverviewComponent],
})
export class AddonBlockMyOverviewComponentsModule {}
