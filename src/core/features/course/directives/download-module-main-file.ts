import { Directive, HostListener, Input, numberAttribute } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import type { CoreWSFile } from '@/core/services/file-helper';
import type { CoreUtilsOpenFileOptions } from '@/core/services/utils';
import { CoreCourse } from '../services/course';
import { CoreCourseHelper } from '../services/course-helper';
import type { CoreCourseModuleData } from '../types';

/** Reads an id, which templates of site plugins may also pass as text. Undefined for values that are no id. */
function toId(value: unknown): number | undefined {
  return numberAttribute(value) || undefined;
}

/** Makes an element open the main file of an activity when it is tapped. */
@Directive({ selector: '[core-course-download-module-main-file]', standalone: false })
export class CoreCourseDownloadModuleMainFileDirective {
  @Input() module?: CoreCourseModuleData;
  /** Id of the activity's course module, for templates that don't have its record. */
  @Input() moduleId?: number | string;
  /** Id of the course; that of the activity's record by default. */
  @Input({ transform: toId }) courseId?: number;
  @Input() component?: string;
  /** Id to which the files belong; that of the activity's course module by default. */
  @Input({ transform: toId }) componentId?: number;
  /** The files, with the main one first; the contents of the activity by default. */
  @Input() files?: CoreWSFile[];
  @Input() options: CoreUtilsOpenFileOptions = {};

  @HostListener('click', ['$event'])
  async open(event: Event): Promise<void> {
    if (!this.module && !this.moduleId) return;
    event.preventDefault();
    event.stopPropagation();

    const { courseId, component, componentId, files, options } = this;
    await CoreDomUtils.showOperationModals(
      'core.loading',
      true,
      async () => {
        const moduleId = toId(this.moduleId);
        if (!this.module && !moduleId) return;
        const module = (this.module ??= await CoreCourse.getModule(moduleId!, courseId));
        await CoreCourseHelper.downloadModuleAndOpenFile(
          module,
          courseId ?? module.course,
          component,
          componentId ?? module.id,
          files,
          undefined,
          options,
        );
      },
      'core.errordownloading',
    );
  }
}
