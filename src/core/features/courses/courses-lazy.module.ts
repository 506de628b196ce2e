/*
 * Declares the pages of the courses section and the routes that lead to them. The section opens at
 * the user's own courses; a category is reached by its id, and the list page takes its mode from
 * the parameters. The routes are handed to buildRoutes as a function, while the plain RouterModule
 * import only gives the templates the router directives.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { buildRoutes } from '@/core/classes/routes';
import { CoreMainMenuComponentsModule } from '@/core/features/mainmenu/components/components.module';
import { buildTabMainRoutes } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreSearchComponentsModule } from '@/core/features/search/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreCoursesComponentsModule } from './components/components.module';
import { CoreCoursesCategoriesPage } from './pages/categories/categories';
import { CoreCoursesListPage } from './pages/list/list';
import { CoreCoursesHelper } from './services/courses-helper';
import { CoreCoursesMyCoursesMainMenuHandlerService } from './services/handlers/my-courses-mainmenu';

@NgModule({
  imports: [
    CoreSharedModule,
    CoreCoursesComponentsModule,
    CoreSearchComponentsModule,
    CoreMainMenuComponentsModule,
    RouterModule,
  ],
  declarations: [CoreCoursesCategoriesPage, CoreCoursesListPage],
  providers: [
    buildRoutes(() => [
      {
        path: 'my',
        // The router calls this when the path is first needed, so the helper picks the module then
        // and not while the routes are being set up.
        loadChildren: () => CoreCoursesHelper.getMyRouteModule(),
        data: { mainMenuTabRoot: CoreCoursesMyCoursesMainMenuHandlerService.PAGE_NAME },
      },
      { path: 'categories', pathMatch: 'full', redirectTo: 'categories/root' },
      { path: 'categories/:id', component: CoreCoursesCategoriesPage },
      { path: 'list', component: CoreCoursesListPage },
      ...buildTabMainRoutes({ redirectTo: 'my', pathMatch: 'full' }),
    ]),
  ],
})
export class CoreCoursesLazyModule {}
