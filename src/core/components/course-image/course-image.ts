import { Component } from '@angular/core';

@Component({ selector: 'core-course-image', template: '<ng-content></ng-content>', standalone: false })
export class CoreCourseImageComponent {}
