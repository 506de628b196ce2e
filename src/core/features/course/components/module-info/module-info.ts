import { Component, EventEmitter, Input, type OnInit, Output } from '@angular/core';
import { isOn } from '@/core/directives/flags';
import { CoreSites } from '@/core/services/sites';
import { CoreCourse } from '../../services/course';
import { CoreCourseModuleDelegate } from '../../services/course-module-delegate';
import type { CoreCourseModuleCompletionData, CoreCourseModuleData } from '../../types';

/**
 * The first part of every activity's page: its name, its completion, its dates and its description. Content with the
 * attribute `title` is shown after the name, and content with `description` after the description.
 */
@Component({
  selector: 'core-course-module-info',
  templateUrl: './module-info.html',
  styleUrl: './module-info.scss',
  standalone: false,
})
export class CoreCourseModuleInfoComponent implements OnInit {
  @Input({ required: true }) module!: CoreCourseModuleData;
  @Input() courseId?: number;
  /** The component to which the files in the texts belong. Reminders are also stored for it. */
  @Input() component?: string;
  @Input() componentId?: number;
  @Input() description?: string | false;
  /** Whether the whole description is shown, even if it is long. */
  @Input({ transform: isOn }) expandDescription = false;
  /** Whether the conditions that keep users out are shown. */
  @Input({ transform: isOn }) showAvailabilityInfo = false;
  /** Whether to say that changes wait to be sent to the site. */
  @Input({ transform: isOn }) hasDataToSync = false;
  /** Whether there is a button for marking the activity as done. */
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
