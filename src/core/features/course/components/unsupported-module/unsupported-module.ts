import { Component, Input, type OnInit } from '@angular/core';
import { CoreCourseModuleDelegate } from '../../services/course-module-delegate';
import type { CoreCourseModuleData } from '../../types';

/** Shown for an activity that the app doesn't support, with a link that opens it on the site. */
@Component({
  selector: 'core-course-unsupported-module',
  templateUrl: './unsupported-module.html',
  styles: ':host { display: block; }',
  standalone: false,
})
export class CoreCourseUnsupportedModuleComponent implements OnInit {
  @Input() courseId?: number;
  @Input() module?: CoreCourseModuleData;

  /** Whether the site has switched this type of activity off. */
  isDisabledInSite = false;

  ngOnInit(): void {
    if (this.module) this.isDisabledInSite = CoreCourseModuleDelegate.isModuleDisabledInSite(this.module.modname);
  }
}
