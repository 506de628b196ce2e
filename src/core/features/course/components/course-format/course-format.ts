/*
 * Decides which section of a course is on screen and hands its data to the components that the
 * course format supplies. New inputs reach ngOnChanges, which refreshes the shared `data` object
 * and starts treatSections; that picks a section and passes it to sectionChanged. Choices in the
 * course index, tab events and newly viewed activities end in sectionChanged too, which works out
 * the neighbours or the part of the list to draw, scrolls, and logs the view. The stored views are
 * loaded before the first section is chosen, so that the page can open where the user was last.
 */
import {
  Component,
  ElementRef,
  inject,
  Input,
  type OnChanges,
  type OnDestroy,
  type OnInit,
  type QueryList,
  type SimpleChanges,
  type Type,
  ViewChildren,
} from '@angular/core';
import { CoreDynamicComponent } from '@/core/components/dynamic/dynamic';
import { isOn } from '@/core/directives/flags';
import { CoreBlockSideBlocksComponent } from '@/core/features/block/components/side-blocks/side-blocks';
import { CoreBlockHelper } from '@/core/features/block/services/block-helper';
import type { CoreUserTourDirectiveOptions } from '@/core/features/usertours/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { continueFrom } from '@/core/singletons/dom/focus';
import { CoreEvents, type CoreEventObserver } from '@/core/singletons/events';
import type { CoreCoursePageCourse } from '../../classes/page-course';
import { ALL_SECTIONS_ID, STEALTH_MODULES_SECTION_ID } from '../../constants';
import { CoreCourse } from '../../services/course';
import { type CoreCourseFormatCurrentSection, CoreCourseFormatDelegate } from '../../services/course-format-delegate';
import { CoreCourseHelper } from '../../services/course-helper';
import { CoreCourseModuleDelegate } from '../../services/course-module-delegate';
import type { CoreCourseModuleData } from '../../types';
import { CoreCourseCourseIndexComponent, type CoreCourseIndexResult } from '../course-index/course-index';
import { CoreCourseCourseIndexTourComponent } from '../course-index-tour/course-index-tour';
import { logSectionView } from './log-view';
import { findTopSection, scrollToModule, scrollToTop } from './scrolling';
import { findLastToShow, findNeighbours, findViewableSection, hasSeveralSections } from './sections';
import type { CoreCourseFormatComponentData, CoreCourseSectionToDisplay } from './types';
import { CoreCourseViewedModulesOfCourse } from './viewed-modules';

/** The contents of a course, as its format arranges them: one section at a time, or all sections. */
@Component({
  selector: 'core-course-format',
  templateUrl: './course-format.html',
  styleUrl: './course-format.scss',
  standalone: false,
})
export class CoreCourseFormatComponent implements OnInit, OnChanges, OnDestroy {
  /** How many activities are added when the user scrolls near the end of the sections that are shown. */
  static readonly LOAD_MORE_ACTIVITIES = 10;

  @Input() course?: CoreCoursePageCourse;
  /** The sections, with the data for showing their activities. */
  @Input() sections?: CoreCourseSectionToDisplay[];
  @Input() initialSectionId?: number;
  /**
   * Unlike the id, 0 is a real value here; only undefined means that no number was asked for.
   */
  @Input() initialSectionNumber?: number;
  /** Instance id of a block that is opened at the start. */
  @Input() initialBlockInstanceId?: number;
  /** Id of an activity to which the page scrolls. */
  @Input() moduleId?: number;
  @Input({ transform: isOn }) isGuest = false;

  readonly allSectionsId = ALL_SECTIONS_ID;
  readonly stealthSectionId = STEALTH_MODULES_SECTION_ID;
  /**
   * Stays the same object for the life of the component: ngOnChanges and sectionChanged write into
   * it and never replace it, so whoever holds it sees the new values.
   */
  readonly data: CoreCourseFormatComponentData = { coreCourseFormatComponent: this };
  readonly viewedModules = new CoreCourseViewedModulesOfCourse();
  readonly courseIndexTour: CoreUserTourDirectiveOptions = {
    id: 'course-index',
    component: CoreCourseCourseIndexTourComponent,
    side: 'top',
    alignment: 'end',
    // The focusable button sits inside the shadow root of the element; without a shadow root or an
    // inner button, the element itself is used.
    getFocusedElement: (button) => button.shadowRoot?.querySelector('button') ?? button,
  };

  selectedSection?: CoreCourseSectionToDisplay;
  previousSection?: CoreCourseSectionToDisplay;
  nextSection?: CoreCourseSectionToDisplay;
  /** The sections that are drawn so far, when all sections are shown. */
  shownSections: CoreCourseSectionToDisplay[] = [];
  /**
   * Index in `sections`, inclusive. It is -1 for a moment when the list is started afresh, so that
   * counting begins with entry 0.
   */
  lastShownSectionIndex = 0;
  canLoadMore = false;
  loaded = false;
  displayCourseIndex = false;
  displayBlocks = false;
  /** Whether the course has blocks that the app can show. */
  hasBlocks = false;
  /** The format's name for the current section. */
  highlighted?: string;

  /** Whether it is known which parts of the page the format replaces by its own components. */
  hasComponents = false;
  courseFormatComponent?: Type<unknown>;
  singleSectionComponent?: Type<unknown>;
  allSectionsComponent?: Type<unknown>;

  @ViewChildren(CoreDynamicComponent) private dynamicComponents?: QueryList<CoreDynamicComponent>;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly observers: CoreEventObserver[] = [];
  /**
   * The format for which the components were last requested, so that a new course object with the
   * same format doesn't request them again.
   */
  private lastFormat?: string;
  /**
   * Settles once `hasBlocks` is known for the course; openInitialBlock waits for it.
   */
  private blocksLoaded = Promise.resolve();

  ngOnInit(): void {
    if (!this.course) {
      void CoreDomUtils.showErrorModal('Course not set');
      void CoreNavigator.back();
      return;
    }

    this.observers.push(
      CoreEvents.on(CoreEvents.SELECT_COURSE_TAB, ({ name, courseId, sectionId, sectionNumber }) => {
        // An event that names a tab is ignored here. One without a course id counts for the course
        // that is open.
        if (name || (courseId && courseId !== this.course?.id)) return;
        const section = this.sections?.find(({ id, section: number }) =>
          sectionId ? id === sectionId : number === sectionNumber,
        );
        // With neither id nor number, the search above could match a section that has no number
        // itself, so such an event must not select anything.
        if (section && (sectionId || sectionNumber !== undefined)) this.sectionChanged(section);
      }),
      CoreEvents.on(CoreEvents.COURSE_MODULE_VIEWED, (view) => {
        // `add` comes last because it records the view: views of other courses must not get in. It
        // is false for a view that isn't newer than the last one, which is then remembered but
        // doesn't move the page.
        if (view.courseId !== this.course?.id || !this.viewedModules.add(view)) return;
        const shown = this.selectedSection;
        const section = this.viewedModules.findSectionOfLast(this.sections);
        // Follows the user to the section of the activity just opened, but not while all sections
        // are shown, as the activity is in that list already, and not before a first section is
        // chosen.
        if (shown && shown.id !== ALL_SECTIONS_ID && section && section.id !== shown.id)
          this.sectionChanged(section, view.cmId);
      }),
    );
  }

  ngOnChanges({ course, sections }: SimpleChanges): void {
    const { initialSectionId, initialSectionNumber, moduleId } = this;
    Object.assign(this.data, {
      course: this.course,
      sections: this.sections,
      initialSectionId,
      initialSectionNumber,
      moduleId,
    });

    if (course && this.course) {
      this.displayCourseIndex = CoreCourseFormatDelegate.displayCourseIndex(this.course);
      this.displayBlocks = CoreCourseFormatDelegate.displayBlocks(this.course);
      // Must be set before treatSections runs below, as that may lead to openInitialBlock, which
      // awaits this promise.
      this.blocksLoaded = this.loadHasBlocks(this.course.id);
      void this.loadFormatComponents(this.course);
    }
    // Angular compares inputs by identity, so only a new array gets here; changing the old one in
    // place does not.
    if (sections && this.sections && this.course) void this.treatSections(this.course, this.sections);
  }

  /**
   * The observers are registered outside this component, so without this they would go on calling
   * sectionChanged after it is gone.
   */
  ngOnDestroy(): void {
    this.observers.forEach((observer) => observer.off());
  }

  /**
   * Ionic calls its page hooks only on the components it navigates to, so they are passed on by
   * hand to the components inside.
   */
  ionViewDidEnter(): void {
    this.dynamicComponents?.forEach((component) => component.callComponentMethod('ionViewDidEnter'));
  }

  ionViewDidLeave(): void {
    this.dynamicComponents?.forEach((component) => component.callComponentMethod('ionViewDidLeave'));
  }

  /** @param afterCompletionChange Whether this is only because activities were marked as done or not done. */
  async doRefresh(
    refresher?: HTMLIonRefresherElement,
    done?: () => void,
    afterCompletionChange?: boolean,
  ): Promise<void> {
    await Promise.all([
      ...(this.dynamicComponents ?? []).map((component) =>
        component.callComponentMethod('doRefresh', refresher, done, afterCompletionChange),
      ),
      this.course && this.refreshBlocks(this.course.id),
    ]);
    // The spinner stays until the components and the blocks have finished refreshing.
    await refresher?.complete();
    done?.();
  }

  /** Shows a section. */
  sectionChanged(section: CoreCourseSectionToDisplay, moduleId?: number): void {
    const previous = this.selectedSection;
    const { sections = [] } = this;
    this.selectedSection = this.data.section = section;

    if (section.id === ALL_SECTIONS_ID) {
      this.previousSection = this.nextSection = undefined;
      // Coming from another section, the list starts again with its first batch. If all sections
      // were shown already, the data was reloaded, and the end is kept but clamped to the new
      // list: with last index 7 and only 5 sections now, it becomes 4.
      if (previous?.id !== section.id) {
        this.lastShownSectionIndex = -1;
        this.showMoreActivities();
      } else this.showSectionsUpTo(Math.min(this.lastShownSectionIndex, sections.length - 1)); // as many as before
    } else {
      // The position is looked up by object identity, so `section` must come from the current
      // `sections`. A stale copy would get no previous section and the first viewable one as next.
      ({ previous: this.previousSection, next: this.nextSection } = findNeighbours(sections, section));
    }

    // For the first section the `moduleId` input wins over the argument; later only the argument
    // counts.
    const scrollTo = (!previous && this.moduleId) || moduleId;
    if (scrollTo) scrollToModule(this.element, scrollTo);
    // The same section again, as after a reload, keeps its scroll position unless an activity is
    // wanted, and isn't logged a second time.
    if (previous?.id === section.id) return;
    if (!scrollTo) void scrollToTop(this.element);
    if (this.course) logSectionView(this.course, section.section, !previous);
  }

  /** Shows a section, from whose beginning screen readers and keyboards then go on. */
  async chooseSection(section: CoreCourseSectionToDisplay): Promise<void> {
    this.sectionChanged(section);
    // The heading of the new section is only in the DOM after Angular has drawn it.
    await CoreUtils.nextTick();
    await continueFrom(this.element.querySelector<HTMLElement>('section h2'));
  }

  /** Shows the next sections, until there are enough more activities. */
  showMoreActivities(done?: () => void): void {
    // Whole sections are added, so a batch can exceed the limit. With sections of 4, 7 and 5
    // countable activities, the first call stops at index 1 (4 + 7 = 11, at least 10) and the
    // second at index 2, after which `canLoadMore` is false.
    const { sections = [] } = this;
    this.showSectionsUpTo(
      findLastToShow(sections, this.lastShownSectionIndex, CoreCourseFormatComponent.LOAD_MORE_ACTIVITIES),
    );
    done?.();
  }

  async openCourseIndex(): Promise<void> {
    const selectedId = await this.getSelectedSectionId();
    const picked = await CoreDomUtils.openModal<CoreCourseIndexResult>({
      component: CoreCourseCourseIndexComponent,
      initialBreakpoint: 1,
      breakpoints: [0, 1],
      componentProps: { course: this.course, sections: this.sections, selectedId },
    });
    // Looked up by id after the modal has closed, as the sections may have been reloaded
    // meanwhile. A dismissed modal gives no result and changes nothing.
    const section = this.sections?.find(({ id }) => id === picked?.sectionId);
    if (!picked || !section) return;

    const module = section.modules.find(({ id }) => id === picked.moduleId);
    if (!module) return this.chooseSection(section);

    // The section has to be selected first, since the row of the activity is only drawn with it;
    // scrollToModule then waits for that row.
    this.sectionChanged(section);
    await this.openModule(module, section, picked.event);
  }

  async gotoCourseDownloads(): Promise<void> {
    const { course, isGuest } = this;
    if (!course) return;
    const params = { title: course.fullname, sectionId: await this.getSelectedSectionId(), isGuest };
    await CoreNavigator.navigateToSitePath(`storage/${course.id}`, { params });
  }

  isNotViewed({ id, completiondata }: CoreCourseModuleData): boolean {
    // A completion state of 0 counts as not viewed, just like missing completion data.
    return !this.viewedModules.has(id) && !completiondata?.state;
  }

  private showSectionsUpTo(last: number): void {
    const { sections = [] } = this;
    this.lastShownSectionIndex = last;
    // The end of `slice` is exclusive, hence the + 1; a `last` of -1 gives an empty list.
    this.shownSections = sections.slice(0, last + 1);
    this.canLoadMore = last < sections.length - 1;
  }

  private async openModule(
    module: CoreCourseModuleData,
    section: CoreCourseSectionToDisplay,
    event: Event,
  ): Promise<void> {
    // Fetched only if the activity has no handler data yet; the action that opens it comes from
    // there.
    module.handlerData ??= await CoreCourseModuleDelegate.getModuleDataFor(module.modname, module, module.course);
    if (CoreCourseHelper.canUserViewModule(module, section)) {
      scrollToModule(this.element, module.id);
      await module.handlerData?.action?.(event, module, module.course);
    }
    this.moduleId = module.id;
  }

  /** Id of the section that the user sees. When all sections are shown, the first one that is visible. */
  private async getSelectedSectionId(): Promise<number | undefined> {
    if (this.selectedSection?.id !== ALL_SECTIONS_ID) return this.selectedSection?.id;
    return findTopSection(this.element);
  }

  private async loadHasBlocks(courseId: number): Promise<void> {
    this.hasBlocks = await CoreBlockHelper.hasCourseBlocks(courseId);
  }

  private async refreshBlocks(courseId: number): Promise<void> {
    // If invalidating fails, the blocks are still asked for again.
    await CoreUtils.ignoreErrors(CoreCourse.invalidateCourseBlocks(courseId));
    await this.loadHasBlocks(courseId);
  }

  /** Opens the panel with the blocks, and scrolls it to the wanted one. */
  private async openInitialBlock(instanceId: number): Promise<void> {
    await this.blocksLoaded;
    // `hasBlocks` is only reliable after the wait above, and without blocks there would be an
    // empty panel.
    if (!this.displayBlocks || !this.hasBlocks) return;
    await CoreDomUtils.openSideModal({
      component: CoreBlockSideBlocksComponent,
      componentProps: { contextLevel: 'course', instanceId: this.course?.id, initialBlockInstanceId: instanceId },
    });
  }

  private async loadFormatComponents(course: CoreCoursePageCourse): Promise<void> {
    if (course.format && course.format !== this.lastFormat) {
      // Noted before the await, so that another change during the loading doesn't start it twice.
      this.lastFormat = course.format;
      this.highlighted = CoreCourseFormatDelegate.getSectionHightlightedName(course);
      [this.courseFormatComponent, this.singleSectionComponent, this.allSectionsComponent] = await Promise.all([
        CoreCourseFormatDelegate.getCourseFormatComponent(course),
        CoreCourseFormatDelegate.getSingleSectionComponent(course),
        CoreCourseFormatDelegate.getAllSectionsComponent(course),
      ]);
    }
    this.hasComponents = true;
  }

  /** Chooses the section to show first. After a reload of the data, finds the selected section again. */
  private async treatSections(course: CoreCoursePageCourse, sections: CoreCourseSectionToDisplay[]): Promise<void> {
    if (!sections.length) {
      this.loaded = true;
      return;
    }

    // Not awaited yet, so that it runs alongside the loading of the views. It is started even if
    // its result isn't used for the choice, because it also marks the current section as
    // highlighted.
    const current = this.findCurrentSection(course, sections);
    const selectedId = this.selectedSection?.id;
    if (selectedId === undefined) await this.viewedModules.load(course.id);
    // Reloaded sections are new objects, so the selected one is found again by id. If it has
    // disappeared, the format's current section takes its place.
    const choice =
      selectedId !== undefined
        ? { section: sections.find(({ id }) => id === selectedId) ?? (await current).section }
        : await this.chooseFirstSection(sections, current);
    // newer sections have been loaded meanwhile
    if (sections !== this.sections) return;

    this.loaded = true;
    this.sectionChanged(choice.section, choice.moduleId);
  }

  private async chooseFirstSection(
    sections: CoreCourseSectionToDisplay[],
    current: Promise<CoreCourseFormatCurrentSection<CoreCourseSectionToDisplay>>,
  ): Promise<{ section: CoreCourseSectionToDisplay; moduleId?: number }> {
    // With "All sections" and a single section, entry 0 is "All sections".
    if (!hasSeveralSections(sections)) return { section: sections[0] };

    const { initialSectionId, initialSectionNumber } = this;
    const initial = findViewableSection(sections, initialSectionId, initialSectionNumber);
    if (initial) return { section: initial };
    // The block is only opened if no section was asked for; an id of 0 counts as none. The panel
    // isn't awaited, so the section behind it is chosen without delay.
    if (!initialSectionId && initialSectionNumber === undefined && this.initialBlockInstanceId) {
      void this.openInitialBlock(this.initialBlockInstanceId);
    }

    const { section, forceSelected } = await current;
    const moduleId = this.viewedModules.last?.cmId;
    // A format can insist on its current section; otherwise the section of the last viewed
    // activity goes first.
    const chosen = forceSelected ? section : (this.viewedModules.findSectionOfLast(sections) ?? section);
    // The activity may have moved since it was viewed, or the format may have forced another
    // section. Its id is then dropped, as scrollToModule would wait for a row that isn't in this
    // section.
    return { section: chosen, moduleId: chosen.modules.some(({ id }) => id === moduleId) ? moduleId : undefined };
  }

  private async findCurrentSection(
    course: CoreCoursePageCourse,
    sections: CoreCourseSectionToDisplay[],
  ): Promise<CoreCourseFormatCurrentSection<CoreCourseSectionToDisplay>> {
    const current = await CoreCourseFormatDelegate.getCurrentSection(course, sections);
    if (course.format) current.section.highlighted = true;
    return current;
  }
}
