/*
 * Declares the two storage pages and their routes. The list at `storage` opens a single course at
 * `storage/:courseId`, with the id in the path and the title as a parameter.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonStorageManagerCourseStoragePage } from './pages/course-storage/course-storage';
import { AddonStorageManagerCoursesStoragePage } from './pages/courses-storage/courses-storage';

@NgModule({
  imports: [
    CoreSharedModule,
    RouterModule.forChild([
      { path: 'storage', component: AddonStorageManagerCoursesStoragePage },
      { path: 'storage/:courseId', component: AddonStorageManagerCourseStoragePage },
    ]),
  ],
  declarations: [AddonStorageManagerCourseStoragePage, AddonStorageManagerCoursesStoragePage],
})
export class AddonStorageManagerLazyModule {}
