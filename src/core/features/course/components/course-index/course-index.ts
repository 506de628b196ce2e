import { Component, ElementRef, inject, Input, type OnInit } from '@angular/core';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { ModalController } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import type { CoreCoursePageCourse } from '../../classes/page-course';
import { ALL_SECTIONS_ID, CoreCourseCompletionState } from '../../constants';
import { CoreCourse } from '../../services/course';
import { CoreCourseFormatDelegate } from '../../services/course-format-delegate';
import { CoreCourseHelper } from '../../services/course-helper';
import type { CoreCourseModuleData, CoreCourseSection } from '../../types';
import { type CoreCourseIndexSectionEntry, showsCompletion, toModuleEntry } from './entries';

/** The section or activity that the user has chosen in the course index. */
export interface CoreCourseIndexResult {
  event: Event;
  sectionId: number;
  moduleId?: number;
}

/**
 * Time until the modal has slid in, in milliseconds. If the long list was drawn before, the animation would not be
 * smooth.
 */
const LOADED_DELAY = 400;

const { COMPLETION_INCOMPLETE, COMPLETION_COMPLETE, COMPLETION_COMPLETE_PASS, COMPLETION_COMPLETE_FAIL } =
  CoreCourseCompletionState;

/** Lists the sections of a course and their activities, so that the user can go there. */
@Component({
  selector: 'core-course-course-index',
  templateUrl: './course-index.html',
  styleUrl: './course-index.scss',
  standalone: false,
})
export class CoreCourseCourseIndexComponent implements OnInit {
  @Input() course?: CoreCoursePageCourse;
  @Input() sections?: CoreCourseSection[];
  /** Id of the section that is shown on the page. */
  @Input() selectedId?: number;

  readonly allSectionId = ALL_SECTIONS_ID;
  readonly marks: Partial<Record<number, { icon: string; color?: string; text: string }>> = {
    [COMPLETION_INCOMPLETE]: { icon: 'far-circle', text: 'core.course.todo' },
    [COMPLETION_COMPLETE]: { icon: 'fas-circle', color: 'success', text: 'core.course.done' },
    [COMPLETION_COMPLETE_PASS]: { icon: 'fas-circle', color: 'success', text: 'core.course.done' },
    [COMPLETION_COMPLETE_FAIL]: { icon: 'fas-circle', color: 'danger', text: 'core.course.failed' },
  };

  sectionsToRender: CoreCourseIndexSectionEntry[] = [];
  /** The format's name for the current section. */
  highlighted?: string;
  loaded = false;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  async ngOnInit(): Promise<void> {
    const { course, sections } = this;
    if (!course || !sections) return this.closeModal();

    const isIndentationEnabled = CoreCourse.isCourseIndentationEnabled(CoreSites.getRequiredCurrentSite(), course.id);
    const [{ section: current }, canIndent] = await Promise.all([
      CoreCourseFormatDelegate.getCurrentSection(course, sections),
      CoreUtils.ignoreErrors(isIndentationEnabled, false),
    ]);
    this.selectedId ??= current?.id;
    this.highlighted = CoreCourseFormatDelegate.getSectionHightlightedName(course);

    const showCompletion = showsCompletion(course);
    this.sectionsToRender = sections
      .filter((section) => !CoreCourseHelper.isSectionStealth(section))
      .map((section) => {
        const modules = section.modules
          .filter((module) => this.renderModule(section, module))
          .map((module) => toModuleEntry(module, section, showCompletion, canIndent));
        return {
          id: section.id,
          name: section.name,
          availabilityinfo: !!section.availabilityinfo,
          visible: !!section.visible,
          uservisible: CoreCourseHelper.canUserViewSection(section),
          expanded: section.id === this.selectedId,
          highlighted: section.id === current?.id,
          hasVisibleModules: modules.length > 0,
          modules,
        };
      });

    await CoreUtils.wait(LOADED_DELAY);
    this.loaded = true;
    await CoreUtils.nextTick();
    await CoreDom.scrollToElement(this.element, '.item-current', { addYAxis: -10 });
  }

  toggleExpand(event: Event, section: CoreCourseIndexSectionEntry): void {
    section.expanded = !section.expanded;
    event.preventDefault();
    // a tap elsewhere on the item selects the section
    event.stopPropagation();
  }

  selectSectionOrModule(event: Event, sectionId: number, moduleId?: number): void {
    const result: CoreCourseIndexResult = { event, sectionId, ...(moduleId !== undefined && { moduleId }) };
    void ModalController.dismiss(result);
  }

  closeModal(): void {
    void ModalController.dismiss();
  }

  /** Whether an activity is listed. On older sites, activities without a page are not. */
  renderModule(section: CoreCourseSection, module: CoreCourseModuleData): boolean {
    if (CoreCourseHelper.isModuleStealth(module, section)) return false;
    return !module.noviewlink || CoreSites.getRequiredCurrentSite().isVersionGreaterEqualThan('4.2');
  }
}
