/*
 * Holds the choice of categories and courses for a search, and announces each change as an event
 * that carries the whole set of filters. The two groups begin with the ids passed in and then get
 * their entries from the site. From then on the entries are the state: the handlers change them,
 * and the ids for the event are read back from the groups.
 */
import { Component, Input, NgModule, type OnInit } from '@angular/core';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreUtils } from '@/core/services/utils';
import { CoreSharedModule } from '@/core/shared.module';
import { ModalController } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreSearchFilterGroup } from '../../classes/filter-group';
import { CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED } from '../../constants';
import { CoreSearchGlobalSearch } from '../../services/global-search';
import type { CoreSearchGlobalSearchFilters } from '../../types';

/** The filters of a search. Each change triggers an event at once. */
@Component({ selector: 'core-search-global-search-filters', templateUrl: './filters.html', standalone: false })
export class CoreSearchGlobalSearchFiltersComponent implements OnInit {
  @Input() hideCourses = false;
  /** The filters at the start. */
  @Input() filters?: CoreSearchGlobalSearchFilters;

  categories!: CoreSearchFilterGroup<string>;
  courses!: CoreSearchFilterGroup<number>;
  loaded = false;

  async ngOnInit(): Promise<void> {
    const { searchAreaCategoryIds, courseIds } = this.filters ?? {};
    // Both groups are created before the first await, so they exist while the entries are still
    // loading.
    this.categories = new CoreSearchFilterGroup(searchAreaCategoryIds);
    this.courses = new CoreSearchFilterGroup(courseIds, this.hideCourses);
    // if this fails in part, the other entries are shown
    await CoreUtils.ignoreErrors(this.loadEntries());
    this.loaded = true;
  }

  async refresh(refresher?: CoreRefresher): Promise<void> {
    // The stored answers have to be invalidated first, or loading could bring back the old lists.
    await CoreUtils.allPromisesIgnoringErrors([
      CoreSearchGlobalSearch.invalidateSearchAreas(),
      CoreCourses.invalidateUserCourses(),
    ]);
    await CoreUtils.ignoreErrors(this.loadEntries());
    refresher?.complete();
  }

  checkAll(group: CoreSearchFilterGroup<number> | CoreSearchFilterGroup<string>, checked: boolean): void {
    group.checkAll(checked);
    this.tellFilters();
  }

  check(entry: { checked: boolean }, checked: boolean): void {
    entry.checked = checked;
    this.tellFilters();
  }

  close(): void {
    void ModalController.dismiss();
  }

  private async loadEntries(): Promise<void> {
    const areas = await CoreSearchGlobalSearch.getSearchAreas();
    // Several areas can share a category. The map keeps one for each id, at the place where the id
    // first came, so areas of the categories A, B, A give A, B. This is set before the courses are
    // requested, so a failure there leaves the categories usable.
    this.categories.setEntries([...new Map(areas.map(({ category }) => [category.id, category])).values()]);

    const courses = (await CoreCourses.getUserCourses()).map(({ id, shortname: name = '' }) => ({ id, name }));
    this.courses.setEntries(courses.sort((a, b) => a.name.toLowerCase().localeCompare(b.name.toLowerCase())));
  }

  private tellFilters(): void {
    // Undefined means no limit, and its key is left out of the event. An empty array is truthy and
    // stays in: with nothing checked, the event says [].
    const searchAreaCategoryIds = this.categories.ids;
    const courseIds = this.courses.ids;
    CoreEvents.trigger(CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED, {
      ...(searchAreaCategoryIds && { searchAreaCategoryIds }),
      ...(courseIds && { courseIds }),
    });
  }
}

@NgModule({ imports: [CoreSharedModule], declarations: [CoreSearchGlobalSearchFiltersComponent] })
export class CoreSearchGlobalSearchFiltersComponentModule {}
