import { Directive, HostListener, Input, numberAttribute } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import type { CoreWSFile } from '@/core/services/file-helper';
import type { CoreUtilsOpenFileOptions } from '@/core/services/utils';
import { CoreCourse } from '../services/course';
import { CoreCourseHelper } from '../services/course-helper';
import type { CoreCourseModuleData } from '../types';

/** Reads an id, which templates of sites also give as a text. Nothing for what is none. */
function toId(value: unknown): number | undefined {
  return numberAttribute(value) || undefined;
}

/** Makes an element open the main file of an activity. */
@Directive({ selector: '[core-course-download-module-main-file]', standalone: false })
export class CoreCourseDownloadModuleMainFileDirective {
  @Input() module?: CoreCourseModuleData;
  /** For when only the id of the activity is known. */
  @Input() moduleId?: number | string;
  /** Default: the course that the activity names. */
  @Input({ transform: toId }) courseId?: number;
  @Input() component?: string;
  /** Default: the id of the activity. */
  @Input({ transform: toId }) componentId?: number;
  /** The main file first. Default: the contents of the activity. */
  @Input() files?: CoreWSFile[];
  @Input() options: CoreUtilsOpenFileOptions = {};

  @HostListener('click', ['$event'])
  async open(event: Event): Promise<void> {
    if (!this.module && !this.moduleId) return;
    event.preventDefault();
    event.stopPropagation();

    const { courseId, component, componentId, files, options } = this;
    await CoreDomUtils.showOperationModals('core.loading', true, async () => {
      const moduleId = toId(this.moduleId);
      if (!this.module && !moduleId) return;
      const module = this.module ??= await CoreCourse.getModule(moduleId!, courseId);
      await CoreCourseHelper.downloadModuleAndOpenFile(
        module, courseId ?? module.course, component, componentId ?? module.id, files, undefined, options,
      );
    }, 'core.errordownloading');
  }
}
