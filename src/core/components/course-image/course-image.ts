import { Component, Input } from '@angular/core';
import type { CoreCourseImageData } from './types';
import { isOn } from '@/core/directives/flags';

@Component({ selector: 'core-course-image', template: '<ng-content></ng-content>', standalone: false })
export class CoreCourseImageComponent {
  @Input() course?: CoreCourseImageData;
  @Input({ transform: isOn }) fill = false;
}
