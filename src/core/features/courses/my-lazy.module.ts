/*
 * Puts the page with the user's courses at the empty path, so its address depends on the route
 * that loads this module; its template can use block and main menu components.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreBlockComponentsModule } from '@/core/features/block/components/components.module';
import { CoreMainMenuComponentsModule } from '@/core/features/mainmenu/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreCoursesMyPage } from './pages/my/my';

@NgModule({
  imports: [
    CoreSharedModule,
    CoreBlockComponentsModule,
    CoreMainMenuComponentsModule,
    RouterModule.forChild([{ path: '', component: CoreCoursesMyPage }]),
  ],
  declarations: [CoreCoursesMyPage],
})
export class CoreCoursesMyLazyModule {}
