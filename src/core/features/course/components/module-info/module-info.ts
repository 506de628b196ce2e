import { Component, EventEmitter, Input, type OnInit, Output } from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { CoreSites } from '@/core/services/sites';
import { CoreCourse } from '../../services/course';
import { CoreCourseModuleDelegate } from '../../services/course-module-delegate';
import type { CoreCourseModuleCompletionData, CoreCourseModuleData } from '../../types';

/**
 * What every page of an activity begins with: its name, what has to be done, when, and what it is about.
 * Content marked `title` follows the name, and content marked `description` the description.
 */
@Component({ selector: 'core-course-module-info', templateUrl: './module-info.html', styleUrl: './module-info.scss', standalone: false })
export class CoreCourseModuleInfoComponent implements OnInit {
  @Input({ required: true }) module!: CoreCourseModuleData;
  @Input() courseId?: number;
  /** Name of the component that the files in the texts belong to, which is also asked about reminders. */
  @Input() component?: string;
  @Input() componentId?: number;
  @Input() description?: string | false;
  /** Whether to show the whole description, however long it is. */
  @Input({ transform: isOn }) expandDescription = false;
  /** Whether to tell what keeps users out. */
  @Input({ transform: isOn }) showAvailabilityInfo = false;
  /** Whether to tell that something waits to be sent to the site. */
  @Input({ transform: isOn }) hasDataToSync = false;
  /** Whether users can mark the activity as done here. */
  @Input({ transform: isOn }) showManualCompletion = true;
  @Output() readonly completionChanged = new EventEmitter<CoreCourseModuleCompletionData>();

  modicon = '';
  moduleNameTranslated = '';
  showCompletion = false;

  async ngOnInit(): Promise<void> {
    const { module } = this;
    this.moduleNameTranslated = CoreCourse.translateModuleName(module.modname, module.modplural);
    this.showCompletion = CoreSites.getRequiredCurrentSite().isVersionGreaterEqualThan('3.11');
    this.modicon = await CoreCourseModuleDelegate.getModuleIconSrc(module.modname, module.modicon, module);
  }
}
