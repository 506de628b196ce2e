/*
 * Shows the first activity of the first section in place of a list of sections. When the course or
 * its sections change, `ngOnChanges` updates the data for the activity and, the first time, looks
 * up its component class, which the template then renders. From then on the class stays the same,
 * so later changes reach the running activity as new data. Page events and refreshes are passed on
 * to it through the dynamic component.
 */
import { Component, Input, NgModule, type OnChanges, type SimpleChanges, type Type, ViewChild } from '@angular/core';
import { CoreDynamicComponent } from '@/core/components/dynamic/dynamic';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreCourseComponentsModule } from '../../components/components.module';
import type { CoreCourseFormatComponentData } from '../../components/course-format/types';
import { CoreCourseUnsupportedModuleComponent } from '../../components/unsupported-module/unsupported-module';
import { CoreCourse } from '../../services/course';
import { CoreCourseModuleDelegate } from '../../services/course-module-delegate';
import type { CoreCourseAnyCourse, CoreCourseModuleData, CoreCourseSection } from '../../types';

/** The contents of a course that consists of a single activity. It shows that activity. */
@Component({
  selector: 'core-course-format-single-activity',
  template:
    '<div class="limited-width"><core-dynamic-component [component]="componentClass" [data]="data"></core-dynamic-component></div>',
  styles: `
    /* the title of the page already shows the name of the activity */
    :host ::ng-deep ion-item[collapsible] {
      display: none;
    }
    :host ::ng-deep core-course-module-info {
      padding-top: 12px;
    }

    /* a split view scrolls its list by itself, so it needs the whole height of the page */
    .limited-width:has(core-split-view) {
      position: absolute;
      max-width: none;
      inset: 0;
    }
  `,
  standalone: false,
})
export class CoreCourseFormatSingleActivityComponent implements OnChanges {
  @Input() course?: CoreCourseAnyCourse;
  @Input() sections?: CoreCourseSection[];
  // These are also passed to the components of formats, but not used here.
  @Input() coreCourseFormatComponent?: CoreCourseFormatComponentData['coreCourseFormatComponent'];
  @Input() initialSectionId?: number;
  @Input() initialSectionNumber?: number;
  @Input() moduleId?: number;
  @Input() section?: CoreCourseSection;

  /**
   * Undefined until the lookup has finished, and never replaced after that.
   */
  componentClass?: Type<unknown>;
  /**
   * The object itself stays the same; `ngOnChanges` only changes its fields.
   */
  readonly data: { courseId?: number; module?: CoreCourseModuleData } = {};

  /**
   * Undefined until the view has been created, hence the optional calls below.
   */
  @ViewChild(CoreDynamicComponent) private dynamicComponent?: CoreDynamicComponent;

  async ngOnChanges({ course, sections }: SimpleChanges): Promise<void> {
    // Changes of other inputs are ignored, and nothing happens until there is both a course and at
    // least one section.
    if ((!course && !sections) || !this.course || !this.sections?.length) return;
    const [module] = this.sections[0].modules;
    this.data.courseId = this.course.id;
    this.data.module = module;
    // The data is set before this check, so a new record still reaches an activity that is already
    // shown. Without an activity there is nothing to look up, and a later change tries again.
    if (!module || this.componentClass) return;
    const componentClass = await CoreCourseModuleDelegate.getMainComponent(this.course, module);
    // Two changes in quick succession can both be waiting for the lookup. The first one to finish
    // sets the class and the other leaves it alone, so the activity is not created twice. If the
    // delegate finds no component, the fallback gets the same data, as it has the same two inputs.
    this.componentClass ??= componentClass ?? CoreCourseUnsupportedModuleComponent;
  }

  ionViewDidEnter(): void {
    // Ionic calls this hook on pages, not on components inside them, so the activity depends on it
    // being passed on.
    this.dynamicComponent?.callComponentMethod('ionViewDidEnter');
  }

  ionViewDidLeave(): void {
    this.dynamicComponent?.callComponentMethod('ionViewDidLeave');
  }

  /**
   * A change of the completion usually comes from the activity itself. The user is working with it, so it is not loaded
   * again.
   */
  async doRefresh(
    refresher?: HTMLIonRefresherElement,
    _done?: () => void,
    afterCompletionChange?: boolean,
  ): Promise<void> {
    if (afterCompletionChange) return;
    // The course blocks are invalidated only after the activity has finished, and not at all if
    // its refresh throws.
    await this.dynamicComponent?.callComponentMethod('doRefresh', refresher);
    if (this.course) await CoreCourse.invalidateCourseBlocks(this.course.id);
  }
}

/** This module is only loaded with the first course of this format. */
@NgModule({
  imports: [CoreSharedModule, CoreCourseComponentsModule],
  declarations: [CoreCourseFormatSingleActivityComponent],
})
export class CoreCourseFormatSingleActivityComponentModule {}
