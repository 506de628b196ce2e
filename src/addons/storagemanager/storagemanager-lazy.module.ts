import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonStorageManagerCourseStoragePage } from './pages/course-storage/course-storage';

@NgModule({
  imports: [CoreSharedModule, RouterModule.forChild([{ path: 'storage/:courseId', component: AddonStorageManagerCourseStoragePage }])],
  declarations: [AddonStorageManagerCourseStoragePage],
})
export class AddonStorageManagerLazyModule {}
