/*
 * Shows a course through the handler that a plugin has registered for the format of the course.
 * Each change of the inputs looks for the handler if none is known yet, then packs the inputs into
 * one object for the content component, which makes them available to the template of the plugin.
 * A refresh goes straight to the content component.
 */
import { Component, EventEmitter, Input, type OnChanges, Output, ViewChild } from '@angular/core';
import type { CoreCourseFormatComponent } from '@/core/features/course/components/course-format/course-format';
import { CoreCourseFormatDelegate } from '@/core/features/course/services/course-format-delegate';
import type {
  CoreCourseAnyCourse,
  CoreCourseModuleCompletionData,
  CoreCourseSection,
} from '@/core/features/course/types';
import { CoreSitePlugins } from '../../services/siteplugins';
import type { CoreSitePluginsArgs, CoreSitePluginsContent } from '../../types';
import { CoreSitePluginsPluginContentComponent } from '../plugin-content/plugin-content';

/** The contents of a course in a format that a plugin brings. */
@Component({
  selector: 'core-site-plugins-course-format',
  template: `
    @if (component && method) {
      <core-site-plugins-plugin-content
        [component]="component"
        [method]="method"
        [args]="args"
        [initResult]="initResult"
        [data]="data"
      ></core-site-plugins-plugin-content>
    }
  `,
  standalone: false,
})
export class CoreSitePluginsCourseFormatComponent implements OnChanges {
  @Input() course?: CoreCourseAnyCourse;
  @Input() sections?: CoreCourseSection[];
  @Input() initialSectionId?: number;
  @Input() initialSectionNumber?: number;
  @Input() moduleId?: number;
  /** What shows the contents of other courses. Templates can call it. */
  @Input() coreCourseFormatComponent?: CoreCourseFormatComponent;
  /**
   * The emitter itself is part of the data below, so a template can emit on it and the host of
   * this component hears of the change.
   */
  @Output() readonly completionChanged = new EventEmitter<CoreCourseModuleCompletionData>();

  @ViewChild(CoreSitePluginsPluginContentComponent) content?: CoreSitePluginsPluginContentComponent;

  component?: string;
  method?: string;
  args?: CoreSitePluginsArgs;
  initResult?: CoreSitePluginsContent | null;
  data?: Record<string, unknown>;

  ngOnChanges(): void {
    if (!this.course?.format) return;
    // Done only until a handler is found, while the data below is built anew on each change.
    if (!this.component) this.findHandler(this.course.id, this.course.format);

    const {
      course,
      sections,
      initialSectionId,
      initialSectionNumber,
      moduleId,
      completionChanged,
      coreCourseFormatComponent,
    } = this;
    // A new object each time, because Angular compares inputs by identity and would not notice
    // fields that change inside the old one.
    this.data = {
      course,
      sections,
      initialSectionId,
      initialSectionNumber,
      moduleId,
      completionChanged,
      coreCourseFormatComponent,
    };
  }

  /** @param showSpinner Only false keeps the content on the screen while it is read again. */
  async doRefresh(_refresher?: HTMLIonRefresherElement, _done?: () => void, showSpinner?: boolean): Promise<void> {
    // Does nothing while the content component is not on the page yet.
    await this.content?.refreshContent(showSpinner);
  }

  private findHandler(courseId: number, format: string): void {
    const handler = CoreSitePlugins.getSitePluginHandler(CoreCourseFormatDelegate.getHandlerName(format));
    // The component and method stay unset, so the template shows nothing and the next change of
    // the inputs looks again.
    if (!handler) return;
    this.component = handler.plugin.component;
    this.method = handler.handlerSchema.method;
    this.args = { courseid: courseId };
    this.initResult = handler.initResult;
  }
}
