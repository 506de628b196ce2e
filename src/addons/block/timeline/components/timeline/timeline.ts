/*
 * Shows the timeline and keeps its lists in step with the chosen filter, order and search text.
 * The stored choices are read first; then each change builds new `AddonBlockTimelineSection`
 * lists, one for all courses or one per course, and `sections$` emits those with something to
 * show. `switchMap` drops the work for a choice once a newer one is made. Refreshes and the
 * outdated event load the same choice again while the old lists stay on the screen. Reading starts
 * when `sections$` is subscribed to, and a second subscription would do all of it again.
 */
import { ChangeDetectionStrategy, Component, ElementRef, inject, type OnDestroy } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl } from '@angular/forms';
import {
  BehaviorSubject,
  catchError,
  combineLatest,
  defer,
  distinctUntilChanged,
  EMPTY,
  filter as keep,
  fromEvent,
  map,
  merge,
  type Observable,
  of,
  Subject,
  switchMap,
  tap,
} from 'rxjs';
import { CoreLoadsManager, type CoreLoadWatcher } from '@/core/classes/loads-manager';
import type { CoreRefresher } from '@/core/components/load-error/types';
import { showBlockLoadError } from '@/core/features/block/classes/show-load-error';
import { CoreCourseOptionsDelegate } from '@/core/features/course/services/course-options-delegate';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreCoursesHelper } from '@/core/features/courses/services/courses-helper';
import type { CoreCoursesEnrolledCourse } from '@/core/features/courses/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { newDay } from '@/core/singletons/new-day';
import { CoreRxUtils } from '@/core/singletons/streams';
import { readChoice, storeChoice } from '../../../classes/choices';
import { readGracePeriod } from '../../../classes/grace-period';
import { AddonBlockTimelineSection } from '../../classes/section';
import { TIMELINE_OUTDATED } from '../../constants';
import { AddonBlockTimeline } from '../../services/timeline';
import {
  type AddonBlockTimelineFilter,
  AddonBlockTimelineSort,
  DATE_OPTIONS,
  DATE_RANGES,
  SORT_OPTIONS,
  STATUS_OPTIONS,
} from './filters';

const SORT_CHOICE = 'AddonBlockTimelineSort';
const FILTER_CHOICE = 'AddonBlockTimelineFilter';

/** What the user wants to see. */
interface Choice {
  filter: AddonBlockTimelineFilter;
  sort: AddonBlockTimelineSort;
  search: string | null;
}

interface CreatedSections {
  sections: AddonBlockTimelineSection[];
  /** The error of a list that could not be read to its end. The other lists are shown nevertheless. */
  failure?: PromiseRejectedResult;
}

/** What the user has to do, by date or by course. */
@Component({
  selector: 'addon-block-timeline',
  templateUrl: './timeline.html',
  styleUrl: './timeline.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
  standalone: false,
})
export class AddonBlockTimelineComponent implements OnDestroy {
  readonly statusOptions = STATUS_OPTIONS;
  readonly dateOptions = DATE_OPTIONS;
  readonly sortOptions = SORT_OPTIONS;
  readonly filter = new FormControl<AddonBlockTimelineFilter>('next30days', { nonNullable: true });
  readonly sort = new FormControl(AddonBlockTimelineSort.ByDates, { nonNullable: true });
  /** The text to search for. Null where the site offers no search. */
  readonly search$ = new BehaviorSubject<string | null>(null);
  /**
   * Becomes true with the first lists, or with the first failure to read them, and stays so.
   */
  loaded = false;
  /** Whether the lists still belong to an earlier choice. */
  isUpdating = false;
  /** Whether the lists for the latest choice could not be read. */
  failed = false;

  private readonly logger = CoreLogger.getInstance('AddonBlockTimelineComponent');
  private readonly currentSite = CoreSites.getRequiredCurrentSite();
  /** The courses, which are only read when the timeline is shown by course. */
  private courses?: Promise<CoreCoursesEnrolledCourse[]>;
  /**
   * Ids of the courses read last. They are kept when `courses` is cleared, because
   * `invalidateContent` has to name them.
   */
  private courseIds: number[] = [];
  /** The refresher of a retry, which waits until the lists are read. */
  private retried?: CoreRefresher;
  /**
   * Checked before an error is shown, so that a request ending late opens no message once the
   * component is gone.
   */
  private isDestroyed = false;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** Whether the user may have done since what the lists ask for. */
  private isOutdated = false;
  private readonly work = new Subject<void>();
  private readonly workObserver = CoreEvents.on(
    TIMELINE_OUTDATED,
    () => {
      // The flag outlasts the event. If the lists are hidden at this moment, `returns` drops the
      // emission, and the flag lets a later `ionViewDidEnter` through once they are visible.
      this.isOutdated = true;
      this.work.next();
    },
    this.currentSite.getId(),
  );
  /** Emits when the lists are outdated and the user sees them: mostly when he comes back to their page. */
  private readonly returns = merge(this.work, fromEvent(document, 'ionViewDidEnter', { capture: true })).pipe(
    keep(() => this.isOutdated && this.element.checkVisibility()),
  );

  /** The lists that have something to show, for the latest choices of the user. */
  readonly sections$: Observable<AddonBlockTimelineSection[]> = defer(() => this.loadChoices()).pipe(
    switchMap(() =>
      combineLatest([
        CoreRxUtils.controlValueStream(this.filter),
        CoreRxUtils.controlValueStream(this.sort).pipe(
          distinctUntilChanged(),
          tap(() => {
            // Another order reads the courses anew, while a change of filter or search reuses
            // them. Because of `distinctUntilChanged`, setting the same order again neither clears
            // them nor loads anything.
            this.courses = undefined;
          }),
        ),
        this.search$,
      ]),
    ),
    tap(() => {
      // Set before the new lists are read. Until they arrive `sections$` emits nothing, so the old
      // ones remain visible.
      this.isUpdating = true;
    }),
    switchMap(([filter, sort, search]) =>
      this.createSections({ filter, sort, search }).pipe(
        tap(({ failure }) => {
          // A failure that arrives here concerns single courses, and the other lists come with it.
          // When nothing could be read, the stream fails instead and ends up in `catchError`.
          this.failed = !!failure;
          if (failure) this.showError(failure.reason);
        }),
        switchMap(({ sections }) => keepFilled(sections)),
        catchError((error) => {
          // Caught within the inner stream, so that the outer one lives on and the next choice or
          // `retry` can load again.
          this.failed = true;
          this.showError(error);
          return of([]);
        }),
      ),
    ),
    tap(() => {
      // Also reached after a failure, which `catchError` has turned into an empty list, so the
      // refresher of a retry is completed in that case too.
      this.loaded = true;
      this.isUpdating = false;
      this.retried?.complete();
    }),
  );

  constructor() {
    // The date ranges count from today, so on a new day they mean other dates. Emitting the same
    // search text again makes `combineLatest` emit, and the lists are built anew.
    newDay.pipe(takeUntilDestroyed()).subscribe(() => this.search$.next(this.search$.value));
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.workObserver.off();
  }

  async invalidateContent(): Promise<void> {
    // The last entry is false as long as no courses have been read, since there are no ids to name
    // then.
    await CoreUtils.allPromises([
      AddonBlockTimeline.invalidateActionEventsByTimesort(),
      AddonBlockTimeline.invalidateActionEventsByCourses(),
      CoreCourses.invalidateUserCourses(),
      CoreCourseOptionsDelegate.clearAndInvalidateCoursesOptions(),
      this.courseIds.length > 0 && CoreCourses.invalidateCoursesByField('ids', this.courseIds.join(',')),
    ]);
  }

  /**
   * Setting the control is what reloads the lists, by way of `sections$`. The stored value is for
   * `loadChoices`, when the timeline is next created.
   */
  sortChanged(sort: AddonBlockTimelineSort): void {
    this.sort.setValue(sort);
    storeChoice(this.currentSite, SORT_CHOICE, sort);
  }

  filterChanged(filter: AddonBlockTimelineFilter): void {
    this.filter.setValue(filter);
    storeChoice(this.currentSite, FILTER_CHOICE, filter);
  }

  searchChanged(search: string): void {
    this.search$.next(search);
  }

  /**
   * Loads the same choice again by emitting the unchanged text: `search$` has no
   * `distinctUntilChanged`, and adding one would break this. The refresher is completed by
   * `sections$`.
   */
  retry(refresher: CoreRefresher): void {
    this.retried = refresher;
    this.search$.next(this.search$.value);
  }

  /**
   * The section publishes the added days through its `data$`, so nothing has to be assigned here.
   * After an error it has already reset `loadingMore` and kept its position, and the user can ask
   * for the same page again.
   */
  async loadMore(section: AddonBlockTimelineSection): Promise<void> {
    try {
      await section.loadMore();
    } catch (error) {
      this.logger.error('Error getting more events', error);
      // there is no other sign of the error on the screen
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'Error getting timeline data.');
    }
  }

  private async loadChoices(): Promise<void> {
    const [sort, filter] = await Promise.all([
      readChoice(this.currentSite, SORT_CHOICE, this.sort.value),
      readChoice(this.currentSite, FILTER_CHOICE, this.filter.value),
    ]);
    // The controls are set before `sections$` starts to listen to them, so the defaults do not
    // cause a load of their own.
    this.sort.setValue(sort);
    // A stored filter that is not a key of `DATE_RANGES` would leave the sections without a date
    // range, so the current value is kept instead.
    this.filter.setValue(filter in DATE_RANGES ? filter : this.filter.value);
    if (this.currentSite.isVersionGreaterEqualThan('4.0')) this.search$.next('');
  }

  /** Emits the lists with the events that are stored, and once more when the site has others. */
  private createSections(choice: Choice): Observable<CreatedSections> {
    // Belongs to this choice alone. When `switchMap` moves on to another choice, the subscription
    // to its refreshes ends as well.
    const loads = new CoreLoadsManager();
    // The lists built last, from which the next load learns how many days each of them had.
    let shown: AddonBlockTimelineSection[] = [];
    const load = (isFirst: boolean): Observable<CreatedSections> =>
      defer(async () => {
        // An update reads the courses again, whereas the first load may use those that an earlier
        // choice has read.
        if (!isFirst) this.courses = undefined;
        // Cleared before the reading starts, not after it, so that an event arriving meanwhile
        // marks the lists as outdated again.
        this.isOutdated = false;
        const created = await this.loadSections(choice, loads.startPageLoad(this, isFirst), shown);
        shown = created.sections;
        return created;
      });
    const updates = merge(loads.onRefreshPage, this.returns).pipe(
      // if the update fails, the lists that are shown stay
      switchMap(() =>
        load(false).pipe(
          keep(({ failure }) => !failure),
          catchError(() => EMPTY),
        ),
      ),
    );
    // The updates are subscribed to before the first load starts, so that a refresh it brings
    // about finds a listener.
    return merge(updates, load(true));
  }

  private async loadSections(
    { filter, sort, search }: Choice,
    watcher: CoreLoadWatcher,
    shown: AddonBlockTimelineSection[],
  ): Promise<CreatedSections> {
    const overdue = filter === 'overdue';
    const dateRange = DATE_RANGES[filter];
    const sections =
      sort === AddonBlockTimelineSort.ByCourses
        ? await this.getSectionsByCourse(search, overdue, dateRange, watcher)
        : [new AddonBlockTimelineSection(search, overdue, dateRange)];

    // The lists are read side by side, and `allSettled` waits for each, so one failing course does
    // not cost the others. A list is matched with its predecessor by course; by date both ids are
    // undefined, which matches too. If the predecessor had 12 days and each page adds 5, three
    // pages are read.
    const loads = await Promise.allSettled(
      sections.map((section) =>
        section.begin(watcher, shown.find(({ course }) => course?.id === section.course?.id)?.days),
      ),
    );
    const failure = loads.find((load) => load.status === 'rejected');
    // By date there is a single list, so its failure leaves nothing to show and counts as the
    // failure of the whole load.
    if (failure && sort === AddonBlockTimelineSort.ByDates) throw failure.reason;
    return { sections, failure };
  }

  private async getCourses(watcher: CoreLoadWatcher): Promise<CoreCoursesEnrolledCourse[]> {
    const readingStrategy = watcher.getReadingStrategy();
    // The promise is kept, not its result, so a choice made while the courses are still being read
    // shares the request.
    this.courses ??= watcher.watchRequest(CoreCoursesHelper.getUserCoursesWithOptionsObservable({ readingStrategy }));
    try {
      const courses = await this.courses;
      this.courseIds = courses.map(({ id }) => id);
      return courses;
    } catch (error) {
      // the next choice of the user reads the courses again
      this.courses = undefined;
      throw error;
    }
  }

  private async getSectionsByCourse(
    search: string | null,
    overdue: boolean,
    dateRange: (typeof DATE_RANGES)['all'],
    watcher: CoreLoadWatcher,
  ): Promise<AddonBlockTimelineSection[]> {
    // The courses have to come first, as their ids go into the request for the events. That one
    // request brings the first events of each course, so a section can begin without a request of
    // its own.
    const courses = await this.getCourses(watcher);
    const options = { readingStrategy: watcher.getReadingStrategy() };
    const [{ before, after }, pages] = await Promise.all([
      readGracePeriod(this.currentSite, watcher),
      watcher.watchRequest(
        AddonBlockTimeline.getActionEventsByCoursesObservable(
          courses.map(({ id }) => id),
          search ?? '',
          options,
        ),
      ),
    ]);
    return courses
      .filter(
        (course) =>
          !course.hidden &&
          !CoreCoursesHelper.isPastCourse(course, after) &&
          !CoreCoursesHelper.isFutureCourse(course, after, before),
      )
      .flatMap((course) => {
        // A course that is absent from the answer is treated like one without events and gets no
        // section. One whose events all lie outside the chosen dates does get a section, which
        // `keepFilled` leaves out while it has no days.
        const { events, canLoadMore } = pages[course.id] ?? { events: [] };
        return events.length
          ? [new AddonBlockTimelineSection(search, overdue, dateRange, course, events, canLoadMore)]
          : [];
      });
  }

  private showError(error: unknown): void {
    this.logger.error('Error getting the events', error);
    if (!this.isDestroyed) showBlockLoadError(error, 'Error getting timeline data.', false);
  }
}

/** Those sections that have something to show, whenever that changes. */
function keepFilled(sections: AddonBlockTimelineSection[]): Observable<AddonBlockTimelineSection[]> {
  // `combineLatest` of an empty array completes without emitting. `loaded` would then stay false
  // and the lists of the earlier choice would remain.
  if (!sections.length) return of([]);
  // The emitted data serves only as a signal; `days` is read from the sections themselves. A
  // section that was left out can thus appear later.
  return combineLatest(sections.map(({ data$ }) => data$)).pipe(map(() => sections.filter(({ days }) => days > 0)));
}
