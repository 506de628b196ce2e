/*
 * Shows the chapters of a book as slides and keeps the navigation bar, the stored reading
 * position, the log and the completion in step with the selected one. The route supplies the ids
 * for a slides manager and its source, `fetchContent` fills that source, and the getters read from
 * it instead of keeping copies. The table of contents and changed route parameters both move the
 * slides through `changeChapter`. A newly selected slide is reported by the manager to
 * `onChapterViewed`.
 */
import { Component, inject, type OnDestroy, type OnInit, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { skip, type Subscription } from 'rxjs';
import { CoreSwipeSlidesItemsManager } from '@/core/classes/items-management/swipe-slides-items-manager';
import type { CoreRefresher } from '@/core/components/load-error/types';
import type { CoreNavigationBarItem } from '@/core/components/navigation-bar/types';
import type { CoreSwipeSlidesComponent, CoreSwipeSlidesOptions } from '@/core/components/swipe-slides/swipe-slides';
import { downloadResource, getDownloadWarning } from '@/core/features/course/classes/module-download';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreTag } from '@/core/features/tag/services/tag';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { type AddonModBookSlide, AddonModBookSlidesItemsManagerSource } from '../../classes/slides-source';
import { AddonModBookTocComponent } from '../../components/toc/toc';
import { ADDON_MOD_BOOK_COMPONENT, ADDON_MOD_BOOK_NO_NAVIGATION } from '../../constants';
import { AddonModBook } from '../../services/book';
import type { AddonModBookBook, AddonModBookChapter } from '../../types';

/** Reads a book, chapter by chapter. */
@Component({
  selector: 'page-addon-mod-book-contents',
  templateUrl: './contents.html',
  styleUrl: './contents.scss',
  standalone: false,
})
export class AddonModBookContentsPage implements OnInit, OnDestroy {
  /**
   * Undefined as long as the template has not rendered the slides.
   */
  @ViewChild('slides') slides?: CoreSwipeSlidesComponent<AddonModBookSlide>;

  readonly component = ADDON_MOD_BOOK_COMPONENT;
  readonly slidesOptions: CoreSwipeSlidesOptions = {
    autoHeight: true,
    observer: true,
    observeParents: true,
    scrollOnChange: 'top',
  };
  /**
   * Created in `ngOnInit` once both ids are known. It stays undefined if the route lacks one,
   * which is why the getters and `ngOnDestroy` allow for its absence.
   */
  manager?: CoreSwipeSlidesItemsManager<AddonModBookSlide, AddonModBookSlidesItemsManagerSource>;
  cmId = 0;
  courseId = 0;
  title = '';
  /** HTML. */
  warning = '';
  displayNavBar = true;
  navigationItems: CoreNavigationBarItem<AddonModBookChapter>[] = [];
  loaded = false;
  /** Whether there is no chapter to show. */
  hasFailed = false;

  private readonly route = inject(ActivatedRoute);
  private paramsSubscription?: Subscription;

  get module(): CoreCourseModuleData | undefined {
    return this.manager?.getSource().module;
  }

  get book(): AddonModBookBook | undefined {
    return this.manager?.getSource().book;
  }

  get chapters(): AddonModBookChapter[] {
    return this.manager?.getSource().chapters ?? [];
  }

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      // Both ids are required. If one is missing, the error is shown, the app goes back, and
      // neither the manager nor the subscription is created.
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }

    // Optional, unlike the ids above: when it is absent, the source falls back to the stored
    // chapter.
    const chapterId = CoreNavigator.getRouteNumberParam('chapterId', { route });
    this.manager = new CoreSwipeSlidesItemsManager(
      new AddonModBookSlidesItemsManagerSource(this.courseId, this.cmId, CoreTag.areTagsAvailableInSite(), chapterId),
    );
    // Added before the first load, so that a selection made while loading is reported as well.
    this.manager.addListener({ onSelectedItemUpdated: ({ id }) => void this.onChapterViewed(id) });
    // the router keeps this page when a link leads to another chapter, and only changes its parameters
    this.paramsSubscription = CoreNavigator.watchParams(route)
      .pipe(skip(1))
      .subscribe((params) => {
        // The first set of parameters is skipped because the source was already created with its
        // chapter. Parameters without a chapter leave the current slide in place.
        this.changeChapter(CoreNavigator.getRouteNumberParam('chapterId', { params }));
      });
    await this.fetchContent();
  }

  ngOnDestroy(): void {
    this.paramsSubscription?.unsubscribe();
    this.manager?.destroy();
  }

  async doRefresh(refresher?: CoreRefresher): Promise<void> {
    // Failures are ignored here, so the reload below takes place even if something could not be
    // invalidated.
    await CoreUtils.allPromisesIgnoringErrors([
      this.manager?.getSource().invalidateContent(),
      CoreCourseModulePrefetchDelegate.invalidateCourseUpdates(this.courseId),
    ]);
    // Has to wait for the invalidation, or it could read the very answers that are being
    // discarded.
    await this.fetchContent(true);
    // Reached after a failed load too, since `fetchContent` handles its own errors; otherwise the
    // refresher would keep spinning.
    await refresher?.complete();
  }

  async showToc(): Promise<void> {
    const { cmId: moduleId, chapters, courseId, book } = this;
    const selected = this.manager?.getSelectedItem()?.id;
    // Resolves with the id that the table of contents passes when it closes. Closing it without a
    // choice passes none, and the slide stays.
    const chapterId = await CoreDomUtils.openSideModal<number>({
      component: AddonModBookTocComponent,
      componentProps: { moduleId, chapters, selected, courseId, book },
    });
    if (chapterId) this.changeChapter(chapterId);
  }

  changeChapter(id?: number): void {
    if (id) void this.slides?.slideToItem({ id });
  }

  protected async fetchContent(refresh = false): Promise<void> {
    const source = this.manager!.getSource();
    try {
      const { module, book } = await source.loadBookData();
      // The download is settled before the contents are loaded, so the texts of the chapters are
      // read after the attempt to fetch their files.
      const status = await CoreCourseModulePrefetchDelegate.getModuleStatus(module, this.courseId, undefined, refresh);
      const download = await downloadResource(module, this.courseId, status, refresh);
      // The conversion lets a numeric string count like a number: both 0 and "0" hide the bar. A
      // missing value becomes NaN, which differs from 0, so the bar is shown.
      this.displayNavBar = Number(book.navstyle) !== ADDON_MOD_BOOK_NO_NAVIGATION;
      this.title = book.name;
      await source.loadContents();
      await source.load();
      this.warning = getDownloadWarning(download);
      // If no slide is selected yet, the bar is left to `onChapterViewed`, which fills it on the
      // first selection.
      const selected = this.manager?.getSelectedItem();
      // chapters may have come or gone
      if (selected && this.displayNavBar) this.navigationItems = this.getNavigationItems(selected.id);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.course.errorgetmodule', true);
    } finally {
      // Goes by what the source holds and not by whether an error occurred: if a load fails while
      // the source still has slides, they count as something to show.
      this.hasFailed = !source.getItems();
      this.loaded = true;
    }
  }

  /**
   * Runs for each selection the manager reports. Storing the position and logging ignore their
   * failures, so neither can keep the later steps from running.
   */
  protected async onChapterViewed(chapterId: number): Promise<void> {
    const { book, module, courseId } = this;
    if (this.displayNavBar) this.navigationItems = this.getNavigationItems(chapterId);
    // Not awaited, as nothing below depends on it. The position is kept under the id of the book,
    // not under the course module id.
    if (book) void CoreUtils.ignoreErrors(AddonModBook.storeLastChapterViewed(book.id, chapterId, courseId));
    if (!module) return;

    const { instance, name } = module;
    // Awaited so that the site has been told of this view before completion is checked at the end.
    if (instance) await CoreUtils.ignoreErrors(AddonModBook.logView(instance, chapterId));
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_book_view_book',
      name,
      data: { id: instance, category: 'book', chapterid: chapterId },
      url: CoreUrlUtils.addParamsToUrl(`/mod/book/view.php?id=${this.cmId}`, { chapterid: chapterId }),
    });
    // With four chapters, the last has index 3, which equals 4 - 1. A chapter that is not in the
    // list counts like the last one in the condition below, so completion is checked for it too.
    const isLast = this.chapters.findIndex(({ id }) => id === chapterId) === this.chapters.length - 1;
    if (isLast || !this.chapters.some(({ id }) => id === chapterId))
      CoreCourse.checkModuleCompletion(courseId, module.completiondata);
  }

  /**
   * Builds the whole list anew for each chapter, since the mark for the current one moves. Hidden
   * chapters are listed and enabled like the others.
   */
  protected getNavigationItems(chapterId: number): CoreNavigationBarItem<AddonModBookChapter>[] {
    return this.chapters.map((chapter) => ({
      item: chapter,
      title: chapter.title,
      current: chapter.id === chapterId,
      enabled: true,
    }));
  }
}
